import { expect, onTestFinished, test, vi } from 'vitest';
import { DevtoolsSession } from './devtoolsConnection.ts';
import { watchHelperProcesses } from './helperProcesses.ts';

const NETWORK = 'network.mojom.NetworkService';

test('a helper is lost once another runs in its place', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  let running: readonly (readonly [type: string, id: number])[] = [];
  const browser = new DevtoolsSession(async () => ({
    processInfo: running.map(([type, id]) => ({ type, id })),
  }));
  const lost: string[] = [];
  watchHelperProcesses(browser, (type) => lost.push(type));
  const lostWith = async (...now: typeof running) => {
    running = now;
    await vi.advanceTimersByTimeAsync(10_000);
    return lost.splice(0);
  };
  expect(await lostWith(['GPU', 1], [NETWORK, 2], ['audio', 3])).toEqual([]);
  // A second GPU process runs for a while, and the audio process has ended. Neither counts as a
  // loss.
  expect(await lostWith(['GPU', 4], ['GPU', 1], [NETWORK, 2])).toEqual([]);
  expect(await lostWith(['GPU', 1])).toEqual([]);
  expect(await lostWith(['GPU', 5], [NETWORK, 6], ['audio', 7])).toEqual(['GPU', 'Utility']);
  expect(await lostWith(['GPU', 5], [NETWORK, 6])).toEqual([]);
});
