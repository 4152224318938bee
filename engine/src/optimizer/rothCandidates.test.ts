import { expect, test } from 'vitest';
import type { Plan } from '../model/planSchema.ts';
import { ANN, householdPlan } from '../projection/simulate/testing/projected.ts';
import { RETIRED_HOUSEHOLDS } from '../projection/testing/retiredHouseholds.ts';
import { candidateEquivalenceKey, dedupeCandidates } from './candidateEquivalence.ts';
import { socialSecurityClaimGenerator } from './claimAgeCandidates.ts';
import { simpleRothConversionGenerator } from './rothCandidates.ts';
import { contextOf } from './testing/withheldSchedule.ts';

const fillsOf = (plan: Plan) => simpleRothConversionGenerator.generate(contextOf(plan));

test('without a year in which income steps up, years are filled to the last', () => {
  const fills = fillsOf(householdPlan());
  expect(fills.map(({ id, label, explanation }) => [id, label, explanation])).toEqual([
    ...[10, 12, 22, 24].map((rate) => [
      `bracket-${rate}`,
      `Fill the ${rate}% bracket`,
      `Roth conversions each year up to the ${rate}% bracket, evaluated on the exact ledger.`,
    ]),
    [
      'irmaa-tier-1-cap',
      'Convert up to the first IRMAA tier',
      'Roth conversions each year up to the first irmaa tier, evaluated on the exact ledger.',
    ],
  ]);
  expect(fills[1]?.planPatch).toEqual({
    strategies: {
      rothConversion: {
        mode: 'fillToTarget',
        target: 'topOfBracket',
        targetValue: 12,
        startYear: 2026,
        endYear: 2055,
      },
    },
  });
});

test('a household can also stop before its income steps up', () => {
  const windowed = fillsOf(RETIRED_HOUSEHOLDS.single).filter(({ id }) =>
    id.startsWith('bracket-12-until'),
  );
  expect(windowed.map(({ id, label }) => [id, label])).toEqual([
    [
      'bracket-12-until-2030',
      'Fill the 12% bracket while cash and taxable cover spending (through 2029)',
    ],
    ['bracket-12-until-2032', 'Fill the 12% bracket until Social Security starts (2032)'],
    ['bracket-12-until-2038', 'Fill the 12% bracket until RMDs begin (2038)'],
  ]);
  expect(windowed[0]).toMatchObject({
    explanation:
      'Roth conversions up to the 12% bracket in each year before 2030, evaluated on the exact ledger.',
    planPatch: { strategies: { rothConversion: { startYear: 2026, endYear: 2029 } } },
  });
});

test('what must leave an inherited IRA is no sign of need', () => {
  const inherited = {
    id: 'inherited',
    type: 'traditional',
    kind: 'ira',
    balance: 300_000,
    annualContribution: 0,
    inherited: { ownerDeathYear: 2024, decedentHadStartedRmds: true },
  };
  const cash = { id: 'cash', type: 'cash', balance: 500_000, annualContribution: 0 };
  const ids = fillsOf(householdPlan({ accounts: [inherited, cash] })).map(({ id }) => id);
  expect(ids).toHaveLength(5);
});

const claim = (personId: string, years: number, months = 0) => ({
  type: 'socialSecurity',
  id: `${personId}-benefit`,
  personId,
  piaMonthly: 2_000,
  earnings: null,
  claimAge: { years, months },
});

test('a claim moves to each canonical age that is still open', () => {
  const people = [
    // Social Security counts somebody born on January 1 as born in the year before.
    { ...ANN, dob: '1960-01-01' },
    { ...ANN, id: 'ben', name: 'Ben', dob: '1965-03-10' },
    { ...ANN, id: 'cleo', name: 'Cleo', dob: '1966-03-10' },
  ];
  const plan = householdPlan({
    household: { people: people.slice(0, 2), filingStatus: 'marriedFilingJointly' },
    incomes: [claim('ann', 70), claim('ben', 67)],
  });
  const candidates = socialSecurityClaimGenerator.generate(contextOf(plan));
  expect(candidates.map(({ id, label }) => [id, label])).toEqual([
    ['ss-claim-ann-benefit-66-10', 'Ann claims Social Security at 66 and 10 months (FRA)'],
    ['ss-claim-ben-benefit-62-0', 'Ben claims Social Security at 62'],
    ['ss-claim-ben-benefit-70-0', 'Ben claims Social Security at 70'],
  ]);
  expect(candidates[0]).toMatchObject({
    explanation:
      "Moves Ann's claim from 70y0m to 66y10m and reprices the whole plan on the exact ledger.",
    planPatch: { incomes: [claim('ann', 66, 10), claim('ben', 67)] },
  });
});

test('candidates are one where they change the plan alike', () => {
  const [fill, other] = fillsOf(householdPlan());
  if (!fill || !other) throw new Error('there are no candidates');
  const renamed = { ...fill, id: 'x', label: 'X' };
  expect(dedupeCandidates([fill, renamed, other])).toEqual([fill, other]);

  const keyOf = (conversions?: readonly { year: number; amount: number }[]) => {
    const { planPatch: _, ...bare } = fill;
    return candidateEquivalenceKey(conversions ? { ...bare, conversions } : bare);
  };
  const one = { year: 2027, amount: 10 };
  expect(keyOf([one, { year: 2026, amount: 0.004 }])).toBe(keyOf([one]));
  expect(keyOf([])).not.toBe(keyOf());
});
