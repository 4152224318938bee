/*
 * Checks how amounts by account id become facts for state taxes. `plan` extends the sample with
 * Ben's two accounts, and the tests then vary one input each: the paid amounts, the evidence
 * stated in the plan, and the part converted to Roth. The expected facts show which value wins
 * where two sources could supply it.
 */
import { expect, test } from 'vitest';
import { samplePlan } from '../model/testing/samplePlan.ts';
import { stateRetirementEventsFromAccountAmounts } from './stateDistributionFacts.ts';

/** Ann, born in May 1964, owns `ira` and `roth`; Ben inherited one IRA and has a 403(b). */
function plan() {
  const sample = samplePlan();
  const ofBen = {
    name: 'Ben',
    ownerPersonId: 'ben',
    annualReturnPct: null,
    type: 'traditional',
    balance: 0,
    annualContribution: 0,
  } as const;
  sample.accounts.push(
    { ...ofBen, id: '403b', kind: 'employer', employerPlanType: '403b' },
    {
      ...ofBen,
      id: 'inherited',
      kind: 'ira',
      inherited: { decedentId: 'dad', ownerDeathYear: 2024, decedentHadStartedRmds: true },
    },
  );
  return sample;
}

test('each retirement account that paid has a fact, in the order of the amounts', () => {
  // Only three of the seven ids yield a fact. `roth` includes nothing but has a gross payment of
  // 300, which is enough, while `ira` has neither. The last three ids do not belong to a
  // traditional or Roth account of the plan.
  const amounts = new Map([
    ['inherited', 900],
    ['403b', 5_000],
    ['roth', 0],
    ['ira', 0],
    ['hsa', 700],
    ['brokerage', 700],
    ['gone', 700],
  ]);
  // `inherited` has no entry, so its gross distribution falls back to the included 900.
  const gross = new Map([
    ['403b', 6_000],
    ['roth', 300],
  ]);
  const facts = stateRetirementEventsFromAccountAmounts(plan(), 2031, amounts, 'forced', gross);
  expect(facts).toHaveLength(3);
  expect(facts).toMatchObject([
    {
      eventId: 'forced:2031:inherited',
      ownerPersonId: 'ben',
      sourceOwnerPersonId: 'dad',
      sourceKind: 'ira',
      cause: 'death',
      federallyIncludedAmount: 900,
      grossDistribution: 900,
      accountTaxTreatment: 'traditional',
    },
    {
      ownerPersonId: 'ben',
      sourceOwnerPersonId: 'ben',
      sourceKind: 'employerPlan',
      qualifiedPlanType: '403b',
      federallyIncludedAmount: 5_000,
      grossDistribution: 6_000,
    },
    {
      ownerPersonId: 'ann',
      federallyIncludedAmount: 0,
      grossDistribution: 300,
      accountTaxTreatment: 'roth',
    },
  ]);
  // Without conversions the key must be absent altogether, which `toMatchObject` would not notice.
  expect(facts.filter((fact) => 'rothConversionAmount' in fact)).toEqual([]);
});

test('a plan type that the plan states as evidence goes before that of the account', () => {
  const stated = plan();
  // The event id is spelled as the function builds it, from prefix, year and account id. The
  // account itself says `403b`, which is used only if the fact has no plan type yet.
  stated.stateTaxFacts.retirementDistributionEvidence = [
    {
      eventId: 'forced:2031:403b',
      taxYear: 2031,
      accountId: '403b',
      sourceOwnerPersonId: 'ben',
      recipientPersonId: 'ben',
      source: 'employerPlan',
      federallyIncludedAmount: 1,
      eligibility: { qualifiedPlanType: '401a' },
      provenance: { source: 'Form 1099-R', asOf: '2031-12-31' },
    },
  ];
  expect(
    stateRetirementEventsFromAccountAmounts(stated, 2031, new Map([['403b', 1]]), 'forced'),
  ).toMatchObject([{ qualifiedPlanType: '401a' }]);
});

// Without a date, the age is that of January 1. On January 1, 2024, somebody born on July 1, 1964
// is just 59½.
test.each([
  ['a whole event at 59½', 'wholeEvent', 2024, [800, 800]],
  ['a whole event before', 'wholeEvent', 2023, [800, 0]],
  ['named conversions', [500, 300], 2024, [500, 300]],
  ['more than was included', [900, 2_000], 2024, [800, 800]],
  ['no conversion from the account', [0, 0], 2024, [undefined, undefined]],
] as const)('%s', (_, conversions, year, [amount, late]) => {
  // Both maps name only `ira`. Amounts of zero count as no conversion, so the fact then gets
  // neither member.
  const byAccount =
    conversions === 'wholeEvent'
      ? conversions
      : {
          taxableByAccount: new Map([['ira', conversions[0]]]),
          atAge59HalfOrOlderByAccount: new Map([['ira', conversions[1]]]),
        };
  const amounts = new Map([['ira', 800]]);
  const sample = plan();
  // Everyone gets the same birthday, so the age does not depend on who owns the account: 59½ on
  // January 1, 2024, and 58½ a year earlier.
  for (const person of sample.household.people) person.dob = '1964-07-01';
  const [fact] = stateRetirementEventsFromAccountAmounts(
    sample,
    year,
    amounts,
    'conversion-probe',
    amounts,
    byAccount,
  );
  // The conversion is capped at the included 800, and the late part at the conversion: 900 and
  // 2,000 both become 800, while 500 and 300 stay as they are.
  expect(fact?.rothConversionAmount).toBe(amount);
  expect(fact?.rothConversionAmountAtAge59HalfOrOlder).toBe(late);
});
