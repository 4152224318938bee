/*
 * Builds small plans for tests and runs them through the simulation. A test gives only the
 * sections it is about; these are laid over a blank plan, checked by the plan parser and simulated
 * from 2026 with the tax calculator that fits the plan. From the projection, a test then picks the
 * one year it wants to examine.
 */
import { createEmptyPlan } from '../../../model/emptyPlan.ts';
import { parsePlan } from '../../../model/parsePlan.ts';
import type { Plan } from '../../../model/planSchema.ts';
import { taxCalculatorFor } from '../../../tax/taxCalculator.ts';
import type { YearResult } from '../../yearResult.ts';
import type { SimulateOptions } from '../simulateOptions.ts';
import { type ProjectionResult, simulatePlan } from '../simulatePlan.ts';

const EXPENSES = {
  baseAnnual: 0,
  phases: [],
  oneTimeGoals: [],
  healthcare: {
    pre65MonthlyPremiumPerPerson: 0,
    applyAcaCredit: false,
    medicareExtrasMonthlyPerPerson: 0,
  },
};

export const ANN = {
  id: 'ann',
  name: 'Ann',
  dob: '1960-05-10',
  sex: 'female',
  retirementAge: 60,
  longevity: { planningAge: 95, source: 'manual' },
};

/**
 * Ann in Texas, who owns nothing and pays only for Medicare, in a world without inflation and
 * returns. All other money that moves comes from the test.
 */
export function householdPlan(sections: Record<string, object> = {}): Plan {
  const blank = createEmptyPlan({ name: 'Ann', newId: () => 'plan' });
  // The sections named here are merged one level deep: a test that sets `expenses.healthcare`
  // replaces that whole object and loses the zeros above. Sections in `others` replace those of
  // the blank plan completely.
  const { household, expenses, strategies, assumptions, accounts = [], ...others } = sections;
  const parse = parsePlan({
    ...blank,
    household: { ...blank.household, state: 'TX', people: [ANN], ...household },
    accounts: (accounts as object[]).map((account) => ({
      name: 'Account',
      ownerPersonId: 'ann',
      annualReturnPct: 0,
      ...account,
    })),
    expenses: { ...EXPENSES, ...expenses },
    strategies: { ...blank.strategies, ...strategies },
    assumptions: {
      ...blank.assumptions,
      inflationPct: 0,
      healthcareExtraInflationPct: 0,
      defaultReturnPct: 0,
      ...assumptions,
    },
    ...others,
  });
  // Invalid test input stops here with the parser's issues, before it can lead to odd figures in a
  // projection.
  if (!parse.ok) throw new Error(parse.issues.join('\n'));
  return parse.plan;
}

export function projected(
  sections: Record<string, object>,
  options: Partial<SimulateOptions> = {},
): ProjectionResult {
  const plan = householdPlan(sections);
  // `options` come last, so a test can replace the start year or the calculator.
  return simulatePlan(plan, { startYear: 2026, taxCalculator: taxCalculatorFor(plan), ...options });
}

export function yearOf({ years }: ProjectionResult, wanted: number): YearResult {
  const found = years.find(({ year }) => year === wanted);
  if (found === undefined) throw new Error(`the projection has no year ${wanted}`);
  return found;
}
