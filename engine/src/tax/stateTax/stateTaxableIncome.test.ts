import { describe, expect, test } from 'vitest';
import { resolvedStateParams } from './resolvedStateParams.ts';
import { computeStateTaxableIncomeResult } from './stateTaxableIncome.ts';
import type { StateTaxInput, StateTaxOptions } from './stateTaxTypes.ts';
import { coupleIn2026, distribution, singleIn2026 } from './testing/stateTaxYear.ts';

function incomeIn(state: string, input: StateTaxInput, options: StateTaxOptions = {}) {
  const record = resolvedStateParams(state, input);
  if (record === undefined) throw new Error(`no record for ${state}`);
  return computeStateTaxableIncomeResult(record, input, options);
}

test('a state without income tax asks for no fact', () => {
  expect(incomeIn('FL', singleIn2026, { qcdEventsWithheld: true })).toStrictEqual({
    taxableIncome: 0,
    taxCredit: 0,
    warnings: [],
  });
});

describe('a capital result enters the income', () => {
  test.each([
    ['AZ', 'three quarters of a gain', { capitalGains: 8_000 }, 56_000],
    ['AZ', 'a loss whole', { capitalGains: -3_000 }, 47_000],
    [
      'AL',
      'the loss of the year alone',
      { capitalGains: -3_000, realizedCapitalGainsBeforeCarryforward: -20_000 },
      30_000,
    ],
    [
      'PA',
      'a gain before carried losses',
      { capitalGains: -3_000, realizedCapitalGainsBeforeCarryforward: 8_000 },
      58_000,
    ],
    [
      'PA',
      'no loss',
      { capitalGains: -3_000, realizedCapitalGainsBeforeCarryforward: -20_000 },
      50_000,
    ],
  ])('%s: %s', (state, _, gains, stateIncome) => {
    const input = { ...singleIn2026, ordinaryIncome: 50_000, ...gains };
    expect(incomeIn(state, input).stateIncome).toBe(stateIncome);
  });
});

describe('the standard deduction', () => {
  const earning = (ordinaryIncome: number) => ({ ...coupleIn2026, ordinaryIncome });
  test.each([
    // Ala. Code § 40-18-15: 11,500 less 175 for each 500 begun above 26,000, at least 8,000.
    ['AL', 26_000, {}, 11_500],
    ['AL', 26_501, {}, 11_150],
    ['AL', 90_000, {}, 8_000],
    // The exemptions of Md. Code, Tax-Gen. § 10-211 fall in steps of federal AGI.
    ['MD', 90_000, { householdFacts: { federalAgi: 151_000, federalSeniorDeduction: 0 } }, 10_050],
    ['AL', 26_000, { standardDeductionPhaseoutIncomeOverride: 90_000 }, 8_000],
    ['AL', 26_000, { standardDeductionAllowedOverride: 0 }, 0],
    ['ND', 90_000, { householdFacts: { federalDeductionUsed: 41_000 } }, 41_000],
    [
      'ND',
      90_000,
      { federalOverride: { agi: 90_000, seniorDeduction: 12_000 } },
      // The federal deduction of 2026 and the senior deduction of IRC § 151(d)(5)(C).
      44_200,
    ],
  ])('%s with an income of %d and %o', (state, ordinaryIncome, options, deduction) => {
    const { stateIncome = 0, taxableIncome } = incomeIn(state, earning(ordinaryIncome), options);
    expect(stateIncome - taxableIncome).toBe(deduction);
  });
});

test('retirement income known in total only is excluded by the ages of the household', () => {
  const input = {
    ...coupleIn2026,
    ordinaryIncome: 90_000,
    privateRetirementIncome: 50_000,
    publicPensionIncome: 30_000,
    agesAlive: [70, 62],
  };
  // New York: 20,000 from 59½ for each, and public pensions in full.
  expect(incomeIn('NY', input).stateIncome).toBe(20_000);
  expect(incomeIn('NY', { ...input, agesAlive: [70, 52] }).stateIncome).toBe(40_000);
});

describe('for a part of the year', () => {
  const slice = { ...singleIn2026, ordinaryIncome: 25_000, agesAlive: [66] };
  const partYearSlice = { deduction: 0.5, exemption: 0.5, undated: 0.5, capShare: 0.5 };
  const yearRows = [distribution({ federallyIncludedAmount: 50_000 })];

  // Kentucky excludes 31,110 a person: half of it is less than the slice's own 25,000.
  test.each<[string, Partial<StateTaxInput>, StateTaxOptions]>([
    [
      'distributions',
      {},
      {
        retirementDistributions: [distribution({ federallyIncludedAmount: 25_000 })],
        partYearSlice: { ...partYearSlice, yearRows },
      },
    ],
    ['totals', { privateRetirementIncome: 25_000 }, { partYearSlice }],
  ])('a capped exclusion is shared out, from %s', (_, input, options) => {
    expect(incomeIn('KY', { ...slice, ...input }, options)).toMatchObject({
      stateIncome: 9_445,
      taxableIncome: 7_765,
    });
  });
});

test('withheld charitable distributions change nothing and are named', () => {
  const input = { ...singleIn2026, ordinaryIncome: 50_000 };
  expect(incomeIn('NC', input, { qcdEventsWithheld: true })).toMatchObject({
    stateIncome: 50_000,
    warnings: [{ code: 'state-qcd-events-withheld', missingFacts: ['stateQcdEventFacts'] }],
  });
});
