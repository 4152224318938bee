/*
 * Runs the closing phase of a year for one home and, where a case asks for it, one life policy and
 * one reverse mortgage. The helper builds a small plan and state, calls the phase and adds up what
 * was deposited. The tests then compare the changed state with the amounts the phase reports, so
 * both have to agree.
 */
import { expect, test } from 'vitest';
import type { PassState } from '../passState.ts';
import type { PersonYear } from '../yearFacts.ts';
import type { HecmLine } from './hecmLine.ts';
import {
  annualPropertyAndInsuranceClosePhase,
  HECM_MODELED_DEBT_TIMING_ISSUE,
  type PropertyCloseYear,
} from './propertyAndInsuranceClose.ts';

type Members = Readonly<Record<string, unknown>>;

/**
 * Inflation and the loan's growth are both 10%, and the insured person dies at 90. The policy
 * enters the plan and the cash values together, or not at all.
 */
function closeYear({
  property = {},
  policy,
  line,
  age = 80,
}: {
  property?: Members;
  policy?: Members;
  line?: HecmLine;
  age?: number;
}) {
  const home = {
    type: 'property',
    id: 'home',
    plannedSaleYear: null,
    expectedNetProceeds: null,
    hecm: { growthRatePct: 10 },
    ...property,
  };
  const life = {
    kind: 'permanentLife',
    id: 'life',
    insured: 'ann',
    deathBenefit: 500,
    cashValueMode: 'flatRate',
    ...policy,
  };
  const state = {
    propertyValues: new Map([['home', 1_000]]),
    hecmStates: new Map(line ? [['home', line]] : []),
    insuranceCashValues: new Map(policy ? [['life', 200]] : []),
    warnings: new Set<string>(),
  } as unknown as PassState;
  // Collects the deposits themselves, so that their sum can be checked apart from the totals the
  // phase returns.
  const deposits: number[] = [];
  const close = {
    plan: { accounts: [home], insurance: policy ? [life] : [] },
    year: 2030,
    startYear: 2030,
    personById: new Map([['ann', {}]]),
    stateOf: () => ({ ageAttained: age }) as PersonYear,
    lifeAgeOf: () => 90,
    inflationRate: 0.1,
    deposit: (amount: number) => deposits.push(amount),
    surplusDestination: { entityKind: 'unassignedCash' },
  } as unknown as PropertyCloseYear;
  return {
    ...annualPropertyAndInsuranceClosePhase(close, state),
    state,
    deposited: deposits.reduce((a, b) => a + b, 0),
  };
}

const line = (loanBalance: number) => ({ principalLimit: 400, loanBalance });

// The home grows from 1,000 to 1,100 before it is sold. Expected proceeds of 900 replace that
// value, and the loan is repaid at 100, before its growth for the year, which leaves 800. With
// proceeds of 50 the lender gets 50 and nothing is deposited. A home with a cost basis is emptied
// without a deposit here.
test.each<[string, Members, HecmLine | undefined, number, number, number | undefined]>([
  ['that stays', {}, line(100), 1_100, 0, 110],
  ['sold for what it is worth', { plannedSaleYear: 2020 }, undefined, 0, 1_100, undefined],
  [
    'sold for less',
    { plannedSaleYear: 2030, expectedNetProceeds: 900 },
    line(100),
    0,
    800,
    undefined,
  ],
  [
    'sold for less than its loan',
    { plannedSaleYear: 2030, expectedNetProceeds: 50 },
    line(100),
    0,
    0,
    undefined,
  ],
  ['whose sale was taxed', { plannedSaleYear: 2030, costBasis: 1 }, undefined, 0, 0, undefined],
])('a home %s', (_, property, open, value, deposit, loan) => {
  // The line is copied because the phase grows it in place, which would otherwise change the
  // table's own object.
  const { state, deposited, legacyPropertySaleDeposits } = closeYear({
    property,
    ...(open && { line: { ...open } }),
  });
  expect(state.propertyValues.get('home')).toBeCloseTo(value, 9);
  expect(deposited).toBeCloseTo(deposit, 9);
  expect(legacyPropertySaleDeposits).toHaveLength(deposit > 0 ? 1 : 0);
  expect(state.hecmStates.get('home')?.loanBalance).toEqual(loan && expect.closeTo(loan, 9));
});

// The home's facts hold no closing date, so the ledger check stops at its first reason. Both parts
// of the debt grow by 10%, 60 to 66 and 40 to 44, and the modeled part adds the second issue.
test('a validated line without its ledger grows, and says so', () => {
  const validated = {
    ...line(100),
    calculationMode: 'hudValidated',
    observedServicingBaseline: 60,
    modeledDebt: 40,
    annualMipRate: 0.005,
  };
  const { hecmIssues, state } = closeYear({ line: validated as HecmLine });
  expect(hecmIssues).toEqual([
    'Closing date is missing, invalid, or after this year.',
    HECM_MODELED_DEBT_TIMING_ISSUE,
  ]);
  expect([...state.warnings]).toEqual(hecmIssues);
  expect(state.hecmStates.get('home')?.loanBalance).toBeCloseTo(110, 9);
});

// The cash value starts at 200, so 4% makes 208. At 90 the larger of benefit and cash value is
// paid: 500 against 200, then 200 against 100. At 91 the policy has neither value nor payout.
test.each<[string, number, Members, number, number]>([
  ['grows', 80, { cashValueGrowthPct: 4 }, 208, 0],
  ['stays', 80, {}, 200, 0],
  [
    'follows its schedule',
    80,
    { cashValueMode: 'schedule', cashValueSchedule: [{ age: 80, value: 7 }] },
    7,
    0,
  ],
  ['pays in the year of death', 90, {}, 0, 500],
  ['pays at least its cash value', 90, { deathBenefit: 100 }, 0, 200],
  ['is over after that', 91, {}, 0, 0],
])('life insurance %s', (_, age, policy, cashValue, paid) => {
  const { state, deathBenefitPaid, deposited, deathBenefits } = closeYear({ age, policy });
  expect(state.insuranceCashValues.get('life')).toBe(cashValue);
  // A payout has to appear in the total, in the deposits and as one entry; without one there is no
  // entry at all.
  expect([deathBenefitPaid, deposited, deathBenefits.length]).toEqual([
    paid,
    paid,
    paid > 0 ? 1 : 0,
  ]);
});
