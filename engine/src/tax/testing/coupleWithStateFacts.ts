/*
 * Builds the slice of a plan that state-tax facts are made from: a New Jersey couple filing
 * jointly, with no incomes and empty evidence lists unless the caller passes others.
 */
import type { Household, Person } from '../../model/household.ts';
import type { Plan } from '../../model/planSchema.ts';
import type { StateTaxPlanFacts } from '../../model/stateTaxFacts.ts';

export const provenance = { source: 'Tax return', asOf: '2026-04-15' };

/** The parts of a plan from which state-tax facts are built. */
export function coupleWithStateFacts(
  stateTaxFacts: Partial<StateTaxPlanFacts> = {},
  { incomes = [], ...household }: Partial<Household> & { readonly incomes?: Plan['incomes'] } = {},
): Pick<Plan, 'household' | 'incomes' | 'stateTaxFacts'> {
  // Each spread comes last, so an override replaces a whole default: passing `people` drops both
  // ann and ben. Their birth dates are one day apart but fall in different years.
  return {
    household: {
      filingStatus: 'marriedFilingJointly',
      hasQualifyingDependent: false,
      state: 'NJ',
      stateMoves: [],
      capitalLossCarryforward: 0,
      people: [person('ann', '1959-12-31'), person('ben', '1960-01-01')],
      ...household,
    },
    incomes,
    stateTaxFacts: {
      householdYearFacts: [],
      hsaYearEvidence: [],
      iraBasisYearEvidence: [],
      ...stateTaxFacts,
    },
  };
}

export function person(id: string, dob: string): Person {
  return {
    id,
    name: id,
    dob,
    sex: 'average',
    retirementAge: 65,
    longevity: { planningAge: 95, source: 'manual' },
  };
}
