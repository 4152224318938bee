/** For the AI application, which tells the person. */
export const ADVISOR_LIBRARY_LOCKED_MESSAGE =
  'Library access is locked until your firm completes the one-time unlock in Corvanta Kestrix.';
