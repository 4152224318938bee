import { describe, expect, test } from 'vitest';
import { pensionSourceKindSchema } from '../../model/pensionStateEligibility.ts';
import { modeledStateCodes } from './records/stateParams.ts';
import { createStateTaxCalculator } from './stateTaxCalculator.ts';
import type { StateTaxInput } from './stateTaxTypes.ts';
import { coupleIn2026, distribution } from './testing/stateTaxYear.ts';

const input: StateTaxInput = { ...coupleIn2026, ordinaryIncome: 100_000 };

describe('a flat rate takes the place of all state rules', () => {
  const calculator = createStateTaxCalculator({ overridePct: 5, localPct: 1 });
  test.each<[string, Partial<StateTaxInput>]>([
    ['without a state', {}],
    ['in a state', { state: 'NY' }],
    ['in no state that there is', { state: 'XX' }],
    [
      'in a year with a move',
      {
        state: 'NY',
        stateResidency: [
          { state: 'FL', months: 5 },
          { state: 'NY', months: 7 },
        ],
      },
    ],
  ])('%s', (_, residence) => {
    const result = calculator.computeResult({
      ...input,
      ...residence,
      usGovernmentInterest: 10_000,
      capitalGains: -5_000,
      qualifiedDividends: 2_000,
      ssBenefits: 40_000,
    });
    expect(result).toMatchObject({
      amount: 5_520,
      taxableIncome: 92_000,
      stateTax: 4_600,
      localTax: 920,
      totalTax: 5_520,
      taxCredit: 0,
      status: 'incomplete',
      issues: [{ code: 'state-flat-override-approximate', state: residence.state, year: 2026 }],
    });
  });
});

describe('where the household lives', () => {
  const calculator = createStateTaxCalculator({ localPct: 2 });

  test.each([{}, { state: '' }, { state: 'TX' }])('%o takes nothing', (residence) => {
    expect(calculator.computeResult({ ...input, ...residence })).toMatchObject({
      amount: 0,
      localTax: 0,
      status: 'complete',
      issues: [],
    });
  });

  test('is unknown to the records', () => {
    const { amount, issues } = calculator.computeResult({ ...input, state: 'xx' });
    expect([amount, issues]).toStrictEqual([
      0,
      [
        {
          code: 'state-pack-unavailable',
          message: 'No published state parameter set is available for xx tax year 2026.',
          missingFacts: ['stateTaxPack'],
          state: 'xx',
          year: 2026,
        },
      ],
    ]);
  });

  test('counts by its months, not by the state of the input', () => {
    const moved = {
      ...input,
      state: 'TX',
      stateResidency: [
        { state: 'TX', months: 0 },
        { state: 'NC', months: 12 },
      ],
    };
    const inNorthCarolina = calculator.computeResult({ ...input, state: 'NC' });
    expect(inNorthCarolina.amount).toBeGreaterThan(0);
    expect(calculator.compute(moved)).toBe(inNorthCarolina.amount);
    expect(calculator.computeResult(moved)).toStrictEqual(inNorthCarolina);
  });
});

test.each([2026, 2028, 2030, 2033])('every state prices a retired couple in %d', (year) => {
  const couple: StateTaxInput = {
    ...input,
    year,
    ordinaryIncome: 200_000,
    inflationScale: 1.025 ** (year - 2026),
    capitalGains: 9_000,
    ssBenefits: 48_000,
    peopleAged65Plus: 2,
    agesAlive: [70, 67],
    stateRetirementDistributions: pensionSourceKindSchema.options
      .filter((kind) => kind !== 'private' && kind !== 'public')
      .map((sourceKind) => distribution({ sourceKind, federallyIncludedAmount: 5_000 })),
    stateQcdEventFacts: [],
    stateHsaAccountYearFacts: [],
  };
  const untaxed = modeledStateCodes().filter((state) => {
    const { amount, taxableIncome } = createStateTaxCalculator().computeResult({
      ...couple,
      state,
    });
    expect(amount, state).toBeGreaterThanOrEqual(0);
    expect(amount, state).toBeLessThan(taxableIncome * 0.09 + 1);
    return amount === 0;
  });
  expect(untaxed).toStrictEqual(['AK', 'FL', 'NH', 'NV', 'SD', 'TN', 'TX', 'WA', 'WY']);
});

test('a mapped record is priced in place of the published one', () => {
  const withoutDeduction = createStateTaxCalculator({
    mapParams: (record) => ({
      ...record,
      standardDeduction: { single: 0, marriedFilingJointly: 0 },
    }),
  });
  const amount = (calculator = createStateTaxCalculator()) =>
    calculator.computeResult({ ...input, state: 'NC' }).taxableIncome;
  expect([amount(), amount(withoutDeduction)]).toStrictEqual([74_500, 100_000]);
});
