import { expect, test } from 'vitest';
import { createEmptyPlan } from '../model/emptyPlan.ts';
import type { Person } from '../model/household.ts';
import { householdRetirement } from './householdRetirement.ts';
import { householdRetirementClause, notRetiringClause } from './householdRetirementClause.ts';

interface Life {
  readonly born: number;
  readonly retirementAge?: number;
  readonly planningAge?: number;
  /**
   * The age at which each of the person's wages stops. Null: at `retirementAge`, if there is one.
   */
  readonly wagesUntil?: readonly (number | null)[];
  readonly annualGross?: number;
}

function householdOf(lives: Readonly<Record<string, Life>>) {
  const plan = createEmptyPlan({ name: 'Retiring' });
  const [first] = plan.household.people as [Person];
  const entries = Object.entries(lives);
  const people = entries.map(([id, { born, retirementAge = null, planningAge = 90 }]) => ({
    ...first,
    id,
    dob: `${born}-06-15`,
    retirementAge,
    longevity: { ...first.longevity, planningAge },
  }));
  const incomes = entries.flatMap(([personId, { wagesUntil = [], annualGross = 50_000 }]) =>
    wagesUntil.map((endAge, index) => ({
      type: 'wages' as const,
      id: `${personId}-${index}`,
      personId,
      annualGross,
      endAge,
      realGrowthPct: 0,
    })),
  );
  return householdRetirement({ household: { ...plan.household, people }, incomes }, 2026);
}

test.each<[string, Life, number, string]>([
  [
    'at the retirement age',
    { born: 1970, retirementAge: 65, wagesUntil: [null] },
    2035,
    'retirementAge',
  ],
  ['half a year later', { born: 1970, retirementAge: 65.5 }, 2036, 'retirementAge'],
  [
    'after wages that go on',
    { born: 1970, retirementAge: 65, wagesUntil: [60, 67] },
    2037,
    'wagesPastRetirementAge',
  ],
  ['after the last wages', { born: 1970, wagesUntil: [60] }, 2030, 'wagesEnd'],
  ['before the plan', { born: 1950, wagesUntil: [60] }, 2026, 'startYear'],
  ['and never earned', { born: 1970, wagesUntil: [60], annualGross: 0 }, 2026, 'startYear'],
])('somebody retires %s', (_, life, year, rule) => {
  expect(householdOf({ ann: life }).retirement).toMatchObject({ year, rule });
});

test('the last to retire counts, and of two the elder', () => {
  const ann = { born: 1970, retirementAge: 65 };
  const last = (ben: Life) => householdOf({ ann, ben }).retirement?.personId;
  expect(last({ born: 1965, retirementAge: 71 })).toBe('ben');
  expect(last({ born: 1965, retirementAge: 70 })).toBe('ben');
  expect(last({ born: 1972, retirementAge: 63 })).toBe('ann');
  expect(last({ born: 1975, retirementAge: 80, planningAge: 75 })).toBe('ann');
});

test.each<[Life, string]>([
  [{ born: 1970, wagesUntil: [null] }, 'Ann works through the plan'],
  [
    { born: 1970, retirementAge: 75, planningAge: 70 },
    "Ann's retirement age comes after Ann's planning age",
  ],
  [{ born: 1930, retirementAge: 65 }, "Ann's planning age ends before the plan starts"],
  [{ born: 1930 }, "Ann's planning age ends before the plan starts"],
])('%j does not retire', (life, clause) => {
  const { retirement, notRetiring } = householdOf({ ann: life });
  expect(retirement).toBeNull();
  expect(notRetiring.map((person) => notRetiringClause(person, 'Ann'))).toEqual([clause]);
});

const first = "the plan's first year: ";
test.each([
  [
    'startYear',
    2026,
    2026,
    'Ann',
    `${first}Ann has no retirement age and no wages in the plan, and neither of you retires later`,
  ],
  ['retirementAge', 2040, 2026, null, `${first}the plan ends before you retire in 2040`],
  ['wagesEnd', 2040, 2026, 'Ann', `${first}the plan ends before Ann's wages do, in 2039`],
  [
    'retirementAge',
    2020,
    2026,
    'Ann',
    `${first}Ann, the later of you to retire, reaches retirement age in 2020`,
  ],
  ['retirementAge', 2020, 2026, null, `${first}you reach retirement age in 2020`],
  [
    'wagesPastRetirementAge',
    2025,
    2026,
    'Ann',
    `${first}Ann's wages end in 2024, the later of your two retirements`,
  ],
  [
    'wagesEnd',
    2030,
    2030,
    null,
    'the first year without your wages, since you have no retirement age',
  ],
  [
    'wagesPastRetirementAge',
    2030,
    2030,
    null,
    'the first year without your wages, which continue past your retirement age',
  ],
  ['retirementAge', 2030, 2030, 'Ann', 'the year Ann retires, the later of your two retirements'],
] as const)('%s in %d explains %d', (rule, retirementYear, year, name, clause) => {
  expect(householdRetirementClause({ rule, year: retirementYear }, name, year)).toBe(clause);
});
