import { expect, test, vi } from 'vitest';
import { DevtoolsSession } from './devtoolsConnection.ts';
import { keepPage } from './keepPage.ts';

test('a page that is stopped comes back, although the page before it had asked to leave in vain', () => {
  const targetId = 'window';
  const url = 'https://app.planner.invalid/';
  const targetInfo = {
    targetId,
    url,
    type: 'page',
    title: '',
    attached: true,
    canAccessOpener: false,
  };
  const page = new DevtoolsSession(async () => ({ targetInfo }));
  const load = vi.fn();
  keepPage(page, targetInfo, load);
  // The program loads its page anew. Until that page is there, the browser ignores what the old one
  // asks for.
  page.announce('Page.frameStartedLoading', { frameId: targetId });
  const disposition = 'currentTab';
  page.announce('Page.frameRequestedNavigation', { frameId: targetId, disposition });
  page.announce('Page.frameNavigated', { frame: { id: targetId, url } });
  expect(load).not.toHaveBeenCalled();
  page.announce('Page.frameStoppedLoading', { frameId: targetId });
  expect(load).toHaveBeenCalledExactlyOnceWith(url);
});
