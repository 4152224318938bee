/*
 * Checks which upcoming claim the card picks, what it says and when it stays away. The plans start
 * in 2026: a claim in that year or the next is `attention`, one in 2028 is `info`, and one in 2029
 * gives no card. Several cases turn on whether a benefit was paid in 2025 already, because such a
 * benefit is no longer a milestone.
 */
import { expect, test } from 'vitest';
import { ANN } from '../../projection/simulate/testing/projected.ts';
import { screened } from '../testing/screened.ts';
import { ssClaimMilestone } from './ssClaimMilestone.ts';

const benefit = (personId: string, years: number, changes: object = {}) => ({
  type: 'socialSecurity',
  id: `${personId}-benefit`,
  personId,
  piaMonthly: 2_000,
  earnings: null,
  claimAge: { years, months: 0 },
  ...changes,
});
/**
 * `planningAge` sets the last year alive: born in 1950 with 75, that is 2025.
 */
const born = (id: string, dob: string, planningAge = 95) => ({
  ...ANN,
  id,
  name: id,
  dob,
  longevity: { planningAge, source: 'manual' },
});
const cardOf = (people: object[], incomes: object[]) =>
  ssClaimMilestone.screen(
    screened({
      household: { filingStatus: people.length > 1 ? 'marriedFilingJointly' : 'single', people },
      incomes,
    }),
  );

test('the next claim is told with what it pays', () => {
  const card = cardOf([ANN], [benefit('ann', 67)]);
  expect(card).toMatchObject({ title: "Ann's Social Security claim is imminent" });
  expect(card?.rationale).toContain("starts Ann's Social Security at age 67 in 2027.");
  // Eight months of 2027, from May on.
  expect(card?.evidence.map(({ value, year }) => [value, year])).toEqual([
    ['67', undefined],
    ['67', 2027],
    ['66', 2026],
    ['2027', 2027],
    ['$16,000', 2027],
  ]);
});

// At 62 the benefit is 1,400 a month, 70% of 2,000, and eight months of 2026 make 11,200. Wages of
// 200,000 withhold the whole of it, so the card has to show both figures.
test('a benefit that work withholds is told as such', () => {
  const wages = { type: 'wages', id: 'wages', personId: 'ann', endAge: null, realGrowthPct: 0 };
  const young = { ...born('ann', '1964-05-10'), retirementAge: null };
  const card = cardOf([young], [benefit('ann', 62), { ...wages, annualGross: 200_000 }]);
  expect(card?.evidence.slice(3)).toEqual([
    { label: expect.stringContaining('pre-withholding'), value: '$11,200', year: 2026 },
    { label: expect.stringContaining('withheld to $0; own'), value: '$0', year: 2026 },
  ]);
});

const ann = born('ann', '1960-05-10');
/**
 * Gives the widow a survivor benefit to live on until her own claim at 70. The change to her own
 * benefit is what the card announces.
 */
const lateSpouse = {
  id: 'late',
  relationship: 'deceased',
  dob: '1955-05-10',
  piaMonthly: 1_500,
  marriageYears: 30,
  remarriedAtAge: null,
};
const ben = born('ben', '1959-05-10');
/**
 * Far below half of the other's 2,000, so a spousal benefit comes on top of it.
 */
const small = { piaMonthly: 300 };

// The last column gives the person, the year and the severity. Ann's 65 years and 9 months end in
// February 2026. Social Security counts an age as reached on the day before the birthday, so
// someone born on January 1 has December 2025 as the first month at 66. Ben's claim falls in 2026
// at 67 and in 2025 at 66, which decides whether Ann's spousal benefit is new. His planning ages
// of 70 and 75 make her a widow from 2021 and from 2026.
test.each<[string, object[], object[], string | null]>([
  ['a claim of this year', [ann], [benefit('ann', 66)], 'ann 2026 attention'],
  ['a claim in two years', [ann], [benefit('ann', 68)], 'ann 2028 info'],
  ['a claim in three years', [ann], [benefit('ann', 69)], null],
  ['a claim made last year', [ann], [benefit('ann', 65)], null],
  [
    'a claim whose extra months end this year',
    [ann],
    [benefit('ann', 65, { claimAge: { years: 65, months: 9 } })],
    'ann 2026 attention',
  ],
  [
    'a claim at New Year, whose first month was December',
    [born('ann', '1960-01-01')],
    [benefit('ann', 66)],
    null,
  ],
  ['the nearer of two', [ann, ben], [benefit('ann', 68), benefit('ben', 68)], 'ben 2027 attention'],
  [
    'of one year the first listed',
    [ann, ben],
    [benefit('ann', 67), benefit('ben', 68)],
    'ann 2027 attention',
  ],
  ['a disability', [ann], [benefit('ann', 67, { disability: { onsetAge: 62 } })], null],
  [
    "a spouse's benefit that begins with the other's claim",
    [ann, ben],
    [benefit('ann', 62, small), benefit('ben', 67)],
    'ann 2026 attention',
  ],
  [
    "a spouse's benefit that was paid before",
    [ann, ben],
    [benefit('ann', 62, small), benefit('ben', 66)],
    null,
  ],
  [
    'a widow of long ago',
    [ann, born('ben', '1950-05-10', 70)],
    [benefit('ann', 62, small), benefit('ben', 66)],
    null,
  ],
  [
    'a widow who changes to a larger benefit of her own',
    [born('ann', '1958-05-10')],
    [benefit('ann', 70, { formerSpouses: [lateSpouse] })],
    'ann 2028 info',
  ],
  [
    'a widow since last year',
    [ann, born('ben', '1950-05-10', 75)],
    [benefit('ann', 62, small), benefit('ben', 66)],
    'ann 2026 attention',
  ],
])('%s', (_, people, incomes, expected) => {
  const card = cardOf(people, incomes);
  const year = card?.evidence[1]?.year;
  // The title begins with the name and an apostrophe, so the part before the apostrophe is the
  // name. Without a card the value stays null, which matches the null in the table.
  expect(card && `${card.title.split("'")[0]} ${year} ${card.severity}`).toBe(expected);
});
