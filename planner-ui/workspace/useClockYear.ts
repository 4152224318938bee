import { useEffect, useEffectEvent, useState } from 'react';

const SHORTEST_TIMER_MS = 1_000;
/** The longest delay that `setTimeout` supports. */
const LONGEST_TIMER_MS = 2 ** 31 - 1;
/** Added to the wait for New Year, because a timer may fire a little early. */
const AFTER_MIDNIGHT_MS = 50;

/** The current calendar year. It also changes in a window that stays open over New Year. */
export function useClockYear(clock = systemClock): number {
  const [year, setYear] = useState(() => clock().getFullYear());
  const now = useEffectEvent(clock);
  useEffect(() => {
    let timer: number;
    const read = () => setYear(now().getFullYear());
    const wait = () => {
      const delay = Math.min(
        LONGEST_TIMER_MS,
        Math.max(SHORTEST_TIMER_MS, msUntilNextLocalNewYear(now())),
      );
      timer = window.setTimeout(() => {
        read();
        wait();
      }, delay);
    };
    wait();
    window.addEventListener('focus', read);
    document.addEventListener('visibilitychange', read);
    return () => {
      clearTimeout(timer);
      window.removeEventListener('focus', read);
      document.removeEventListener('visibilitychange', read);
    };
  }, []);
  return year;
}

export const systemClock = () => new Date();

/**
 * The year in which a projection of the user's own plan starts today. Examples have a year of their
 * own.
 */
export function currentStartYear(): number {
  return systemClock().getFullYear();
}

export function msUntilNextLocalNewYear(now: Date): number {
  return new Date(now.getFullYear() + 1, 0, 1).getTime() - now.getTime() + AFTER_MIDNIGHT_MS;
}
