/*
 * Runs `registerUpdates` against a fake desktop, once with updates off and once with two
 * registrations in a row. What counts is what reaches the shared `log` mock, which settings the
 * updater receives and what a page gets as an answer.
 */
import { expect, test, vi } from 'vitest';
import { updateChannels } from '#window-bridge/updatesApi.ts';
import { FakeDesktop } from '../testing/fakeDesktop.ts';
import { registerUpdates } from './register.ts';

const log = vi.fn();

test('a build that may not replace itself says so, and answers that nothing waits', () => {
  const desktop = new FakeDesktop('/nowhere');
  registerUpdates(desktop.platform, log, null);
  expect(log.mock.calls).toEqual([
    ['auto-update-disabled', { reason: 'non-production-build-profile' }],
  ]);
  expect(desktop.updater.settings).toEqual({ downloadAutomatically: false, installOnQuit: false });
  const window = desktop.platform.windows.create({
    bounds: { width: 1, height: 1 },
    bridgeScript: '',
  });
  expect(desktop.ask(window, updateChannels.getPending)).toBeNull();
  expect(desktop.ask(window, updateChannels.restartToUpdate)).toBeUndefined();
});

test('registering again leaves one listener for each report', async () => {
  const desktop = new FakeDesktop('/nowhere');
  registerUpdates(desktop.platform, log, null, true);
  registerUpdates(desktop.platform, log, null, true);
  // Earlier calls, also those of the test above, would otherwise be counted below.
  log.mockClear();
  desktop.updater.onError.announce(new Error('No network'));
  expect(log.mock.calls).toEqual([['auto-update-error']]);
  // Each registration starts its own check without awaiting it, so the count reaches 2 only later.
  await expect.poll(() => desktop.updater.checks).toBe(2);
});
