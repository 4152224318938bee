import type { StateRecord } from './records/stateRecord.ts';

/** The part of a gain that a state taxes, in percent. */
export function taxablePctOfGains({
  capitalGainsTaxablePct,
  capitalGainsAsOrdinary,
}: StateRecord): number {
  return capitalGainsTaxablePct ?? (capitalGainsAsOrdinary ? 100 : 0);
}
