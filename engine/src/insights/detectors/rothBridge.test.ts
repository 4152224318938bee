import { expect, test } from 'vitest';
import type { RetirementActionRequest } from '../../model/retirementActions.ts';
import { RETIRED_HOUSEHOLDS } from '../../projection/testing/retiredHouseholds.ts';
import { contextOf, previewed, screened } from '../testing/screened.ts';
import { rothBridge } from './rothBridge.ts';

const ira = {
  id: 'ira',
  type: 'traditional',
  kind: 'ira',
  balance: 600_000,
  annualContribution: 0,
};
const cash = { id: 'cash', type: 'cash', balance: 200_000, annualContribution: 0 };
const wagesTo = (endAge: number, annualGross = 30_000) => [
  { type: 'wages', id: 'wages', personId: 'ann', annualGross, endAge, realGrowthPct: 0 },
];

test('the years between work and required distributions are filled', () => {
  // Ann works in 2026 and 2027, and must withdraw from 75 on.
  const ctx = screened({ accounts: [ira, cash], incomes: wagesTo(68) });
  expect(rothBridge.screen(ctx)?.evidence).toMatchObject([
    { value: '$600,000 at the end of 2026', year: 2026 },
    { value: '2028', year: 2028 },
    { value: '2034', year: 2034 },
  ]);
  const { years } = previewed(rothBridge, ctx).evaluation.candidateResult;
  const converting = years.filter(({ rothConversion }) => rothConversion > 10_000);
  expect(converting.map(({ year }) => year)).toEqual([2028, 2029, 2030, 2031, 2032, 2033, 2034]);
});

test('where one partner has RMDs already, the bridge lasts until the other is old enough', () => {
  const card = rothBridge.screen(contextOf(RETIRED_HOUSEHOLDS.couple));
  expect(card?.rationale).toContain('before the younger of you reaches RMD age.');
});

const ofAnother = { ownerDeathYear: 2020, decedentHadStartedRmds: false };

test('an inherited Roth IRA takes in nothing, so one of her own is opened', () => {
  const beneficiary = {
    beneficiaryClass: 'designated-individual',
    edbCategory: 'none',
    beneficiaryBirthYear: 1960,
    soleBeneficiary: true,
    provenance: { source: 'Custodian', asOf: '2021-01-31' },
  };
  const inherited = { ...ofAnother, beneficiary };
  const roth = { ...ira, id: 'roth', type: 'roth', balance: 50_000, inherited };
  const { evaluation } = previewed(rothBridge, screened({ accounts: [ira, cash, roth] }));
  const [first] = evaluation.candidateResult.years;
  expect(first?.balances['roth']).toBeLessThanOrEqual(50_000);
  expect(first?.balances['roth-ira-preview-ann']).toBe(first?.rothConversion);
});

test.each([
  [
    'conversions are planned',
    { strategies: { rothConversion: { mode: 'manual', conversions: [] } } },
  ],
  ['there is little to convert', { accounts: [{ ...ira, balance: 9_999 }] }],
  ['all is inherited', { accounts: [{ ...ira, inherited: ofAnother }] }],
  ['work goes on until distributions', { incomes: wagesTo(75, 10_000) }],
])('no card where %s', (_, changes) => {
  expect(rothBridge.screen(screened({ accounts: [ira, cash], ...changes }))).toBeNull();
});

test('no card once conversions are recorded by account', () => {
  const ctx = screened({ accounts: [ira, cash] });
  const retirementActions = [{ kind: 'rothConversion', year: 2028 } as RetirementActionRequest];
  const strategies = { ...ctx.plan.strategies, retirementActions };
  expect(rothBridge.screen({ ...ctx, plan: { ...ctx.plan, strategies } })).toBeNull();
});
