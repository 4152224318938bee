import { ADVISOR_LIBRARY_LOCKED_MESSAGE } from '../processes/libraryLockedMessage.ts';

// Refusals with messages for the AI application, which can pass them on to the user.

export const BACKEND_QUIESCED = {
  ok: false,
  error: 'BACKEND_QUIESCED',
  retryable: true,
  message: 'Backend writer is paused. Retry after restore or offboarding finishes.',
};

export const ACTIVATION_RECOVERY_BLOCKED = {
  ok: false,
  error: 'ACTIVATION_RECOVERY_BLOCKED',
  message:
    'Corvanta paused library access because restore recovery is unresolved. Reopen Corvanta Kestrix to retry recovery before using library tools.',
};

export const OFFBOARDING_RECOVERY_BLOCKED = {
  ok: false,
  error: 'OFFBOARDING_RECOVERY_BLOCKED',
  message:
    'Corvanta paused library access because offboarding recovery is unresolved. Reopen Corvanta Kestrix to retry recovery before using library tools.',
};

export const ADVISOR_LIBRARY_LOCKED = {
  ok: false,
  error: 'ADVISOR_LIBRARY_LOCKED',
  message: ADVISOR_LIBRARY_LOCKED_MESSAGE,
};

export const LIBRARY_UNAVAILABLE = {
  ok: false,
  error: 'LIBRARY_UNAVAILABLE',
  message:
    "Corvanta Kestrix's encrypted library could not be opened. Open Kestrix once to repair it, then try again.",
};
