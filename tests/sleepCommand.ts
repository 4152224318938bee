/** The one command of a test that is for the program itself and not for its browser. */
export const SLEEP_COMMAND = 'Machine.sleep';
