/**
 * The latest tax year for which the figures of every state are loaded. Later years are based on
 * them, except where a state has enacted or published others.
 *
 * This constant has a file of its own, so that code which only needs the year does not load the law
 * of all states.
 */
export const LATEST_STATE_PACK_YEAR: number = 2026;
