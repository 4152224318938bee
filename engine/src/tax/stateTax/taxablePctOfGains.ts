/*
 * Resolves the taxable percentage of gains from a state's record: a stated percentage wins, even
 * 0, and otherwise the ordinary-income flag decides between 100 and 0.
 */
import type { StateRecord } from './records/stateRecord.ts';

export function taxablePctOfGains({
  capitalGainsTaxablePct,
  capitalGainsAsOrdinary,
}: StateRecord): number {
  return capitalGainsTaxablePct ?? (capitalGainsAsOrdinary ? 100 : 0);
}
