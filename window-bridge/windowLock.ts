import { pageArguments, requestBlocking, send } from '#platform/page/bridge.ts';
import { methodsOn } from './bridgedMethods.ts';
import { CLIENT_PRESENTATION_CHANNELS } from './channels.ts';
import type { WindowLockApi } from './inactivityLockApi.ts';
import { isLockedAtBoot } from './lockBoot.ts';

// The planner's own channels hold the setting too, which the client's display does not have.
const channels = CLIENT_PRESENTATION_CHANNELS.inactivityLock;

/** The lock as the bridge script of every window offers it. */
export const windowLock: WindowLockApi = {
  ...methodsOn(channels),
  initialLocked: isLockedAtBoot(() => requestBlocking(channels.initialLocked), pageArguments),
  ackLockApplied: () => send(channels.ackLockApplied),
};
