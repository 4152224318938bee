import type { Plan } from '#engine/model/plan.ts';
import { ANN, householdPlan } from '#engine/projection/simulate/testing/projected.ts';

const ira = { type: 'traditional', kind: 'ira', balance: 100_000, annualContribution: 0 };
const roth = { ...ira, type: 'roth' };

/**
 * A plan of Ann, who turned 70½ in 2024 and owns two traditional IRAs and a Roth IRA. It starts in
 * 2026.
 */
export function givingPlan(sections: Record<string, object> = {}): Plan {
  const plan = householdPlan({
    household: { people: [{ ...ANN, dob: '1954-05-10' }] },
    accounts: [
      { ...ira, id: 'ira', name: 'Rollover IRA' },
      { ...ira, id: 'sep', name: 'Shop IRA' },
      { ...roth, id: 'roth', name: 'Roth' },
    ],
    ...sections,
  });
  return { ...plan, origin: 'example' };
}
