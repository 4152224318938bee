import {
  ledgerCentTotalToPlanDollars,
  planDollarsToLedgerCents,
} from '#engine/model/exactCents.ts';
import type { UsdCents } from '#engine/model/fieldKinds.ts';

/**
 * Rounds to the nearest cent. Null if the amount is negative, or too large for the ledger of
 * actions.
 */
export function ledgerCentsOf(dollars: number): UsdCents | null {
  try {
    return planDollarsToLedgerCents(dollars);
  } catch {
    return null;
  }
}

/** Whether a plan can hold an amount to the cent. */
export function fitsPlanDollars(cents: number | bigint): boolean {
  try {
    ledgerCentTotalToPlanDollars(BigInt(cents));
    return true;
  } catch {
    return false;
  }
}
