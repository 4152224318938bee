/*
 * Offers named functions to be timed, one for each conversion between dollars and cents and one
 * for a split by weights.
 */
import {
  exactCentLargestRemainderSlices,
  ledgerCentsToPlanDollars,
  planDollarsToFlooredLedgerCents,
  planDollarsToLedgerCents,
} from './exactCents.ts';
import { asUsdCents } from './fieldKinds.ts';

/**
 * Has a fraction of a cent, so both conversions must read its decimal digits.
 */
const grownBalance = 123_456.78901234567;
const amount = asUsdCents(12_345_678);
const weights = [1_500_000n, 1_000_000n, 333_333n];

export const benches = {
  'a balance in ledger cents': () => planDollarsToLedgerCents(grownBalance),
  'a balance in cents that can be spent': () => planDollarsToFlooredLedgerCents(grownBalance),
  'ledger cents in plan dollars': () => ledgerCentsToPlanDollars(amount),
  'an amount split over three accounts': () => exactCentLargestRemainderSlices(1_234_567n, weights),
};
