/** The only command that `programDriver.ts` carries out itself. All others go to the browser. */
export const SLEEP_COMMAND = 'Machine.sleep';
