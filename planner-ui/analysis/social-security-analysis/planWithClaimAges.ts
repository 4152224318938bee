import type { Plan } from '#engine/model/plan.ts';

/** Copies the plan with other claim ages, in whole years. People without an entry keep theirs. */
export function planWithClaimAges(
  plan: Plan,
  claimByPersonId: Readonly<Record<string, number>>,
): Plan {
  const copy = structuredClone(plan);
  for (const income of copy.incomes) {
    if (income.type !== 'socialSecurity') continue;
    const years = claimByPersonId[income.personId];
    if (years !== undefined) income.claimAge = { years, months: 0 };
  }
  return copy;
}
