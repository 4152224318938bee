export type Turns = <Result>(run: () => Promise<Result>) => Promise<Result>;

/**
 * Lets so many questions run at once; others wait until one of them is answered. Those of a card that was
 * left are soon over, and then their workers are warm, while new ones would take longer to start.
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
