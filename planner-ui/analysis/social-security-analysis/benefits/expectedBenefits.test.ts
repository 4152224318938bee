/*
 * Checks the ranking of claim ages against a second calculation that shares only the survival
 * curves with it. That one runs the full projection once for each likely pair of death years and
 * adds up the discounted benefits by their chance. The other tests check which ages are ranked,
 * and what claims already made or a disability do to the list. All of them build their plan with
 * the same couple helper and price and weigh it in one step.
 */
import { expect, test } from 'vitest';
import { dobYear } from '#engine/model/household.ts';
import type { Plan } from '#engine/model/planSchema.ts';
import { samplePlan } from '#engine/model/testing/samplePlan.ts';
import { simulatePlan } from '#engine/projection/simulate/simulatePlan.ts';
import { taxCalculatorFor } from '#engine/tax/taxCalculator.ts';
import { priceBenefitsOnlyRanking, weighBenefitsOnlyRanking } from './benefitsOnlyRanking.ts';

const START = 2026;

interface Born {
  readonly ann?: string;
  readonly ben?: string;
  readonly annsPia?: number;
  readonly claimAge?: number;
  readonly assumptions?: Partial<Plan['assumptions']>;
}

/** A couple in which Ben has the larger benefit. */
function couple({
  ann = '1964-05-10',
  ben = '1962-12-03',
  annsPia = 900,
  claimAge = 68,
  assumptions,
}: Born): Plan {
  // Accounts are emptied and incomes replaced, so that the two benefits are the only income. The
  // birth dates are looked up by id, so the sample plan's people must be `ann` and `ben`.
  const plan = samplePlan();
  const births: Record<string, string> = { ann, ben };
  return {
    ...plan,
    household: {
      ...plan.household,
      people: plan.household.people.map((person) => ({ ...person, dob: births[person.id] ?? '' })),
    },
    accounts: [],
    incomes: ['ann', 'ben'].map((personId) => ({
      type: 'socialSecurity',
      id: `${personId}-ss`,
      personId,
      piaMonthly: personId === 'ann' ? annsPia : 3_000,
      earnings: null,
      claimAge: { years: claimAge, months: 0 },
    })),
    assumptions: { ...plan.assumptions, ...assumptions },
  };
}

const ranked = (plan: Plan, discountRate = 0.02) =>
  weighBenefitsOnlyRanking(priceBenefitsOnlyRanking(plan, START), discountRate);

/** Adds up what the projection pays for each pair of deaths, weighted by the pair's chance. */
function worthByProjection(plan: Plan, discountRate: number): number {
  // The curves come in household order, the same order as the ages below, which is why both can be
  // unpacked as Ann and then Ben.
  const { weighted } = priceBenefitsOnlyRanking(plan, START);
  const [ofAnn, ofBen] = weighted.map(({ curve }) => curve);
  const [ann, ben] = plan.household.people.map(({ dob }) => START - dobYear(dob));
  if (!ofAnn || !ofBen || !ann || !ben) throw new Error('a couple has two people');
  let worth = 0;
  for (let annDies = 0; ann + annDies <= 119; annDies += 1) {
    for (let benDies = 0; ben + benDies <= 119; benDies += 1) {
      // The chances may be multiplied because the two lives are taken as independent.
      const chance = ofAnn.deathProbabilityInYear(annDies) * ofBen.deathProbabilityInYear(benDies);
      // Each pair costs a whole projection, so pairs that add next to nothing are skipped.
      if (chance < 1e-9) continue;
      // Nobody is left after the later death, so the projection can stop in that year. Someone
      // aged 70 at the start who dies at offset 3 gets a death age of 73.
      const { years } = simulatePlan(plan, {
        startYear: START,
        horizonEndYear: START + Math.max(annDies, benDies),
        taxCalculator: taxCalculatorFor(plan),
        deathAgeByPersonId: { ann: ann + annDies, ben: ben + benDies },
      });
      for (const { year, incomes, inflationScale } of years) {
        // Inflation is taken out first, because the discount rate applies to dollars of the first
        // year.
        const real = incomes.socialSecurity / inflationScale;
        worth += chance * real * (1 + discountRate) ** (START - year);
      }
    }
  }
  return worth;
}

test.each([
  { annsPia: 900 },
  // Ann has not worked, and draws on Ben's record.
  { annsPia: 0 },
])('is what the projection pays, weighted by the chance of each pair of deaths: %o', (benefits) => {
  // Ann is 95 in 2026, so her claim is long made, and Ben turns 70, his last open age. That leaves
  // a single combination, and high ages keep the number of death pairs small.
  const plan = couple({
    ...benefits,
    ann: '1931-05-10',
    ben: '1956-12-03',
    claimAge: 70,
    assumptions: {
      ssCola: { mode: 'fixed', annualPct: 1 },
      ssHaircut: { fromYear: 2034, cutPct: 20 },
    },
  });
  const [row, ...others] = ranked(plan, 0.03).ranked;
  expect(others).toEqual([]);
  expect(row?.claimByPersonId).toEqual({ ben: 70 });
  // Zero digits means agreement to within half a dollar over the whole of both lives.
  expect(row?.expectedPv).toBeCloseTo(worthByProjection(plan, 0.03), 0);
});

test('ranks every pair of ages that is still open', () => {
  const { ranked: rows, personIds } = ranked(couple({}), 0);
  expect(personIds).toEqual(['ann', 'ben']);
  // In 2026 Ann turns 62 and can choose from nine ages, 62 to 70. Ben turns 64 and has seven left.
  expect(rows).toHaveLength(9 * 7);
  // The larger benefit outlives whoever dies first, so it is the one to wait for.
  expect(rows[0]?.claimByPersonId).toMatchObject({ ben: 70 });
  // At 8 % the later checks lose so much worth that the earliest open ages win for both.
  expect(ranked(couple({}), 0.08).ranked[0]?.claimByPersonId).toEqual({ ann: 62, ben: 64 });
  // At -1 the discount factor would be a power of zero, so the rate is refused.
  expect(() => ranked(couple({}), -1)).toThrow('above -1; got -1');
});

test('a claim that is made stays as it is, and a disability leaves nothing to compare', () => {
  const older = couple({ ben: '1950-12-03' });
  expect(ranked(older)).toMatchObject({
    personIds: ['ann'],
    alreadyClaimed: [{ personId: 'ben', claimAge: { years: 68, months: 0 }, claimYear: 2018 }],
  });
  // Ben's claim is fixed, so only Ann's nine ages vary.
  expect(ranked(older).ranked).toHaveLength(9);

  const plan = couple({});
  const disabled = plan.incomes.map((income) =>
    income.id === 'ann-ss' ? { ...income, disability: { onsetAge: 58 } } : income,
  ) as Plan['incomes'];
  // Ann's disability empties the ranking for Ben too, though both still count as people with an
  // open claim age.
  expect(ranked({ ...plan, incomes: disabled })).toMatchObject({
    personIds: ['ann', 'ben'],
    disabilityPersonIds: ['ann'],
    ranked: [],
  });
});
