import { pageArguments, requestBlocking, send } from '#platform/page/bridge.ts';
import type { WindowLockApi, windowLockChannels } from './inactivityLockApi.ts';
import { INITIAL_LOCKED_CHANNEL, isLockedAtBoot, LOCK_APPLIED_CHANNEL } from './lockBoot.ts';

/** The members of the lock that must work before the page's first script runs. */
export const lockAtBoot: Omit<WindowLockApi, keyof typeof windowLockChannels> = {
  initialLocked: isLockedAtBoot(() => requestBlocking(INITIAL_LOCKED_CHANNEL), pageArguments),
  ackLockApplied: () => send(LOCK_APPLIED_CHANNEL),
};
