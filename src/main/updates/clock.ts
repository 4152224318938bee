import type { FreshnessWindow } from './documents.ts';

const MINUTE_MS = 60_000;
const DAY_MS = 24 * 60 * MINUTE_MS;

/** Clocks of honest machines differ by minutes; a document from further ahead is not believed. */
const FUTURE_ALLOWANCE_MS = 10 * MINUTE_MS;

/** A server whose date is far ahead must not make every later document look expired for ever. */
const SERVER_DATE_ALLOWANCE_MS = DAY_MS;

/** A server's date as far as the machine's clock lets it count. */
export function clampHttpDate(httpDate: number | undefined, wallClock: number): number | undefined {
  if (httpDate === undefined) return undefined;
  return Math.min(httpDate, wallClock + SERVER_DATE_ALLOWANCE_MS);
}

/** The latest of all times that are known to have been: a clock that was set back changes nothing. */
export function trustedNow(...times: readonly (number | undefined)[]): number {
  return Math.max(...times.map((time) => time ?? Number.NEGATIVE_INFINITY));
}

export function isIssuedTooFarInFuture({ issuedAt }: FreshnessWindow, clock: number): boolean {
  return Date.parse(issuedAt) > clock + FUTURE_ALLOWANCE_MS;
}

export function isExpired({ expiresAt }: FreshnessWindow, clock: number): boolean {
  return Date.parse(expiresAt) <= clock;
}

/** Whether a window begins and ends later than another. A time that cannot be read is never later. */
export function freshnessStrictlyAdvances(
  current: FreshnessWindow,
  floor: FreshnessWindow,
): boolean {
  return (
    Date.parse(current.issuedAt) > Date.parse(floor.issuedAt) &&
    Date.parse(current.expiresAt) > Date.parse(floor.expiresAt)
  );
}

export function freshnessRepeatsOrStrictlyAdvances(
  current: FreshnessWindow,
  floor: FreshnessWindow,
): boolean {
  const repeats =
    Date.parse(current.issuedAt) === Date.parse(floor.issuedAt) &&
    Date.parse(current.expiresAt) === Date.parse(floor.expiresAt);
  return repeats || freshnessStrictlyAdvances(current, floor);
}
