export type Turns = <Result>(run: () => Promise<Result>) => Promise<Result>;

/**
 * Limits how many worker questions run at once; others wait until one is answered. A question for a
 * card that is no longer chosen is not interrupted, because that would end its worker, and a new
 * worker takes time to start.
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
