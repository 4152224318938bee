import type { KnownMoney } from '../knownMoney.ts';
import type { StateAdjustment, StateTaxWarning } from './stateTaxTypes.ts';

/**
 * An adjustment that changes nothing. Each call returns a new object, because some callers add to
 * it.
 */
export function emptyLeafAdjustment(): {
  taxableIncomeDelta: number;
  taxCredit: number;
  warnings: StateTaxWarning[];
} {
  return { taxableIncomeDelta: 0, taxCredit: 0, warnings: [] };
}

/** An amount taken off the state's taxable income. */
export function subtraction(
  amount: number,
  warnings: readonly StateTaxWarning[] = [],
): StateAdjustment {
  return { taxableIncomeDelta: 0 - amount, taxCredit: 0, warnings };
}

/** An amount added to the state's taxable income. */
export function addition(taxableIncomeDelta: number): StateAdjustment {
  return { taxableIncomeDelta, taxCredit: 0, warnings: [] };
}

/** The result of a rule that changes nothing, with a warning that says why. */
export function refusal(warning: StateTaxWarning): StateAdjustment {
  return { taxableIncomeDelta: 0, taxCredit: 0, warnings: [warning] };
}

export function mergeLeafAdjustments(adjustments: readonly StateAdjustment[]): StateAdjustment {
  const merged = emptyLeafAdjustment();
  for (const { taxableIncomeDelta, taxCredit, warnings } of adjustments) {
    merged.taxableIncomeDelta += taxableIncomeDelta;
    merged.taxCredit += taxCredit;
    merged.warnings.push(...warnings);
  }
  return merged;
}

/** The amount of a fact, at least 0, or a warning if it is unknown. */
export function requireKnown(
  money: KnownMoney | undefined,
  factName: string,
):
  | { readonly ok: true; readonly amount: number }
  | { readonly ok: false; readonly warning: StateTaxWarning } {
  if (money?.known) return { ok: true, amount: Math.max(0, money.amount) };
  return {
    ok: false,
    warning: {
      code: 'state-hsa-money-unknown',
      ruleId: 'state-hsa-known-money',
      message: `Exact HSA adjustment unavailable: ${factName} is unknown (not known zero).`,
      missingFacts: [factName],
    },
  };
}
