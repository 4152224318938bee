import type { DesktopPlatform } from '#platform/desktopPlatform.ts';
import type { MessageSender } from '#platform/messages.ts';
import {
  type InactivityLockSetResult,
  inactivityLockChannels,
} from '#window-bridge/inactivityLockApi.ts';
import type { InactivityLockMinutes } from '#window-bridge/inactivityLockMinutes.ts';
import {
  INITIAL_LOCKED_CHANNEL,
  type InactivityLockSnapshot,
  LOCK_APPLIED_CHANNEL,
  lockBootArgument,
} from '#window-bridge/lockBoot.ts';
import { setInactivityLocked } from '../guards/dialogGuard.ts';
import { handleTrusted, isTrustedSenderUrl } from '../ipc/trusted.ts';
import { registerTeardown } from '../teardown.ts';
import { tellPage } from '../windows/tellPage.ts';
import { loadLockMinutes, saveLockMinutes } from './lockSetting.ts';
import { isIdleFor, recordObservedActivity, shouldLockOnResume } from './observedActivity.ts';
import { createShowingGate, type ShowingGate } from './showingGate.ts';

const POLL_INTERVAL_MS = 5_000;

export interface InactivityLock extends Pick<ShowingGate, 'gateShow'> {
  isLocked(): boolean;
  /** The arguments that tell the page of a new window whether to start locked. */
  bootArguments(): readonly string[];
}

/**
 * Covers every window once nobody has used the machine for the chosen time. Anybody at the machine
 * can lift the lock: it hides plans from passers-by, but does not check who is there.
 */
export function registerInactivityLock(platform: DesktopPlatform): InactivityLock {
  const { application, windows, messages, power } = platform;
  let minutes = loadLockMinutes(application.userDataFolder);
  let lock: InactivityLockSnapshot = { locked: false, generation: 0 };
  let lastObservedActivity = minutes === 0 ? null : Date.now();
  /** From `performance.now()`, which does not change when somebody sets the system clock. */
  let unlockedAt = Number.NEGATIVE_INFINITY;
  let poll: NodeJS.Timeout | undefined;
  const gate = createShowingGate(windows, () => lock);

  const setLocked = (locked: boolean) => {
    if (locked === lock.locked) return;
    lock = { locked, generation: lock.generation + 1 };
    setInactivityLocked(locked);
    // A page that is printing cannot cover itself until its print preview is closed.
    windows.allowPrintPreviews(!locked);
    for (const window of windows.all)
      tellPage(window, inactivityLockChannels.onLockChanged, locked);
    gate.lockChanged();
  };
  const observeActivity = () => {
    const idleSeconds = power.idleSeconds();
    lastObservedActivity = recordObservedActivity(
      lastObservedActivity,
      idleSeconds,
      minutes,
      Date.now(),
    );
    return idleSeconds;
  };
  const tick = () => {
    // Lifting the lock counts as activity, too: a user who does so by voice or through a screen
    // reader touches nothing, so that the machine's idle time goes on.
    const idleMs = Math.min(observeActivity() * 1000, performance.now() - unlockedAt);
    if (isIdleFor(minutes, idleMs)) setLocked(true);
  };
  const schedulePoll = () => {
    clearInterval(poll);
    if (minutes !== 0) poll = setInterval(tick, POLL_INTERVAL_MS);
  };
  const comeBack = () => {
    if (shouldLockOnResume(Date.now(), lastObservedActivity, minutes)) setLocked(true);
  };

  const setSetting = (chosen: InactivityLockMinutes): InactivityLockSetResult => {
    minutes = chosen;
    const ok = saveLockMinutes(application.userDataFolder, minutes);
    lastObservedActivity = minutes === 0 ? null : Date.now();
    if (minutes === 0) setLocked(false);
    else tick();
    schedulePoll();
    return { ok, minutes };
  };
  const unlock = () => {
    if (minutes !== 0) lastObservedActivity = Date.now();
    unlockedAt = performance.now();
    setLocked(false);
  };

  handleTrusted(messages, inactivityLockChannels, {
    getSetting: () => minutes,
    setSetting: (_sender, chosen) => setSetting(chosen),
    getLocked: () => lock.locked,
    unlock,
  });
  messages.handleBlocking(INITIAL_LOCKED_CHANNEL, (sender) => {
    if (!isOwnPage(sender)) return false;
    gate.pageShowsLock(sender.window);
    return lock;
  });

  const listening = [
    messages.onSent(LOCK_APPLIED_CHANNEL, (sender) => {
      if (lock.locked && isOwnPage(sender)) gate.pageShowsLock(sender.window);
    }),
    power.onSuspend(observeActivity),
    power.onScreenLocked(observeActivity),
    power.onResume(comeBack),
    power.onScreenUnlocked(comeBack),
    application.onPageGone(({ window }) => gate.pageHasGone(window)),
    application.onWindowCreated((window) =>
      window.onLoadFinished(() => {
        if (lock.locked) tellPage(window, inactivityLockChannels.onLockChanged, true);
      }),
    ),
  ];
  registerTeardown('inactivity-lock', () => {
    clearInterval(poll);
    for (const stop of listening) stop();
  });
  schedulePoll();
  if (minutes !== 0) tick();

  return {
    isLocked: () => lock.locked,
    bootArguments: () => [lockBootArgument(lock.locked)],
    gateShow: gate.gateShow,
  };
}

function isOwnPage({ window, frameAddress }: MessageSender): boolean {
  return !window.isDestroyed && isTrustedSenderUrl(frameAddress);
}
