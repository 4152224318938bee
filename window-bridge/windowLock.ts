import { pageArguments, requestBlocking, send } from '#platform/page/bridge.ts';
import { ask, hear } from './asking.ts';
import { DESKTOP_CHANNELS } from './channels.ts';
import type { WindowLockApi } from './inactivityLockApi.ts';
import { isLockedAtBoot } from './lockBoot.ts';

/** The lock as the bridge script of every window offers it. */
export const windowLock: WindowLockApi = {
  initialLocked: isLockedAtBoot(
    () => requestBlocking(DESKTOP_CHANNELS.inactivityLockGetLockedSync),
    pageArguments,
  ),
  getLocked: () => ask(DESKTOP_CHANNELS.inactivityLockGetLocked),
  unlock: () => ask(DESKTOP_CHANNELS.inactivityLockUnlock),
  ackLockApplied: () => send(DESKTOP_CHANNELS.inactivityLockAppliedAck),
  onLockChanged: (listener) => hear(DESKTOP_CHANNELS.inactivityLockChanged, listener),
};
