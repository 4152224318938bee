import { ledgerCentsToPlanDollars } from '../../../model/exactCents.ts';
import type { UsdCents } from '../../../model/fieldKinds.ts';

/**
 * The amount of a planned action may exceed the balance by less than this, because it is based on a
 * balance that is rounded to cents.
 */
const MOST_OVERDRAWN = 0.01;
/**
 * A remainder below this comes from rounding errors in earlier sums: the account counts as empty.
 */
const NOISE = 1e-9;

/**
 * Converts executed cents into the dollars that leave a balance. If they empty it, apart from
 * rounding errors, the whole balance leaves.
 */
export function movedAmount(executed: UsdCents, balance: number): number {
  const amount = ledgerCentsToPlanDollars(executed);
  const left = balance - amount;
  if (left <= -MOST_OVERDRAWN) {
    throw new RangeError('A planned action took more than its source account holds');
  }
  return left < NOISE ? balance : amount;
}
