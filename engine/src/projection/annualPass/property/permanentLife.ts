/*
 * Works out what each permanent life policy is worth as the year ends and what it pays. Before the
 * year of death the cash value grows; in that year the policy pays and its cash value falls to
 * zero, and later it stays at zero without paying. The results are returned as transitions, and
 * the map of cash values is left for the caller to update.
 */
import { interpolate } from '../../../foundation/interpolate.ts';
import type {
  InsurancePolicy,
  PermanentLifePolicy,
} from '../../../model/insuranceAndIncomeFloor.ts';

export interface InsuredLife {
  readonly ageAttained: number;
  /** The age attained in the year of death. */
  readonly deathAge: number;
}

export interface PermanentLifeTransition {
  readonly policyId: string;
  readonly insuredPersonId: string;
  /** As the year ends. */
  readonly cashValue: number;
  /** Null except in the year of death. */
  readonly payout: number | null;
}

/** Carries permanent life insurance through a year: its cash value grows until it pays. */
export function annualPermanentLifeTransitions(
  policies: readonly InsurancePolicy[],
  cashValues: ReadonlyMap<string, number>,
  resolveInsured: (personId: string) => InsuredLife | null,
): PermanentLifeTransition[] {
  return policies
    .filter((policy) => policy.kind === 'permanentLife')
    .map((policy) => {
      const before = cashValues.get(policy.id) ?? 0;
      const base = { policyId: policy.id, insuredPersonId: policy.insured };
      const life = resolveInsured(policy.insured);
      // A policy whose insured person cannot be resolved keeps growing and does not pay; a
      // schedule is then read at age 0.
      if (life === null || life.ageAttained < life.deathAge) {
        const cashValue = grownCashValue(policy, before, life?.ageAttained ?? 0);
        return { ...base, cashValue, payout: null };
      }
      const isYearOfDeath = life.ageAttained === life.deathAge;
      // With a benefit of 100 and a cash value of 200, the payout is 200.
      const payout = isYearOfDeath ? Math.max(policy.deathBenefit, before) : null;
      return { ...base, cashValue: 0, payout };
    });
}

function grownCashValue(policy: PermanentLifePolicy, before: number, age: number): number {
  const { cashValueMode, cashValueSchedule, cashValueGrowthPct = 0 } = policy;
  // Mapping makes a new array, so the sort leaves the plan's schedule in its own order. Without a
  // schedule the growth rate applies, and a missing rate keeps the value unchanged.
  return cashValueMode === 'schedule' && cashValueSchedule
    ? interpolate(
        cashValueSchedule.map((row) => [row.age, row.value] as const).sort(([a], [b]) => a - b),
        age,
      )
    : before * (1 + cashValueGrowthPct / 100);
}
