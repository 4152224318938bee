import type { DevtoolsSession } from './devtoolsConnection.ts';

const LOOK_INTERVAL_MS = 10_000;

/**
 * Helper processes that a browser keeps running. Others, such as the one for audio, come and go
 * with their work.
 */
const LASTING = {
  GPU: 'GPU',
  'network.mojom.NetworkService': 'Utility',
  'storage.mojom.StorageService': 'Utility',
} as const;

/**
 * Calls `tellLoss` when the browser has replaced a lost process of `LASTING`. The browser does that
 * without any event, so only the new process id reveals the loss. The reason stays unknown.
 */
export function watchHelperProcesses(
  browser: DevtoolsSession,
  tellLoss: (type: 'GPU' | 'Utility') => void,
): void {
  const known = new Map<string, number>();
  const look = async () => {
    const { processInfo } = await browser.send('SystemInfo.getProcessInfo');
    for (const [name, type] of Object.entries(LASTING)) {
      const running = processInfo.filter((process) => process.type === name).map(({ id }) => id);
      const before = known.get(name);
      const [now] = running;
      if (now === undefined || (before !== undefined && running.includes(before))) continue;
      known.set(name, now);
      if (before !== undefined) tellLoss(type);
    }
    setTimeout(lookOn, LOOK_INTERVAL_MS).unref();
  };
  // `look` fails once the browser has ended.
  const lookOn = () => void look().catch(() => {});
  lookOn();
}
