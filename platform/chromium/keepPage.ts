import type { Protocol } from 'devtools-protocol';
import type { DevtoolsSession } from './devtoolsConnection.ts';

/**
 * Brings a window back to its page when it is left with none: somebody pressed Escape while the page
 * loaded, which the browser takes for a wish to stop, or a script went to an address that is no
 * request and can therefore not be refused.
 */
export function keepPage(
  page: DevtoolsSession,
  { targetId: mainFrameId, url: firstAddress }: Protocol.Target.TargetInfo,
  load: (browserAddress: string) => void,
): void {
  let address = firstAddress;
  let hasLoaded = false;
  let isBlank = false;
  page.on('Page.frameNavigated', ({ frame }) => {
    if (frame.id !== mainFrameId) return;
    hasLoaded = false;
    isBlank = /^(about|blob):/.test(frame.url);
    if (!isBlank) address = frame.url;
  });
  page.on('Page.loadEventFired', () => {
    hasLoaded = true;
  });
  page.on('Page.frameStoppedLoading', ({ frameId }) => {
    if (frameId === mainFrameId && (isBlank || !hasLoaded)) load(address);
  });
  const loadIfStoppedBefore = async () => {
    await page.send('Page.enable');
    const { targetInfo } = await page.send('Target.getTargetInfo', {});
    if (targetInfo.url === '') load(address);
  };
  loadIfStoppedBefore().catch(() => {});
}
