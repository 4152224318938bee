/**
 * The latest tax year for which every state's figures are here. Later years hold them, but for what
 * a state has enacted or published since. It stands apart from them: whoever only names the year
 * need not load the law of all states.
 */
export const LATEST_STATE_PACK_YEAR: number = 2026;
