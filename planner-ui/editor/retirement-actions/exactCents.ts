import { ledgerCentsToPlanDollars, planDollarsToLedgerCents } from '#engine/model/exactCents.ts';
import {
  asPositiveUsdCents,
  type PositiveUsdCents,
  type UsdCents,
} from '#engine/model/fieldKinds.ts';
import { fmtMoneyCents } from '#report-model/moneyFormats.ts';

/**
 * Converts dollars to cents without rounding. Null if the amount is missing, negative or too large,
 * or has a fraction of a cent.
 */
export function nonnegativeDollarsToCents(dollars: number | null): UsdCents | null {
  if (dollars === null) return null;
  try {
    const cents = planDollarsToLedgerCents(dollars);
    return ledgerCentsToPlanDollars(cents) === dollars ? cents : null;
  } catch {
    // The amount is negative, or more than the ledger can hold.
    return null;
  }
}

export function positiveDollarsToCents(dollars: number | null): PositiveUsdCents | null {
  const cents = nonnegativeDollarsToCents(dollars);
  return cents === null || cents === 0 ? null : asPositiveUsdCents(cents);
}

export const centsToPlanDollars = (cents: UsdCents): number => cents / 100;

/** "$1,234.50" */
export const formatUsdCents = (cents: UsdCents): string => fmtMoneyCents(centsToPlanDollars(cents));

export const formatPositiveUsdCents = (cents: PositiveUsdCents): string => formatUsdCents(cents);
