/*
 * Drives the inactivity lock with a fake desktop, fake timers and a temporary settings folder.
 * Tests set the machine's idle time or announce power events, let the clock run so that the lock
 * polls, and then look at the lock's state, the events sent to windows and which windows are
 * visible. Registering again on the same folder plays a restart of the program. The timers must be
 * faked before the lock is registered, or its polling would run in real time.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { inactivityLockChannels } from '#window-bridge/inactivityLockApi.ts';
import { INITIAL_LOCKED_CHANNEL, LOCK_APPLIED_CHANNEL } from '#window-bridge/lockBoot.ts';
import { isInactivityLocked, setInactivityLocked } from '../guards/dialogGuard.ts';
import { FakeDesktop } from '../testing/fakeDesktop.ts';
import type { FakeWindow } from '../testing/fakeWindow.ts';
import { registerInactivityLock } from './inactivityLock.ts';

const MINUTE = 60_000;

let folder: string;
let desktop: FakeDesktop;
beforeEach(() => {
  vi.useFakeTimers();
  folder = mkdtempSync(join(tmpdir(), 'inactivity-lock-'));
  desktop = new FakeDesktop(folder);
});
afterEach(() => {
  vi.useRealTimers();
  // This flag belongs to the module, not to the fake desktop, so a test that ends locked would
  // pass it on to the next one.
  setInactivityLocked(false);
  rmSync(folder, { recursive: true });
});

const register = () => registerInactivityLock(desktop.platform);
const openWindow = () =>
  desktop.platform.windows.create({
    bounds: { width: 100, height: 100 },
    bridgeScript: '',
  }) as FakeWindow;
/**
 * Each request comes from a new window, so an `unlock` sent this way shows that any window can
 * lift the lock for the others.
 */
const ask = (method: keyof typeof inactivityLockChannels, value?: unknown) =>
  desktop.ask(openWindow(), inactivityLockChannels[method], value);
const lockEvents = ({ sent }: FakeWindow) =>
  sent.filter(({ channel }) => channel === inactivityLockChannels.onLockChanged.channel);

test('covers every window after fifteen minutes, until one of them unlocks', () => {
  const lock = register();
  const windows = [openWindow(), openWindow()];
  // One second short: 899 seconds are less than the 900 that make up the default of fifteen
  // minutes.
  desktop.power.idle = 15 * 60 - 1;
  vi.advanceTimersByTime(MINUTE);
  expect(lock.isLocked()).toBe(false);
  desktop.power.idle = 15 * 60;
  vi.advanceTimersByTime(MINUTE);
  expect([lock.isLocked(), isInactivityLocked()]).toEqual([true, true]);

  // Touching the machine again does not lift the lock, because polling can only set it.
  desktop.power.idle = 0;
  vi.advanceTimersByTime(MINUTE);
  expect(lock.isLocked()).toBe(true);
  ask('unlock');
  expect([lock.isLocked(), isInactivityLocked()]).toEqual([false, false]);
  for (const window of windows) {
    // Exactly two events per window, although several polls ran in the locked minutes: setting a
    // state that already holds sends nothing.
    expect(lockEvents(window).map(({ payload }) => payload)).toEqual([true, false]);
  }
});

test('whoever unlocks without a key or a pointer has as long as anybody else', () => {
  const lock = register();
  const passes = (minutes: number) => {
    // The idle time keeps growing through the unlock, as nothing is touched. After 14 more minutes
    // it stands at 29, but the lock counts the smaller 14 minutes since the unlock and stays open.
    // One minute later both values reach 15 and it locks.
    desktop.power.idle += minutes * 60;
    vi.advanceTimersByTime(minutes * MINUTE);
    return lock.isLocked();
  };
  expect(passes(15)).toBe(true);
  ask('unlock');
  expect([passes(14), passes(1)]).toEqual([false, true]);
});

test.each([
  ['sleep', 20, true],
  ['sleep', 10, false],
  ['screen lock', 20, true],
] as const)('after a %s of %d minutes it is locked: %s', (absence, minutes, isLocked) => {
  const lock = register();
  const { power } = desktop;
  const [away, back] =
    absence === 'sleep'
      ? [power.onSuspend, power.onResume]
      : [power.onScreenLocked, power.onScreenUnlocked];
  // Going away records the last activity, and coming back measures from it: 20 minutes exceed the
  // limit of 15, while 10 do not.
  away.announce();
  // While the machine sleeps, the program's timers stand still, and afterwards the idle time starts
  // again at zero.
  vi.setSystemTime(Date.now() + minutes * MINUTE);
  back.announce();
  expect(lock.isLocked()).toBe(isLocked);
});

test('a clock that was set back hides no absence', () => {
  const lock = register();
  // The activity remembered at registration now lies an hour in the future. The next poll pulls it
  // back to the present, so the sleep below counts as 20 minutes. Otherwise the absence would come
  // out as minus 39 minutes and nothing would lock.
  vi.setSystemTime(Date.now() - 60 * MINUTE);
  vi.advanceTimersByTime(MINUTE);
  desktop.power.onSuspend.announce();
  vi.setSystemTime(Date.now() + 20 * MINUTE);
  desktop.power.onResume.announce();
  expect(lock.isLocked()).toBe(true);
});

test('the setting counts at once and lasts; off means unlocked', () => {
  const lock = register();
  expect(ask('getSetting')).toBe(15);
  desktop.power.idle = 6 * 60;
  expect(ask('setSetting', 5)).toEqual({ ok: true, minutes: 5 });
  // No time has passed since the choice: six idle minutes already exceed the new five, and the
  // setting is checked without waiting for a poll.
  expect(lock.isLocked()).toBe(true);
  expect(ask('setSetting', 0)).toEqual({ ok: true, minutes: 0 });
  expect(lock.isLocked()).toBe(false);
  desktop.power.idle = 600 * 60;
  vi.advanceTimersByTime(600 * MINUTE);
  // While the lock is off no activity is remembered, so coming back finds no absence to measure.
  desktop.power.onResume.announce();
  expect(lock.isLocked()).toBe(false);

  for (const value of [10, '15', undefined]) {
    expect(() => ask('setSetting', value)).toThrow('inactivity-lock: invalid setting');
  }
  register();
  // Zero was stored and is not mistaken for a missing setting, which would give 15. The refused
  // values above left it untouched.
  expect(ask('getSetting')).toBe(0);
});

test('a setting that cannot be stored holds until the end, and the older one after it', () => {
  register();
  ask('setSetting', 5);
  // A folder under the name of the temporary file makes the next write fail.
  mkdirSync(join(folder, 'inactivity-lock.json.tmp'));
  // `ok` speaks only of storing. The chosen 60 minutes apply all the same until the next
  // registration reads the older 5 from the file.
  expect(ask('setSetting', 60)).toEqual({ ok: false, minutes: 60 });
  expect(ask('getSetting')).toBe(60);
  register();
  expect(ask('getSetting')).toBe(5);
  // Readable JSON, but 7 is not one of the offered times, so the default applies.
  writeFileSync(join(folder, 'inactivity-lock.json'), '{"minutes":7}');
  register();
  expect(ask('getSetting')).toBe(15);
});

test('no window shows before its page knows of the lock', () => {
  const lock = register();
  const show = vi.fn();
  const early = openWindow();
  expect(lock.bootArguments()).toEqual(['--zq-inactivity-locked=0']);
  // The snapshot is taken before the lock. That this page knew the earlier state must not let it
  // show once the lock has changed.
  expect(desktop.ask(early, { channel: INITIAL_LOCKED_CHANNEL })).toEqual({
    locked: false,
    generation: 0,
  });
  desktop.power.idle = 15 * 60;
  vi.advanceTimersByTime(MINUTE);
  expect(lock.bootArguments()).toEqual(['--zq-inactivity-locked=1']);

  // The page of this window was created before the lock.
  lock.gateShow(early, show);
  expect(show).not.toHaveBeenCalled();
  // A page that finishes loading while locked is told again, as it may have missed the event sent
  // when the lock began.
  early.onLoadFinished.announce();
  expect(lockEvents(early).at(-1)?.payload).toBe(true);
  const acknowledge = desktop.sentListeners.get(LOCK_APPLIED_CHANNEL);
  // A message from a foreign address does not count as the page's confirmation, so the window
  // stays hidden.
  acknowledge?.({ window: early, frameAddress: 'https://example.com/' });
  expect(show).not.toHaveBeenCalled();
  acknowledge?.({ window: early, frameAddress: 'planner://app/' });
  expect(show).toHaveBeenCalledTimes(1);

  const late = openWindow();
  const askSync = desktop.handlers.get(INITIAL_LOCKED_CHANNEL);
  // Without a frame address the sender is not taken for the program's own page. It gets a plain
  // false and does not count as showing the lock, as the next check proves.
  expect(askSync?.({ window: late, frameAddress: null })).toBe(false);
  lock.gateShow(late, show);
  expect(show).toHaveBeenCalledTimes(1);
  // For its own page, asking is enough: the answer says that it is locked, so the window may show
  // without a further message.
  desktop.ask(late, { channel: INITIAL_LOCKED_CHANNEL });
  expect(show).toHaveBeenCalledTimes(2);

  const waiting = openWindow();
  const closed = openWindow();
  lock.gateShow(waiting, show);
  lock.gateShow(closed, show);
  closed.isDestroyed = true;
  ask('unlock');
  // Unlocking releases the window that still waits but not the one destroyed meanwhile, which
  // makes one call more than the two before.
  expect(show).toHaveBeenCalledTimes(3);
});

test('a window goes out of sight while its page is too busy to cover itself', () => {
  const lock = register();
  const [busy, quick, lost] = [openWindow(), openWindow(), openWindow()];
  for (const window of [busy, quick, lost]) window.show();
  // A crashed page can no longer confirm anything. Its window is left visible below, unlike that
  // of a page that is merely busy.
  desktop.application.onPageGone.announce({ window: lost, reason: 'crashed', exitCode: 1 });
  desktop.power.idle = 15 * 60;
  // One polling interval is enough to lock. Print previews are forbidden at the same moment,
  // because a page cannot cover itself while it prints.
  vi.advanceTimersByTime(5_000);
  expect([lock.isLocked(), desktop.allowsPrintPreviews]).toEqual([true, false]);
  const showsLock = (window: FakeWindow) =>
    desktop.sentListeners.get(LOCK_APPLIED_CHANNEL)?.({
      window,
      frameAddress: 'planner://app/',
    });
  showsLock(quick);
  // After this second, a window whose page has not confirmed the lock is hidden. A late
  // confirmation brings it back.
  vi.advanceTimersByTime(1_000);
  expect([busy, quick, lost].map(({ isVisible }) => isVisible)).toEqual([false, true, true]);
  showsLock(busy);
  expect(busy.isVisible).toBe(true);

  ask('unlock');
  // Waits as long as above to show that no window is hidden after an unlock.
  vi.advanceTimersByTime(1_000);
  expect([busy.isVisible, desktop.allowsPrintPreviews]).toEqual([true, true]);
});
