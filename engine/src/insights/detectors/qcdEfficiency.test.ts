import { expect, test } from 'vitest';
import { ANN } from '../../projection/simulate/testing/projected.ts';
import { previewed, screened } from '../testing/screened.ts';
import { qcdEfficiency } from './qcdEfficiency.ts';
import { qcdEfficiencyProjectionBindingId } from './qcdProjectionBinding.ts';

const ira = {
  id: 'ira',
  type: 'traditional',
  kind: 'ira',
  balance: 1_500_000,
  annualContribution: 0,
};
const cash = { id: 'cash', type: 'cash', balance: 300_000, annualContribution: 0 };
const older = { ...ANN, dob: '1950-05-10' };

const givingAnn = (changes: Record<string, object> = {}) =>
  screened({
    household: { people: [older] },
    accounts: [ira, cash],
    expenses: { baseAnnual: 30_000 },
    strategies: {
      qcdAnnual: 2_000,
      itemizedDeductions: { stateAndLocalTaxes: 900, mortgageInterest: 0, charitable: 5_000 },
    },
    ...changes,
  });

test('gifts out of the IRA cost the same and are taxed less', () => {
  const ctx = givingAnn();
  expect(qcdEfficiency.screen(ctx)).toMatchObject({
    evidence: [{ value: '$5,000' }, { value: '$2,000' }],
    action: {
      patch: {
        expenses: { baseAnnual: 27_000 },
        strategies: {
          qcdAnnual: 5_000,
          itemizedDeductions: { stateAndLocalTaxes: 900, charitable: 0 },
        },
      },
      candidateMetadata: { qcdAnnualTargets: { length: 20, 0: { requestedAmount: 500_000 } } },
    },
  });
  const { deltas, diagnostics } = previewed(qcdEfficiency, ctx).evaluation;
  expect(deltas.lifetimeTax).toBeLessThan(-5_000);
  expect(deltas.endingAfterTaxEstate).toBeGreaterThan(0);
  expect(diagnostics).toEqual([expect.stringContaining('exploratory and non-actionable')]);
});

test('there is no preview that would give less', () => {
  const ctx = givingAnn({ accounts: [{ ...ira, balance: 20_000 }, cash] });
  expect(() => qcdEfficiency.evaluate(ctx)).toThrow(/^From 20\d\d on, your IRAs could not pay/);
});

const giving = { stateAndLocalTaxes: 0, mortgageInterest: 0, charitable: 5_000 };

test.each([
  ['nobody is 70½', { household: { people: [ANN] } }],
  ['there is no IRA', { accounts: [cash] }],
  ['all is given out of IRAs', { strategies: { qcdAnnual: 5_000, itemizedDeductions: giving } }],
  ['nothing is given', { strategies: {} }],
])('no card where %s', (_, changes) => {
  expect(qcdEfficiency.screen(givingAnn(changes))).toBeNull();
});

test('the binding follows plan and prices, not the order of the people', () => {
  const ben = { ...older, id: 'ben', name: 'Ben' };
  const { plan, projection } = givingAnn({ household: { people: [older, ben] } });
  const { result } = projection;
  const { household } = plan;
  const binding = qcdEfficiencyProjectionBindingId(plan, result);
  expect(binding).toMatch(/^qcd-efficiency-projection-binding:[0-9a-f]{64}$/);
  const turned = { ...plan, household: { ...household, people: household.people.toReversed() } };
  expect(qcdEfficiencyProjectionBindingId(turned, result)).toBe(binding);
  const dearer = result.years.map((year, index) => ({ ...year, inflationScale: 1 + index / 100 }));
  const others = [
    { ...result, years: dearer },
    { ...result, years: dearer.slice(1) },
  ];
  expect(others.map((other) => qcdEfficiencyProjectionBindingId(plan, other))).toEqual([
    expect.not.stringContaining(binding ?? ''),
    null,
  ]);
});
