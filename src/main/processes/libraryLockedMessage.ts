/** Sent to the AI application, which may pass it on to the user. */
export const ADVISOR_LIBRARY_LOCKED_MESSAGE =
  'Library access is locked until your firm completes the one-time unlock in Corvanta Kestrix.';
