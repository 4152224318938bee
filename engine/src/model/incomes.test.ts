/*
 * Checks the schema of income streams with one full sample for each of its four types. The samples
 * must survive parsing whole and in order; copies of them with a single fault must be refused at
 * the exact member that is wrong.
 */
import { expect, test } from 'vitest';
import { incomeStreamSchema } from './incomes.ts';

/**
 * Members follow the order of the schema, here and in the samples below, because the first test
 * compares JSON text.
 */
const wages = {
  type: 'wages',
  id: 'salary',
  personId: 'alex',
  annualGross: 90_000,
  endAge: 59.5,
  realGrowthPct: 1,
};
/**
 * Fills in the optional `deceasedClaimAge`, too, so that its loss would be noticed.
 */
const formerSpouse = {
  id: 'sam',
  relationship: 'surviving-divorced',
  dob: '1958-02-03',
  piaMonthly: 1800,
  marriageYears: 10.5,
  remarriedAtAge: 61,
  deceasedClaimAge: { years: 62, months: 0 },
};
/**
 * `coveredQuarters` and `claimAge` sit at the top of their ranges: 40 quarters, 70 years and 11
 * months. This shows that the limits themselves are accepted.
 */
const socialSecurity = {
  type: 'socialSecurity',
  id: 'benefit',
  personId: 'alex',
  piaMonthly: null,
  earnings: [{ year: 2024, amount: 80_000 }],
  earningsProjection: { assumedAnnualEarnings: null, throughAge: 67 },
  coveredQuarters: 40,
  formerSpouses: [formerSpouse],
  disability: { onsetAge: 60, onsetMonth: 3 },
  claimAge: { years: 70, months: 11 },
};
const recurring = {
  type: 'recurring',
  id: 'rent',
  label: 'Rent',
  annualAmount: 12_000,
  startYear: 2030,
  endYear: null,
  inflationAdjusted: true,
  taxTreatment: 'ordinary',
};
const oneTime = {
  type: 'oneTime',
  id: 'inheritance',
  label: 'Inheritance',
  year: 2035,
  inflationAdjusted: false,
  amount: 50_000,
  taxTreatment: 'capitalGain',
};

test.each([wages, socialSecurity, recurring, oneTime])(
  'all that a stream can hold is kept, in its order: $type',
  (stream) => {
    // Reversing the input proves that the order of the output comes from the schema.
    const shuffled = Object.fromEntries(Object.entries(stream).reverse());
    expect(JSON.stringify(incomeStreamSchema.parse(shuffled))).toBe(JSON.stringify(stream));
  },
);

test('a wage grows with inflation alone unless a raise is given', () => {
  // Takes the raise out of the sample, so that `given` lacks the member altogether and the default
  // of 0 must fill it.
  const { realGrowthPct, ...given } = wages;
  expect(incomeStreamSchema.parse(given)).toEqual({ ...given, realGrowthPct: 0 });
});

// Each row breaks one thing in a valid sample. Several lie just past a limit: an `endAge` of 81
// where 80 is the highest, a month of 12 where 11 is, an onset age of 39 where 40 is the lowest.
test.each<[stream: object, path: string]>([
  [{ ...wages, type: 'salary' }, 'type'],
  [{ ...wages, endAge: undefined }, 'endAge'],
  [{ ...wages, endAge: 81 }, 'endAge'],
  [{ ...socialSecurity, earnings: undefined }, 'earnings'],
  [{ ...socialSecurity, claimAge: { years: 61, months: 0 } }, 'claimAge.years'],
  [{ ...socialSecurity, claimAge: { years: 71, months: 0 } }, 'claimAge.years'],
  [{ ...socialSecurity, claimAge: { years: 66, months: 12 } }, 'claimAge.months'],
  [{ ...socialSecurity, coveredQuarters: 41 }, 'coveredQuarters'],
  [{ ...socialSecurity, disability: { onsetAge: 39 } }, 'disability.onsetAge'],
  [{ ...socialSecurity, formerSpouses: [{ ...formerSpouse, dob: '1958' }] }, 'formerSpouses.0.dob'],
  [{ ...oneTime, inflationAdjusted: undefined }, 'inflationAdjusted'],
])('a stream is refused where it is wrong (%#)', (stream, path) => {
  // The parse must not throw, as the issues are what is compared.
  const { error } = incomeStreamSchema.safeParse(stream);
  // The whole list is compared, so a second issue for the same fault fails the test as well. Array
  // positions become part of the path, as in `formerSpouses.0.dob`.
  expect(error?.issues.map((issue) => issue.path.join('.'))).toEqual([path]);
});
