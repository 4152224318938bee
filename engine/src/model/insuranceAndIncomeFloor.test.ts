/*
 * Holds the insurance, care and income-floor schemas to their limits with four full records. Each
 * record is first parsed with its content intact, then with one field changed so that it must
 * fail. The records fill the optional fields too, because a field left out of them would go
 * unnoticed if its schema lost it.
 */
import { expect, test } from 'vitest';
import {
  careEventSchema,
  incomeFloorSchema,
  insurancePolicySchema,
} from './insuranceAndIncomeFloor.ts';

const ltcPolicy = {
  kind: 'ltc',
  id: 'care',
  name: 'Care policy',
  owner: 'alex',
  annualPremium: 2400,
  premiumMode: 'untilAge',
  premiumEndAge: 70,
  benefitMonthly: 6000,
  benefitPeriodYears: 0.5,
  eliminationPeriodDays: 90,
  inflationRiderPct: 3,
};
/**
 * The schema does not tie the modes to their companion fields, so `premiumEndAge` can stand beside
 * `paidUp`, and a growth rate beside a schedule.
 */
const lifePolicy = {
  kind: 'permanentLife',
  id: 'life',
  name: 'Whole life',
  insured: 'alex',
  beneficiary: 'estate',
  annualPremium: 3000,
  premiumMode: 'paidUp',
  premiumEndAge: 65,
  deathBenefit: 250_000,
  cashValue: 40_000,
  cashValueMode: 'schedule',
  cashValueGrowthPct: 2,
  cashValueSchedule: [{ age: 120, value: 250_000 }],
  dividendOption: 'paidUpAdditions',
};
const careEvent = {
  id: 'episode',
  personId: 'alex',
  startAge: 85,
  durationYears: 3,
  annualCost: 90_000,
};
const incomeFloor = {
  ladders: [
    {
      id: 'ladder',
      name: 'Bridge to 70',
      purpose: 'bridge',
      startYear: 2030,
      endYear: 2034,
      annualRealAmount: 30_000,
      purchase: { year: 2029, fundingAccountId: 'savings' },
    },
  ],
};

test.each([
  [insurancePolicySchema, ltcPolicy],
  [insurancePolicySchema, lifePolicy],
  [careEventSchema, careEvent],
  [incomeFloorSchema, incomeFloor],
])('all that a record can hold is kept, in its order (%#)', (schema, record) => {
  // Only the top-level keys are reversed; nested objects keep their order. Parsing rebuilds the
  // record in the order of the schema, and JSON text, unlike `toEqual`, is sensitive to that
  // order.
  const shuffled = Object.fromEntries(Object.entries(record).reverse());
  expect(JSON.stringify(schema.parse(shuffled))).toBe(JSON.stringify(record));
});

test('a policy can pay for life', () => {
  const forLife = { ...ltcPolicy, benefitPeriodYears: 'lifetime' };
  expect(insurancePolicySchema.parse(forLife)).toEqual(forLife);
});

// Ages 39 and 111 fall just outside 40 to 110, 366 days just above 365, age 121 just above 120,
// and 26 years just above 25.
test.each([
  [insurancePolicySchema, ltcPolicy, { premiumEndAge: 39 }],
  [insurancePolicySchema, lifePolicy, { premiumEndAge: 111 }],
  [insurancePolicySchema, ltcPolicy, { eliminationPeriodDays: 366 }],
  [insurancePolicySchema, ltcPolicy, { benefitPeriodYears: 0 }],
  [insurancePolicySchema, ltcPolicy, { benefitPeriodYears: 'always' }],
  [insurancePolicySchema, lifePolicy, { cashValueSchedule: [{ age: 121, value: 0 }] }],
  [careEventSchema, careEvent, { startAge: 39 }],
  [careEventSchema, careEvent, { durationYears: 0 }],
  [careEventSchema, careEvent, { durationYears: 26 }],
  [incomeFloorSchema, incomeFloor, { ladders: undefined }],
])('what no record can hold is refused (%#)', (schema, record, change) => {
  const { error } = schema.safeParse({ ...record, ...change });
  // Only the first step of each path is compared, so an issue at `cashValueSchedule.0.age` counts
  // for its top-level field.
  expect(error?.issues.map(({ path }) => path[0])).toEqual(Object.keys(change));
});
