/*
 * Checks what pensions and annuities pay in a year, to whom, and how much of it is taxed. `yearOf`
 * builds a complete input for Ann and Ben, and `pensionIn` and `annuityIn` put one account with a
 * few changes into it. Each of these calls starts with empty maps unless a test passes its own.
 * `taxedParts` does so to run a span of years, storing the exclusion state that one year's row
 * returns for the next year to read.
 */
import { expect, test } from 'vitest';
import type { Account } from '../model/accounts.ts';
import type { Annuity, Pension } from '../model/guaranteedIncome.ts';
import type { Person } from '../model/household.ts';
import { samplePlan } from '../model/testing/samplePlan.ts';
import { packForYear } from '../params/packForYear.ts';
import { type AnnuityExclusionState, annuityExclusionMultiple } from './annuityExclusion.ts';
import { characterizeQualifiedAnnuityFunding } from './annuityIncome.ts';
import {
  annualPensionAndAnnuityIncome,
  type PensionAndAnnuityInput,
} from './pensionAndAnnuityIncome.ts';

const { pack } = packForYear(2026);
const born1960 = { dob: '1960-03-02', retirementAge: 65 } as const;
const longevity = { planningAge: 95, source: 'manual' } as const;
const ann: Person = { id: 'ann', name: 'Ann', sex: 'female', ...born1960, longevity };
const ben: Person = { id: 'ben', name: 'Ben', sex: 'male', ...born1960, longevity };

const opening = {
  annuityIncome: 0,
  pensionIncome: 0,
  ordinaryIncome: 0,
  privateRetirementOrdinary: 0,
  publicPensionOrdinary: 0,
};

/** The input for a year of Ann and Ben, both born in 1960. Ann owns the pension and the annuity. */
function yearOf(
  year: number,
  { annDied = 2060, benDied = 2060, ...input }: Partial<PensionAndAnnuityInput> & Deaths,
): PensionAndAnnuityInput {
  const ageAttained = year - 1960;
  // A person still counts as alive in the year of death. `input` is spread last, so whatever a
  // test passes replaces the default, while the two years of death are taken out first and reach
  // the calculation only through the fields derived from them.
  return {
    year,
    accounts: [],
    people: [ann, ben],
    peopleStates: [
      { personId: ann.id, alive: year <= annDied, ageAttained },
      { personId: ben.id, alive: year <= benDied, ageAttained },
    ],
    anyAlive: year <= Math.max(annDied, benDied),
    // Added to the birth year, this gives back the year of death. Ann is recognized by object
    // identity, so a copy of her would get Ben's age.
    lifeAgeOf: (person) => (person === ann ? annDied : benDied) - 1960,
    pack,
    opening,
    annuityExclusionState: new Map(),
    annuityInvestmentInContract: new Map(),
    annuityContractValue: new Map(),
    annuityContractPoolOwner: new Map(),
    recordCashFlow: true,
    ...input,
  };
}

interface Deaths {
  readonly annDied?: number;
  readonly benDied?: number;
}

const base = { name: 'Income', ownerPersonId: ann.id, annualReturnPct: null, startAge: 65 };
const pension: Pension = {
  ...base,
  id: 'pension',
  type: 'pension',
  monthlyAmount: 2_000,
  colaPct: 2,
  survivorPct: 50,
};
/**
 * Pays 6,000 a year from 2025, when Ann turns 65. With no purchase given, `taxablePct` makes 2,400
 * of that taxable.
 */
const annuity: Annuity = {
  ...base,
  id: 'annuity',
  type: 'annuity',
  monthlyAmount: 500,
  colaPct: 0,
  taxablePct: 40,
};

const pensionIn = (year: number, deaths: Deaths = {}, changes: Partial<Pension> = {}) =>
  annualPensionAndAnnuityIncome(
    yearOf(year, { ...deaths, accounts: [{ ...pension, ...changes }] }),
  );

// The pension starts in 2025 with 12 * 2,000 = 24,000 and grows by 2 % a year. The growth counts
// from that start for a survivor, too: half of 24,000 * 1.02 ** 2 is 12,484.8 in 2027. If Ann dies
// in 2026, she never reaches the election of 2027, so Ben gets his half in place of the lump sum.
test.each<[string, number, Deaths, Partial<Pension>, number]>([
  ['before its start', 2024, {}, {}, 0],
  ['in its first year', 2025, {}, {}, 24_000],
  ['a year later', 2026, {}, {}, 24_480],
  ['in the year of death', 2030, { annDied: 2030 }, {}, 24_000 * 1.02 ** 5],
  ['to the surviving spouse', 2031, { annDied: 2030 }, {}, 12_000 * 1.02 ** 6],
  ['after a death in its first year', 2026, { annDied: 2025 }, {}, 12_240],
  ['after a death before its start', 2031, { annDied: 2023 }, {}, 0],
  ['after both deaths', 2033, { annDied: 2030, benDied: 2032 }, {}, 0],
  ['in the year before its lump sum', 2026, {}, lumpSumIn(2027), 24_480],
  ['from its lump sum on', 2027, {}, lumpSumIn(2027), 0],
  ['to a widower in place of a lump sum', 2027, { annDied: 2026 }, lumpSumIn(2027), 12_484.8],
])('a pension pays %s', (_, year, deaths, changes, amount) => {
  const income = pensionIn(year, deaths, changes);
  expect(income.pensionIncome).toBeCloseTo(amount, 9);
  expect(income.ordinaryIncome).toBe(income.pensionIncome);
  // A year without a payment has no row at all, not a row of 0.
  expect(income.rows.length).toBe(amount === 0 ? 0 : 1);
});

function lumpSumIn(electionYear: number): Partial<Pension> {
  return {
    lumpSumOffer: { amount: 300_000, electionYear },
    lumpSumElection: { rolloverAccountId: 'ira' },
  };
}

test('a pension that leaves a widower nothing tells the states nothing about him', () => {
  const income = pensionIn(2031, { annDied: 2030 }, { survivorPct: 0 });
  // Ben is alive and would be the payee, so the list is empty because of the 0 % alone.
  expect(income.stateRetirementDistributionFacts).toEqual([]);
});

test('a pension counts as public or private by its source', () => {
  const military = pensionIn(2031, { annDied: 2030 }, { source: 'militaryRetirement' });
  expect(military.publicPensionOrdinary).toBe(military.pensionIncome);
  expect(military.privateRetirementOrdinary).toBe(0);
  expect(military.rows).toEqual([
    {
      kind: 'pension',
      accountId: 'pension',
      record: {
        accountId: 'pension',
        payeePersonId: ben.id,
        amount: military.pensionIncome,
        source: 'militaryRetirement',
      },
    },
  ]);
  // The recipient and the person who earned the pension are kept apart: Ben is paid, but the
  // income stems from Ann.
  expect(military.stateRetirementDistributionFacts).toEqual([
    expect.objectContaining({ ownerPersonId: ben.id, sourceOwnerPersonId: ann.id, cause: 'death' }),
  ]);
  // Without a `source` the pension counts as private.
  expect(pensionIn(2026).privateRetirementOrdinary).toBe(24_480);
  expect(pensionIn(2026, {}, { source: 'militaryRetirement' })).toMatchObject({
    stateRetirementDistributionFacts: [{ paymentsBeganYear: 2025 }],
  });
});

const joint = { kind: 'jointSurvivor', survivorPct: 60 } as const;

/**
 * The annuity comes first and a test's further accounts follow it. `accounts` has to stand after
 * the spread of `input`, or those accounts would replace the annuity.
 */
const annuityIn = (
  year: number,
  changes: Partial<Annuity>,
  input: Partial<PensionAndAnnuityInput> & Deaths = {},
) =>
  annualPensionAndAnnuityIncome(
    yearOf(year, { ...input, accounts: [{ ...annuity, ...changes }, ...(input.accounts ?? [])] }),
  );

// Each pair holds a year with the full 6,000 and a later year, whose income is the last column.
// Ten certain years from 2025 end with 2034, even though Ann dies in 2032. Thirty would run to
// 2054, but stop once Ben has died as well. The joint form pays the survivor 60 % of 6,000, which
// is 3,600.
test.each<[string, Partial<Annuity>, Deaths, readonly [number, number], number]>([
  ['for life, the last time', {}, { annDied: 2032 }, [2032, 2033], 0],
  ['for ten years at least', certain(10), { annDied: 2032 }, [2034, 2035], 0],
  ['for a certain time, to nobody', certain(30), { annDied: 2032, benDied: 2033 }, [2033, 2034], 0],
  ['to both', { payoutForm: joint }, { annDied: 2032 }, [2032, 2033], 3_600],
  [
    'to both, the last time',
    { payoutForm: joint },
    { annDied: 2030, benDied: 2033 },
    [2030, 2034],
    0,
  ],
])('an annuity pays %s', (_, changes, deaths, [lastFullYear, next], afterwards) => {
  expect(annuityIn(lastFullYear, changes, deaths).annuityIncome).toBe(6_000);
  const { annuityIncome, rows } = annuityIn(next, changes, deaths);
  expect(annuityIncome).toBe(afterwards);
  expect(rows.length).toBe(afterwards === 0 ? 0 : 1);
});

function certain(certainYears: number): Partial<Annuity> {
  return { payoutForm: { kind: 'periodCertain', certainYears } };
}

test('an annuity that its owner did not live to buy pays nobody', () => {
  // The joint form is what tells the two cases apart: for a single life, 2031 would pay nothing
  // whether or not Ann had lived to buy.
  const changes = { ...bought(2030), payoutForm: joint };
  expect(annuityIn(2031, changes, { annDied: 2029 }).rows).toEqual([]);
  expect(annuityIn(2031, changes, { annDied: 2030 }).annuityIncome).toBe(3_600);
});

test('of an annuity owned before, the entered part is taxed', () => {
  const income = annuityIn(2030, {});
  // 40 % of 6,000. The states are told both the gross payment and this part of it.
  expect(income).toMatchObject({ ordinaryIncome: 2_400, privateRetirementOrdinary: 2_400 });
  expect(income.stateRetirementDistributionFacts).toEqual([
    {
      accountId: 'annuity',
      sourceOwnerPersonId: ann.id,
      ownerPersonId: ann.id,
      sourceKind: 'ordinaryPrivatePension',
      grossDistribution: 6_000,
      federallyIncludedAmount: 2_400,
      recipientAgeYears: 70,
      recipientAgeKnown: true,
      cause: 'ordinary',
      earlyDistributionDisqualifier: 'unknown',
    },
  ]);
});

const bought = (year: number, premium = 100_000): Partial<Annuity> => ({
  purchase: { year, premium, fundingAccountId: 'savings', taxQualification: 'nonQualified' },
});

/** The taxed part of each year's payments, with the exclusion carried on as the projection does. */
function taxedParts(from: number, to: number, changes: Partial<Annuity>, investment?: number) {
  // Lives across the whole loop, so each year reads what the years before it stored.
  const annuityExclusionState = new Map<string, AnnuityExclusionState>();
  // Without an `investment` the map stays empty, as for an annuity bought before the projection
  // began.
  const annuityInvestmentInContract = new Map(
    investment === undefined ? [] : [['annuity', investment]],
  );
  const taxed: number[] = [];
  for (let year = from; year <= to; year += 1) {
    const input = { annuityExclusionState, annuityInvestmentInContract };
    const { ordinaryIncome, rows } = annuityIn(year, changes, input);
    // Rounded to cents, so that the lists can be compared exactly in spite of floating-point
    // error.
    taxed.push(Math.round(ordinaryIncome * 100) / 100);
    for (const row of rows) {
      // Only annuity rows carry an exclusion state, and null means that there is nothing to store.
      if (row.kind !== 'annuity' || row.exclusionStateWrite === null) continue;
      annuityExclusionState.set(row.accountId, row.exclusionStateWrite.value);
    }
  }
  return taxed;
}

/**
 * The premium of 100,000 comes back over 20 years at 5,000 a year, which leaves 1,000 of each
 * 6,000 taxed.
 */
const twentyYears = Array.from({ length: 20 }, () => 1_000);

test('a purchased annuity returns its price over twenty years, then is taxed in full', () => {
  // Bought in 2024, but paying from 2025, when Ann turns 65: one year of 0, twenty years to 2044,
  // then two years with nothing left to exclude.
  expect(taxedParts(2024, 2046, bought(2024), 100_000)).toEqual([0, ...twentyYears, 6_000, 6_000]);
});

test('one bought and paying since before the projection goes on where it is', () => {
  // No state is handed in for 2035, yet the ten payments from 2025 to 2034 count as made: ten
  // years of exclusion remain, not twenty.
  expect(taxedParts(2035, 2046, bought(2024))).toEqual([...twentyYears.slice(10), 6_000, 6_000]);
});

test('half the premium buys half the annuity', () => {
  // Only 50,000 of the 100,000 was invested. The payment and the excluded part shrink alike: 3,000
  // less 2,500 leaves 500.
  expect(taxedParts(2025, 2025, bought(2025), 50_000)).toEqual([500]);
  const annuityInvestmentInContract = new Map([['annuity', 50_000]]);
  expect(annuityIn(2025, bought(2025), { annuityInvestmentInContract }).annuityIncome).toBe(3_000);
});

test('an annuity bought after its start age begins with the purchase', () => {
  const changes = { ...bought(2030, 48_000), ...certain(10), colaPct: 2 };
  const incomeIn = (year: number, deaths: Deaths = {}) => annuityIn(year, changes, deaths);
  expect(incomeIn(2029).rows).toEqual([]);
  // At 70, 16 more years are expected: half of each payment returns the premium.
  expect(incomeIn(2030)).toMatchObject({ annuityIncome: 6_000, ordinaryIncome: 3_000 });
  // The increases count from the purchase in 2030, not from the start age reached in 2025, so this
  // is the first one: 6,000 * 1.02.
  expect(incomeIn(2031).annuityIncome).toBe(6_120);
  // The tenth and last certain year, counted from 2030. It is paid although Ann died in 2032.
  expect(incomeIn(2039, { annDied: 2032 }).annuityIncome).toBeGreaterThan(6_120);
  expect(incomeIn(2040, { annDied: 2032 }).rows).toEqual([]);
});

test('an annuity for two is expected to pay longer, the more so for a younger partner', () => {
  const forBoth = { ...annuity, payoutForm: joint };
  const multiple = (account: Annuity, partner?: Person) =>
    annuityExclusionMultiple(pack, account, ann, partner);
  // A partner counts only where the payout form covers two lives, and the joint form without a
  // partner falls back to Ann's own 20 years.
  expect(multiple(annuity, ben)).toBe(20);
  expect(multiple(forBoth)).toBe(20);
  // The longer period counts: 25 certain years exceed the 20 expected ones. In the test above, ten
  // certain years do not shorten the expected 16.
  expect(multiple({ ...annuity, ...certain(25) }, ben)).toBe(25);
  // Ann alone counts 20 years. At least one of the two is expected to live for 24.5 years, and 60 %
  // of the additional 4.5 count.
  expect(multiple(forBoth, ben)).toBeCloseTo(22.7, 1);
  expect(multiple(forBoth, { ...ben, dob: '1975-01-01' })).toBeGreaterThan(27);
});

const qualified: Partial<Annuity> = {
  purchase: { year: 2020, premium: 0, fundingAccountId: 'ira', taxQualification: 'qualified' },
};

// The payment does not depend on what the contract still holds. With 4,000 left, Ann is paid and
// taxed on the full 6,000, while the contract gives its 4,000 and ends at 0, not below.
test('an annuity bought in an IRA is taxed in full and paid out of what the contract holds', () => {
  const accounts = samplePlan().accounts.filter(({ id }) => id === 'ira');
  const income = annuityIn(2030, qualified, {
    accounts,
    annuityContractPoolOwner: new Map([['annuity', ann.id]]),
    annuityContractValue: new Map([['annuity', 4_000]]),
  });
  // The occurrence and its application carry the same key, which ties the two together.
  const key = '["annuityContractDistribution","annuity"]';
  // Taxed in full: the annuity's `taxablePct` of 40 has no effect here.
  expect(income.ordinaryIncome).toBe(6_000);
  expect(income.qualifiedAnnuityPayments).toEqual([
    { annuityAccountId: 'annuity', payment: 6_000, fundingOwnerPersonId: ann.id },
  ]);
  expect(income.stateRetirementDistributionFacts).toEqual([
    expect.objectContaining({
      sourceKind: 'ira',
      accountTaxTreatment: 'traditional',
      qualifiedPlanType: 'ira',
      earlyDistributionDisqualifier: 'false',
      minimumAgeAtDistributionYears: 69.75,
    }),
  ]);
  expect(income.rows).toMatchObject([
    {
      record: { qualifiedIraFunded: true, nonqualifiedExcludable: 0 },
      exclusionStateWrite: null,
      contractDistribution: {
        contractValueAfter: 0,
        occurrence: { producerOccurrenceKey: key, grossAmountPlanDollars: 6_000 },
        application: {
          producerOccurrenceKey: key,
          sourceBalanceBeforePlanDollars: 4_000,
          appliedAmountPlanDollars: 4_000,
          sourceBalanceAfterPlanDollars: 0,
        },
      },
    },
  ]);
});

test.each<[string, object, object]>([
  [
    'a workplace plan',
    { kind: 'employer', employerPlanType: '403b' },
    { sourceKind: 'employerPlan', accountTaxTreatment: 'traditional', qualifiedPlanType: '403b' },
  ],
  [
    'one of an unknown type',
    { kind: 'employer' },
    { sourceKind: 'employerPlan', accountTaxTreatment: 'traditional' },
  ],
  ['no retirement account', { type: 'cash' }, { sourceKind: 'ordinaryPrivatePension' }],
])('to the states, an annuity bought in %s is what that was', (_, changes, funding) => {
  // The id stays 'ira' in every case, so the result can follow only from the kind and type of the
  // account. The cast is needed because the spread of a plain object no longer fits the union of
  // account types.
  const accounts = samplePlan().accounts.map(
    (account) => (account.id === 'ira' ? { ...account, ...changes } : account) as Account,
  );
  expect(characterizeQualifiedAnnuityFunding({ fundingAccountId: 'ira' }, accounts)).toEqual(
    funding,
  );
});

// Ann reaches 59 1/2 in September 2019. A payment of that year can fall on either side of the
// date, so the answer stays 'unknown'. In 2020 she is past it on the first day.
test.each([
  ['before 59 1/2', 2019, 'unknown'],
  ['from 59 1/2 on January 1', 2020, 'false'],
])('a payment %s', (_, year, disqualifier) => {
  const early = { ...qualified, startAge: 55, purchase: undefined };
  // The purchase has to move to 2010, too. With the one of 2020, payments would start only then,
  // despite the start age of 55, and 2019 would have nothing to report.
  const purchase = { ...qualified.purchase, year: 2010 } as NonNullable<Annuity['purchase']>;
  const { stateRetirementDistributionFacts } = annuityIn(year, { ...early, purchase });
  expect(stateRetirementDistributionFacts[0]?.earlyDistributionDisqualifier).toBe(disqualifier);
});

// The opening totals are what the year's income is added to, so with no accounts they come back
// unchanged.
test('a year without pensions and annuities keeps its totals', () => {
  const income = annualPensionAndAnnuityIncome(
    yearOf(2030, { opening: { ...opening, ordinaryIncome: 70_000 } }),
  );
  expect(income).toMatchObject({ ordinaryIncome: 70_000, rows: [], pensionIncome: 0 });
});
