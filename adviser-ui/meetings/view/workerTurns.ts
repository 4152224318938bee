export type Turns = <Result>(run: () => Promise<Result>) => Promise<Result>;

/**
 * Limits how many worker questions run at once; others wait until one is answered. Questions for a
 * card that is no longer chosen are not interrupted: they end soon, and their workers then answer
 * faster than newly started ones.
 */
export function createTurns(places: number): Turns {
  const underWay = new Set<Promise<unknown>>();
  return async (run) => {
    while (underWay.size >= places) await Promise.race(underWay);
    const result = run();
    const ended = result
      .catch(() => {})
      .then(() => {
        underWay.delete(ended);
      });
    underWay.add(ended);
    return result;
  };
}
