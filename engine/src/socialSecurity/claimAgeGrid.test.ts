/*
 * Checks which Social Security claims can still be varied and which plan variants the grid makes
 * of them. Small plans are built from people and benefit streams, then run through the generator
 * and through the helpers that it rests on. Every case is judged from the same start year, and the
 * dates of birth are chosen around it, so changing that year changes the expected ages.
 */
import { expect, test } from 'vitest';
import { createEmptyPlan } from '../model/emptyPlan.ts';
import type { Person } from '../model/household.ts';
import type { SocialSecurityIncome } from '../model/incomes.ts';
import type { Plan } from '../model/planSchema.ts';
import { claimAgeGridClaims, socialSecurityClaimGridGenerator } from './claimAgeGrid.ts';
import {
  benefitsOnlyClaimAges,
  claimYearOf,
  earliestOpenClaimAge,
  fmtClaimAge,
  gridClaimAges,
} from './openClaimAges.ts';
import { openClaims, socialSecurityClaimants } from './openClaims.ts';

const startYear = 2026;

function person(id: string, dob: string): Person {
  return {
    id,
    name: id.toUpperCase(),
    dob,
    sex: 'average',
    retirementAge: 65,
    longevity: { planningAge: 95, source: 'manual' },
  };
}

/**
 * `changes` is spread last and so overrides any default. A second stream for the same person needs
 * an id of its own, because the grid tells streams apart by id.
 */
function stream(personId: string, changes: Partial<SocialSecurityIncome> = {}) {
  return {
    type: 'socialSecurity',
    id: `${personId}-ss`,
    personId,
    piaMonthly: 2_000,
    earnings: null,
    claimAge: { years: 67, months: 0 },
    ...changes,
  } as const;
}

function planOf(people: Person[], incomes: Plan['incomes']): Plan {
  const plan = createEmptyPlan();
  return { ...plan, household: { ...plan.household, people }, incomes };
}

/**
 * Only the start year is passed along with the plan, since the generator reads nothing else of the
 * context.
 */
const candidatesOf = (plan: Plan) =>
  socialSecurityClaimGridGenerator.generate({ plan, simulateOptions: { startYear } });

test('every combination of open ages becomes a candidate, in household order', () => {
  const wages = {
    type: 'wages',
    id: 'pay',
    personId: 'a',
    annualGross: 90_000,
    endAge: null,
    realGrowthPct: 0,
  } as const;
  // The household lists b before a, the incomes a before b, so the expected ids show which order
  // counts. In 2026 b turns 69 and can still choose 69 or 70, while a turns 70 and has one age
  // left: 2 × 1 candidates.
  const plan = planOf(
    [person('b', '1957-03-10'), person('a', '1956-08-10')],
    [
      wages,
      stream('a', { claimAge: { years: 70, months: 0 } }),
      stream('b', { claimAge: { years: 69, months: 6 } }),
    ],
  );
  const candidates = candidatesOf(plan);
  expect(candidates.map(({ id }) => id)).toEqual([
    'ss-claim-grid-b-69-a-70',
    'ss-claim-grid-b-70-a-70',
  ]);
  // The patch holds the full list of incomes in its old order, with the wages untouched. The 69
  // years and 6 months of b become 69 years and 0 months, because the grid knows whole years only.
  expect(candidates[0]).toEqual({
    id: 'ss-claim-grid-b-69-a-70',
    source: 'scenario-sweep',
    category: 'social-security',
    label: 'Social Security claim ages: B 69 / A 70',
    explanation:
      'Runs this whole-year Social Security claim-age combination through the shared exact-ledger decision engine.',
    planPatch: {
      incomes: [
        wages,
        stream('a', { claimAge: { years: 70, months: 0 } }),
        stream('b', { claimAge: { years: 69, months: 0 } }),
      ],
    },
    metadata: { decisionRule: 'socialSecurityClaimGrid', claimByPersonId: { b: 69, a: 70 } },
  });
});

test('claims that are made or replaced by a disability benefit are not varied', () => {
  // Born in May 1958, this person reaches 66 years and 8 months in January 2025, the year before
  // the start year.
  const made = stream('made', { claimAge: { years: 66, months: 8 } });
  const plan = planOf(
    [person('made', '1958-05-05'), person('open', '1965-05-05')],
    [made, stream('open')],
  );
  expect(openClaims(plan, startYear)).toMatchObject({
    open: [{ personId: 'open', claimYear: 2032 }],
    alreadyClaimed: [{ personId: 'made', claimYear: 2025 }],
  });
  // The made claim stays in the patch with its months. Only the open stream gets the new age.
  expect(candidatesOf(plan)[0]?.planPatch.incomes).toEqual([
    made,
    stream('open', { claimAge: { years: 62, months: 0 } }),
  ]);
  expect(candidatesOf(plan).map(({ id }) => id)).toEqual(
    [62, 63, 64, 65, 66, 67, 68, 69, 70].map((age) => `ss-claim-grid-open-${age}`),
  );

  // The same claim at 67 is left out of the grid with an onset at 58, but kept with an onset at
  // 67.
  const disabled = (onsetAge: number) =>
    planOf([person('open', '1965-05-05')], [stream('open', { disability: { onsetAge } })]);
  expect(claimAgeGridClaims(disabled(58), startYear)).toEqual([]);
  expect(candidatesOf(disabled(58))).toEqual([]);
  expect(claimAgeGridClaims(disabled(67), startYear)).toHaveLength(1);
});

test('two streams of one person are moved together', () => {
  const plan = planOf(
    [person('a', '1956-08-10')],
    [
      stream('a', { claimAge: { years: 70, months: 0 } }),
      stream('a', { id: 'second', claimAge: { years: 70, months: 0 } }),
      stream('a', { id: 'third' }),
    ],
  );
  // The grid varies people, not streams: two open streams of one person give one age to choose.
  // The third stream, claimed at 67 in 2023, is no longer open.
  expect(candidatesOf(plan).map(({ id }) => id)).toEqual(['ss-claim-grid-a-70']);
  expect(openClaims(plan, startYear).open.map(({ streamId }) => streamId)).toEqual([
    'a-ss',
    'second',
  ]);
});

test('a record without a benefit can be claimed, but makes no claimant', () => {
  const refused = { piaMonthly: null, earnings: [{ year: 1950, amount: 3_000 }] };
  const nothing = { piaMonthly: 0, earnings: [] };
  // The record with a zero amount and no earnings appears in neither list. The one whose amount is
  // null does, as a claim of 1977. Open claims are joined first, so `later` precedes `old-ss`
  // although the plan has them the other way round.
  const plan = planOf(
    [person('old', '1910-05-05'), person('a', '1965-05-05')],
    [stream('a', nothing), stream('old', refused), stream('a', { id: 'later' })],
  );
  const { open, alreadyClaimed } = openClaims(plan, startYear);
  expect([...open, ...alreadyClaimed].map(({ streamId }) => streamId)).toEqual(['later', 'old-ss']);
  // No claimant results here, even though the stream `later` has an amount. The same person with
  // that amount in a single stream is one.
  expect(socialSecurityClaimants(plan, startYear)).toEqual([]);
  const entered = planOf([person('a', '1965-05-05')], [stream('a')]);
  expect(socialSecurityClaimants(entered, startYear)).toMatchObject([{ piaMonthly: 2_000 }]);
});

// A claim counts as made if its first payment is before the start year, whatever age the person
// reaches in that year.
test.each([
  ['1970-05-05', [62, 63, 64, 65, 66, 67, 68, 69, 70]],
  ['1958-05-05', [68, 69, 70]],
  ['1958-01-01', [69, 70]],
  ['1956-05-05', [70]],
  ['1955-05-05', []],
])('born on %s, the ages still open are %o', (dob, ages) => {
  // Born on May 5, 1958, a person reaches 68 in May 2026, so 68 is open. Born on January 1, 1958,
  // the person attains 68 in December 2025 already, which leaves 69 as the first open age.
  expect(gridClaimAges({ dob }, startYear)).toEqual(ages);
  expect(benefitsOnlyClaimAges({ dob }, startYear)).toEqual(ages);
  // With no age left, the earliest one is null, not undefined.
  expect(earliestOpenClaimAge({ dob }, startYear)).toBe(ages[0] ?? null);
});

test('a claim age is written with its months, if it has any', () => {
  expect(fmtClaimAge({ years: 67, months: 0 })).toBe('67');
  expect(fmtClaimAge({ years: 66, months: 6 })).toBe('66y 6m');
});

test('a claim past 70 is paid from 70', () => {
  // Uncapped, 70 years and 11 months would lead to April 2027. Capped at 70, the claim starts in
  // May 2026.
  expect(claimYearOf({ dob: '1956-05-05' }, { years: 70, months: 11 })).toBe(2026);
});
