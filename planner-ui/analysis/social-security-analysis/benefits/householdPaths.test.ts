/*
 * Holds the priced benefit paths against the full projection, year by year, for one couple built
 * here and for the example plans that include Social Security. Each plan is priced once, and its
 * paths are then compared with a projection in which nobody dies early and with others in which
 * one spouse dies after a given number of years. Path amounts are in dollars of the first year, so
 * they are inflated before the comparison.
 */
import { expect, test } from 'vitest';
import { dobYear } from '#engine/model/household.ts';
import type { Plan } from '#engine/model/planSchema.ts';
import { samplePlan } from '#engine/model/testing/samplePlan.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { resolvedPias } from '#engine/projection/simulate/runFacts.ts';
import { simulatePlan } from '#engine/projection/simulate/simulatePlan.ts';
import { socialSecurityStreamFor } from '#engine/socialSecurity/openClaims.ts';
import { taxCalculatorFor } from '#engine/tax/taxCalculator.ts';
import { EXAMPLE_PLANS } from '../../../examples/examplePlans.ts';
import type { BenefitPath } from './benefitPath.ts';
import type { PathHousehold } from './benefitPathYear.ts';
import { type HouseholdPaths, priceHouseholdPaths } from './householdPaths.ts';
import { planWages } from './planWages.ts';

const START = EXAMPLE_FIXED_YEAR;
const LAST = START + 45;

function householdOf(plan: Plan): PathHousehold {
  const pias = resolvedPias(plan, START);
  return {
    people: plan.household.people.map((person) => {
      // A person without a stream stays in the household with a PIA of 0, since a benefit on the
      // spouse's record may still be due.
      const stream = socialSecurityStreamFor(plan, person.id) ?? null;
      return { person, stream, piaMonthly: pias.get(stream?.id ?? '') ?? 0 };
    }),
    startYear: START,
    assumptions: plan.assumptions,
    wages: planWages(plan, START),
  };
}

/** The household's benefits of a year, in that year's dollars. */
function benefitsIn(path: BenefitPath, { factors }: HouseholdPaths, year: number): number {
  // The explicit years are indexed from the start of the path. With a start in 2030 and three
  // explicit years, 2033 finds nothing and falls back to the steady amounts, which need the real
  // scale of their year.
  const known = path.explicit[year - path.fromYear];
  const scale = known ? 1 : factors.realScale(year);
  // Years before the path would also miss the explicit list and wrongly get the steady amounts, so
  // they are cut off here.
  const amounts = year < path.fromYear ? [] : (known ?? path.steady).values();
  return [...amounts].reduce((sum, amount) => sum + amount, 0) * scale * factors.inflation(year);
}

function projectedBenefits(plan: Plan, deathAges: Readonly<Record<string, number>>) {
  const { years } = simulatePlan(plan, {
    startYear: START,
    horizonEndYear: LAST,
    taxCalculator: taxCalculatorFor(plan),
    deathAgeByPersonId: deathAges,
  });
  return new Map(years.map(({ year, incomes }) => [year, incomes.socialSecurity]));
}

/**
 * Ann claims at 62 but earns wages until 67, which brings the earnings test into play. A fixed
 * COLA and a cut from 2034 make the real value of the benefits change over time.
 */
const workingCouple: Plan = {
  ...samplePlan(),
  incomes: [
    { type: 'wages', id: 'w', personId: 'ann', annualGross: 70_000, endAge: 67, realGrowthPct: 1 },
    ...(['ann', 'ben'] as const).map((personId) => ({
      type: 'socialSecurity' as const,
      id: `${personId}-ss`,
      personId,
      piaMonthly: personId === 'ann' ? 1_100 : 3_000,
      earnings: null,
      claimAge: { years: personId === 'ann' ? 62 : 70, months: 0 },
    })),
  ],
  assumptions: {
    ...samplePlan().assumptions,
    ssCola: { mode: 'fixed', annualPct: 1.8 },
    ssHaircut: { fromYear: 2034, cutPct: 20 },
  },
};

const plans: readonly { readonly id: string; readonly build: () => Plan }[] = [
  { id: 'a couple of whom one works on after claiming', build: () => workingCouple },
  ...EXAMPLE_PLANS.filter(({ build }) =>
    build().incomes.some(({ type }) => type === 'socialSecurity'),
  ),
];

test.each(plans)(
  'the benefits of $id are those that the projection pays, whoever dies when',
  ({ build }) => {
    const plan = build();
    const { people } = plan.household;
    const paths = priceHouseholdPaths(householdOf(plan), LAST);
    // Death at 119 stands for living on. A survivor's run below overrides it for the deceased
    // alone.
    const forever = Object.fromEntries(people.map(({ id }) => [id, 119]));
    const expectSame = (path: BenefitPath, benefits: ReadonlyMap<number, number>) => {
      for (const [year, amount] of benefits) {
        // A survivor's path may begin later than the projection. In the years before it the
        // projection still pays both people, which the path doesn't cover.
        if (year < path.fromYear) continue;
        expect(benefitsIn(path, paths, year), `${year}`).toBeCloseTo(amount, 4);
      }
    };
    expectSame(paths.alive, projectedBenefits(plan, forever));
    people.forEach((survivor, place) => {
      const deceased = people.find((person) => person !== survivor);
      // A sample of death years, counted from the first year, keeps the number of projections low.
      // Zero covers a death in the first year itself.
      for (const after of [0, 1, 4, 9, 20]) {
        const path = paths.survivors?.[place]?.[after];
        // A single person has no spouse to lose, and a path need not exist for each offset.
        if (path === undefined || deceased === undefined) continue;
        // The projection takes an age at death, not a year. A spouse who turns 66 in the first
        // year and dies four years on gets 70.
        const deathAge = START + after - dobYear(deceased.dob);
        expectSame(path, projectedBenefits(plan, { ...forever, [deceased.id]: deathAge }));
      }
    });
  },
);
