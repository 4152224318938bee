import type { FreshnessWindow } from './documents.ts';

const MINUTE_MS = 60_000;
const DAY_MS = 24 * 60 * MINUTE_MS;

/**
 * Correct clocks can differ by minutes. A document that was issued further in the future is
 * refused.
 */
const FUTURE_ALLOWANCE_MS = 10 * MINUTE_MS;

/**
 * Limits how far a server's date may be ahead of this machine's clock. Otherwise a single wrong
 * date would make all later documents look expired forever.
 */
const SERVER_DATE_ALLOWANCE_MS = DAY_MS;

/** Limits a server's date to one day after this machine's clock. */
export function clampHttpDate(httpDate: number | undefined, wallClock: number): number | undefined {
  if (httpDate === undefined) return undefined;
  return Math.min(httpDate, wallClock + SERVER_DATE_ALLOWANCE_MS);
}

/**
 * Returns the latest of several times, so that setting the clock back cannot undo a time that was
 * trusted before.
 */
export function trustedNow(...times: readonly (number | undefined)[]): number {
  return Math.max(...times.map((time) => time ?? Number.NEGATIVE_INFINITY));
}

export function isIssuedTooFarInFuture({ issuedAt }: FreshnessWindow, clock: number): boolean {
  return Date.parse(issuedAt) > clock + FUTURE_ALLOWANCE_MS;
}

export function isExpired({ expiresAt }: FreshnessWindow, clock: number): boolean {
  return Date.parse(expiresAt) <= clock;
}

/** Whether one validity period begins and ends later than another. False if a time is invalid. */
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
