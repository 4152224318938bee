/*
 * Tests the schema of a plan's spending with one full example, one minimal one and a table of
 * single changes that must be refused. Together they show that parsing neither drops nor adds
 * members, and which member an issue points to.
 */
import { expect, test } from 'vitest';
import { expensePlanSchema } from './expenses.ts';

const goal = {
  id: 'boat',
  label: 'Boat',
  year: 2032,
  amount: 40_000,
  classification: 'ideal',
  flexibility: 'skippable',
  earliestYear: 2031,
  latestYear: 2035,
  priority: -1,
  minFundingPct: 50,
  allowPartialFunding: true,
};
/**
 * Several values lie next to refused ones: the seed is 2 ** 32 - 1, and the table below refuses 2
 * ** 32.
 */
const spendingPolicy = {
  mode: 'riskBasedGuardrails',
  abw: {
    returnSource: 'cape',
    fixedRealReturnPct: -5,
    startingCape: 60,
    equitySharePct: 100,
    bondRealYieldPct: -2,
    horizon: 'survival10',
    tiltPct: -5,
  },
  upperGuardrailPct: 0.1,
  lowerGuardrailPct: 0,
  targetSuccessLowerPct: 99,
  targetSuccessUpperPct: 100,
  lowerBalanceThresholdPct: 60,
  upperBalanceThresholdPct: 140,
  balanceThresholdSeed: 4_294_967_295,
  adjustmentPct: 10,
  allowRaisesAboveTarget: false,
};
const expenses = {
  baseAnnual: 58_000,
  requiredAnnual: 34_000,
  idealAnnual: 12_000,
  excessAnnual: 6000,
  phases: [{ fromAge: 78, multiplier: 0 }],
  phasesAgeOf: 'alex',
  oneTimeGoals: [goal],
  healthcare: {
    pre65MonthlyPremiumPerPerson: 720,
    applyAcaCredit: false,
    medicareExtrasMonthlyPerPerson: 190,
  },
  spendingPolicy,
  survivorSpendingPct: 75,
  bequestTargetDollars: 100_000,
};

test('all that a plan says of spending is kept, in its order', () => {
  // Only the outermost keys are reversed; nested objects keep their order. The parsed text must
  // match the original order, so the schema decides it, not the input.
  const shuffled = Object.fromEntries(Object.entries(expenses).reverse());
  expect(JSON.stringify(expensePlanSchema.parse(shuffled))).toBe(JSON.stringify(expenses));
});

test('what is not said stays unsaid', () => {
  const { baseAnnual, healthcare } = expenses;
  const { id, label, year, amount } = goal;
  const least = {
    baseAnnual,
    phases: [],
    oneTimeGoals: [{ id, label, year, amount }],
    healthcare,
    spendingPolicy: { mode: 'abw' },
  };
  // `toStrictEqual` also fails on keys that hold undefined, so optional members must be left out
  // entirely, without defaults.
  expect(expensePlanSchema.parse(least)).toStrictEqual(least);
});

/**
 * Replaces whole members of the policy: `abw: {}` removes all of its settings instead of merging
 * with them.
 */
const policyWith = (change: object) => ({ spendingPolicy: { ...spendingPolicy, ...change } });

// Each change breaks one rule, and the path must be the only one reported. For the empty `abw`,
// that is `returnSource` alone, so its other members may be missing.
test.each<[change: object, path: string]>([
  [{ survivorSpendingPct: 101 }, 'survivorSpendingPct'],
  [{ phases: [{ fromAge: 70, multiplier: 3.5 }] }, 'phases.0.multiplier'],
  [{ phases: [{ fromAge: 39, multiplier: 1 }] }, 'phases.0.fromAge'],
  [{ oneTimeGoals: [{ ...goal, minFundingPct: 101 }] }, 'oneTimeGoals.0.minFundingPct'],
  [{ oneTimeGoals: [{ ...goal, priority: 1.5 }] }, 'oneTimeGoals.0.priority'],
  [policyWith({ upperGuardrailPct: 0 }), 'spendingPolicy.upperGuardrailPct'],
  [policyWith({ targetSuccessLowerPct: 100 }), 'spendingPolicy.targetSuccessLowerPct'],
  [policyWith({ balanceThresholdSeed: 2 ** 32 }), 'spendingPolicy.balanceThresholdSeed'],
  [policyWith({ abw: {} }), 'spendingPolicy.abw.returnSource'],
])('spending cannot be %j', (change, path) => {
  const { error } = expensePlanSchema.safeParse({ ...expenses, ...change });
  expect(error?.issues.map((issue) => issue.path.join('.'))).toEqual([path]);
});
