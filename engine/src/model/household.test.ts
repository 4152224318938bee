/*
 * Checks what a household keeps, fills in and refuses when parsed, and then how its moves divide a
 * year between states. The residence cases pass through the schema first, so the functions see
 * moves as a parsed household holds them. The last test fixes an order of people that does not
 * depend on how they are listed.
 */
import { describe, expect, it, test } from 'vitest';
import {
  canonicalPeopleOrder,
  householdSchema,
  stateForYear,
  stateResidencySegmentsForYear,
} from './household.ts';

const alex = {
  id: 'alex',
  name: 'Alex',
  dob: '1962-03-04',
  sex: 'average',
  retirementAge: 64.5,
  longevity: { planningAge: 92, source: 'manual' },
} as const;

const household = (stateMoves: unknown[]) =>
  householdSchema.parse({ filingStatus: 'single', state: 'KY', stateMoves, people: [alex] });

const percentile = {
  pct: 50,
  joint: true,
  healthMultiplier: 0.9,
  partnerHealthMultiplier: 1.2,
  tableEdition: { periodYear: 2022, trusteesReportYear: 2025 },
};
/**
 * Holds the optional parts too. `retirementAge` may be null, as here for the second person, but it
 * may not be missing.
 */
const couple = {
  filingStatus: 'marriedFilingJointly',
  hasQualifyingDependent: true,
  state: 'KY',
  stateMoves: [{ fromYear: 2030, fromMonth: 12, state: 'FL' }],
  capitalLossCarryforward: 3000,
  people: [
    { ...alex, longevity: { planningAge: 120, source: 'percentile', percentile } },
    { ...alex, id: 'sam', retirementAge: null },
  ],
};

test('all that a household can hold is kept, in its order', () => {
  const shuffled = Object.fromEntries(Object.entries(couple).reverse());
  expect(JSON.stringify(householdSchema.parse(shuffled))).toBe(JSON.stringify(couple));
});

test('a household that says no more stays where it lives, without dependents or losses', () => {
  const least = { filingStatus: 'single', state: 'KY', people: [alex] };
  // `toStrictEqual` also counts keys that hold undefined, so optional fields that were not given
  // must be absent from the result.
  expect(householdSchema.parse(least)).toStrictEqual({
    ...least,
    hasQualifyingDependent: false,
    stateMoves: [],
    capitalLossCarryforward: 0,
  });
});

test.each<[change: object, path: string]>([
  [{ people: [] }, 'people'],
  [{ people: [alex, alex, alex] }, 'people'],
  [{ people: [{ ...alex, retirementAge: undefined }] }, 'people.0.retirementAge'],
  [{ people: [{ ...alex, retirementAge: 29 }] }, 'people.0.retirementAge'],
  [{ people: [{ ...alex, retirementAge: 81 }] }, 'people.0.retirementAge'],
  [
    { people: [{ ...alex, longevity: { planningAge: 95.5, source: 'manual' } }] },
    'people.0.longevity.planningAge',
  ],
  [{ stateMoves: [{ fromYear: 2030, fromMonth: 13, state: 'FL' }] }, 'stateMoves.0.fromMonth'],
])('a household cannot hold %j', (change, path) => {
  const { error } = householdSchema.safeParse({ ...couple, ...change });
  // Each change breaks one rule, and the list of paths must hold that one alone.
  expect(error?.issues.map((issue) => issue.path.join('.'))).toEqual([path]);
});

describe('the state of residence', () => {
  // `fromMonth` is the first month in the new state: a move in March leaves 2 months for the old
  // state and 10 for the new one. A move in January leaves none, and the old state then has no
  // segment.
  it.each([
    { what: 'no move', moves: [], year: 2030, segments: [['KY', 12]] },
    {
      what: 'a move without a month: July',
      moves: [{ fromYear: 2030, state: 'FL' }],
      year: 2030,
      segments: [
        ['KY', 6],
        ['FL', 6],
      ],
    },
    {
      what: 'the year before a move',
      moves: [{ fromYear: 2030, state: 'FL' }],
      year: 2029,
      segments: [['KY', 12]],
    },
    {
      what: 'a move in January',
      moves: [{ fromYear: 2030, fromMonth: 1, state: 'FL' }],
      year: 2030,
      segments: [['FL', 12]],
    },
    {
      what: 'two moves in one year: the first listed wins',
      moves: [
        { fromYear: 2030, fromMonth: 3, state: 'FL' },
        { fromYear: 2030, fromMonth: 9, state: 'TX' },
      ],
      year: 2030,
      segments: [
        ['KY', 2],
        ['FL', 10],
      ],
    },
    {
      what: 'moves listed out of order',
      moves: [
        { fromYear: 2035, fromMonth: 12, state: 'TX' },
        { fromYear: 2030, state: 'FL' },
      ],
      year: 2035,
      segments: [
        ['FL', 11],
        ['TX', 1],
      ],
    },
    {
      what: 'a move to where one lives',
      moves: [{ fromYear: 2030, state: 'KY' }],
      year: 2030,
      segments: [['KY', 12]],
    },
  ])('$what', ({ moves, year, segments }) => {
    const there = household(moves);
    const found = stateResidencySegmentsForYear(there, year);
    expect(found.map(({ state, months }) => [state, months])).toEqual(segments);
    // The state for a whole year is that of its last segment, however short. In 2035 that is TX,
    // with one month against eleven in FL.
    expect(stateForYear(there, year)).toBe(segments.at(-1)?.[0]);
  });
});

it('walks people by birth date, then sex, then id, however they are listed', () => {
  const people = [
    { id: 'b', dob: '1960-01-01', sex: 'male' },
    { id: 'a', dob: '1960-01-01', sex: 'average' },
    { id: 'd', dob: '1960-01-01', sex: 'female' },
    { id: 'B', dob: '1960-01-01', sex: 'male' },
    { id: 'c', dob: '1959-12-31', sex: 'average' },
  ] as const;
  // The earliest birth date puts 'c' first whatever its sex. Among the others, female comes before
  // male and male before average. 'B' precedes 'b' because capitals sort first by character code,
  // where the order of a language could differ.
  expect(canonicalPeopleOrder(people).map(({ id }) => id)).toEqual(['c', 'd', 'B', 'b', 'a']);
});
