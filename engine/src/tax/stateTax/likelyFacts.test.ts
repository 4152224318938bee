import { expect, test } from 'vitest';
import type { RetirementDistributionFact } from '../retirementDistributionFacts.ts';
import type { StateHouseholdFacts } from '../stateHouseholdFacts.ts';
import { createStateTaxCalculator } from './stateTaxCalculator.ts';
import type { StateTaxInput } from './stateTaxTypes.ts';
import { coupleIn2026, distribution, singleIn2026 } from './testing/stateTaxYear.ts';

interface Household {
  readonly input: StateTaxInput;
  readonly payments: readonly Partial<RetirementDistributionFact>[];
  readonly facts?: StateHouseholdFacts;
  readonly tax: number;
  /** The fact that only the household can state. Absent if none is missing. */
  readonly missing?: string;
}

const pension = (federallyIncludedAmount: number, recipientAgeYears = 70) =>
  ({ sourceKind: 'ordinaryPrivatePension', federallyIncludedAmount, recipientAgeYears }) as const;

/** Each tax is worked out by hand along the state's own form. */
const households: readonly [string, string, Household][] = [
  [
    'MO',
    'deducts 6,000 of a pension at an income up to 25,000',
    {
      input: { ...singleIn2026, ordinaryIncome: 24_000 },
      payments: [pension(20_000, 62)],
      tax: 11.04,
    },
  ],
  [
    'MT',
    'taxes 20,000 at 4.7 % and the gain at 3 %',
    {
      input: { ...singleIn2026, ordinaryIncome: 36_100, capitalGains: 10_000 },
      payments: [],
      tax: 1_240,
    },
  ],
  [
    'OR',
    'credits 9 % of 7,500 less the income above 15,000',
    {
      input: { ...singleIn2026, ordinaryIncome: 18_000 },
      payments: [pension(10_000, 63)],
      tax: 596.375,
    },
  ],
  [
    'SC',
    'deducts 15,000 for each of a couple, though one has no pension',
    {
      input: { ...coupleIn2026, ordinaryIncome: 90_000 },
      payments: [pension(90_000)],
      facts: {
        ownerStateTaxFacts: [
          { ownerPersonId: 'ann', recipientAgeYears: 70 },
          { ownerPersonId: 'ben', recipientAgeYears: 70 },
        ],
      },
      tax: 738.712,
    },
  ],
  [
    'WV',
    'deducts 8,000 from 65',
    {
      input: { ...singleIn2026, ordinaryIncome: 32_000 },
      payments: [pension(30_000)],
      facts: { ownerStateTaxFacts: [{ ownerPersonId: 'ann', recipientAgeYears: 70 }] },
      tax: 548.2,
      missing: 'federalExemptionCount',
    },
  ],
  [
    'WV',
    'deducts 8,000 beside railroad benefits, which it may not tax',
    {
      input: { ...singleIn2026, ordinaryIncome: 41_000 },
      payments: [pension(30_000), { sourceKind: 'railroadTier1', federallyIncludedAmount: 9_000 }],
      facts: { ownerStateTaxFacts: [{ ownerPersonId: 'ann', recipientAgeYears: 70 }] },
      tax: 548.2,
      missing: 'federalExemptionCount',
    },
  ],
  [
    'CO',
    'subtracts the Social Security of a couple though nobody divided it',
    {
      input: { ...coupleIn2026, ordinaryIncome: 60_000, ssBenefits: 50_000, peopleAged65Plus: 2 },
      payments: [pension(60_000)],
      facts: {
        stateFilingStatus: 'marriedFilingJointly',
        federalAgi: 100_850,
        ownerStateTaxFacts: [{ ownerPersonId: 'ben', recipientAgeYears: 68 }],
        recipientSocialSecurity: [
          { ownerPersonId: 'ann', grossSocialSecurity: 30_000, grossRailroadTier1: 0 },
          { ownerPersonId: 'ben', grossSocialSecurity: 20_000, grossRailroadTier1: 0 },
        ],
      },
      tax: 550,
    },
  ],
  [
    'VT',
    'excludes Social Security though nobody elected it',
    {
      input: { ...singleIn2026, ordinaryIncome: 30_000, ssBenefits: 24_000, peopleAged65Plus: 1 },
      payments: [pension(30_000)],
      tax: 517.575,
    },
  ],
  [
    'MD',
    'excludes 40,600 of a pension where nobody has Social Security',
    {
      input: { ...coupleIn2026, ordinaryIncome: 60_000, peopleAged65Plus: 2 },
      payments: [pension(50_000), { ownerPersonId: 'ben', federallyIncludedAmount: 10_000 }],
      tax: 144.625,
    },
  ],
];

test.each(households)('%s %s', (state, _, { input, payments, facts = {}, tax, missing }) => {
  const { amount, status, warnings } = createStateTaxCalculator().computeResult({
    ...input,
    state,
    stateRetirementDistributions: payments.map(distribution),
    stateHouseholdFacts: facts,
  });
  expect(amount).toBeCloseTo(tax, 6);
  expect(status).toBe(missing === undefined ? 'complete' : 'incomplete');
  expect(warnings.flatMap(({ missingFacts }) => missingFacts)).toEqual(missing ? [missing] : []);
});

test.each<[string, string, Partial<RetirementDistributionFact>, RegExp]>([
  ['IA', 'a single person', {}, /iowaClaimedAsDependent/],
  ['VT', 'who has an IRA', {}, /^$/],
  ['VT', 'who has a public pension', { sourceKind: 'unknownPublic' }, /vermontRetirementElection/],
  ['WV', 'who is 65', { recipientAgeYears: 65 }, /^$/],
  ['WV', 'who is 64', { recipientAgeYears: 64 }, /EligibleAge65OrDisabled/],
])('%s asks somebody %s no more than the year leaves open', (state, _, payment, asked) => {
  const row = distribution({ federallyIncludedAmount: 30_000, ...payment });
  const { ownerPersonId, recipientAgeYears } = row;
  const { warnings } = createStateTaxCalculator().computeResult({
    ...singleIn2026,
    state,
    ordinaryIncome: 90_000,
    ssBenefits: 20_000,
    stateRetirementDistributions: [row],
    stateHouseholdFacts: {
      exemptionDependentCount: 0,
      ownerStateTaxFacts: [{ ownerPersonId, recipientAgeYears }],
    },
  });
  expect(warnings.flatMap(({ missingFacts }) => missingFacts).join()).toMatch(asked);
});

test('West Virginia takes 2,000 off a public pension also once all is answered', () => {
  const taxWith = (stateHouseholdFacts: StateHouseholdFacts) =>
    createStateTaxCalculator().computeResult({
      ...singleIn2026,
      state: 'WV',
      ordinaryIncome: 60_000,
      stateRetirementDistributions: [
        distribution({ sourceKind: 'stateLocalPublic', federallyIncludedAmount: 30_000 }),
      ],
      stateHouseholdFacts,
    });
  const answered = taxWith({ exemptionDependentCount: 0 });
  expect(answered).toMatchObject({ status: 'complete', amount: taxWith({}).amount });
  // W. Va. Code § 11-21-16: 2,000 for each exemption.
  const withDependents = taxWith({ exemptionDependentCount: 2 });
  expect(answered.taxableIncome - withDependents.taxableIncome).toBe(4_000);
});

test('a stated fact is not replaced', () => {
  const household = {
    ...singleIn2026,
    state: 'MO',
    ordinaryIncome: 24_000,
    stateRetirementDistributions: [distribution(pension(20_000, 62))],
  };
  const { amount } = createStateTaxCalculator().computeResult({
    ...household,
    // At 31,000 nothing is left of the deduction. The missing filing status follows from the input.
    stateHouseholdFacts: { missouriIncome: 31_000 },
  });
  // RSMo 143.011, on the 7,900 that the standard deduction leaves.
  expect(amount).toBeCloseTo(194.68, 6);
});

const fromThePublic = (facts: Partial<RetirementDistributionFact>) => ({
  ...singleIn2026,
  ordinaryIncome: 50_000,
  peopleAged65Plus: 1,
  stateRetirementDistributions: [
    distribution({ sourceKind: 'unknownPublic', federallyIncludedAmount: 50_000, ...facts }),
  ],
});

test.each([
  ['KS', {}],
  ['LA', {}],
  ['MA', {}],
  ['IA', {}],
  ['KS', { sourceKind: 'stateLocalPublic', planJurisdiction: 'KS' }],
  ['KS', { sourceKind: 'federalCivilService' }],
  ['KS', { sourceKind: 'militarySurvivor' }],
  ['DC', { sourceKind: 'governmentSurvivor' }],
] as const)('%s exempts a public pension of which no more is known than %o', (state, facts) => {
  const { amount, status } = createStateTaxCalculator().computeResult({
    ...fromThePublic(facts),
    state,
  });
  expect([amount, status]).toEqual([0, 'incomplete']);
});

// These states are special cases: Utah's relief is a credit, New Jersey's comes last, and Colorado
// and Maryland do not warn of an unknown kind.
test.each(['CO', 'MD', 'NJ', 'UT'])(
  '%s relieves a pension of an unknown kind as any other',
  (state) => {
    const taxOf = (sourceKind: RetirementDistributionFact['sourceKind']) =>
      createStateTaxCalculator().compute({
        ...fromThePublic({ sourceKind }),
        state,
        ssBenefits: 20_000,
        stateHouseholdFacts: retiredAlone,
      });
    const ofKnown = taxOf('ordinaryPrivatePension');
    expect([taxOf('unknownPublic'), taxOf('unknownPrivate')]).toEqual([ofKnown, ofKnown]);
  },
);

const retiredAlone: StateHouseholdFacts = {
  stateFilingStatus: 'single',
  federalAgi: 60_000,
  federallyIncludedSocialSecurity: 10_000,
  householdGrossSocialSecurity: 20_000,
  householdGrossRailroadBenefits: 0,
  recipientSocialSecurity: [
    {
      ownerPersonId: 'ann',
      grossSocialSecurity: 20_000,
      federallyIncludedSocialSecurity: 10_000,
      grossRailroadTier1: 0,
    },
  ],
  claimantDatesOfBirth: ['1956-05-10'],
  interestExcludedFromFederalAgi: 0,
  utahSection59_10_114Additions: 0,
  socialSecurityIncludedInUtahTaxableIncome: 10_000,
};

test.each(['KS', 'LA', 'MA'])('%s taxes the pension of another state', (state) => {
  const pension = fromThePublic({ sourceKind: 'stateLocalPublic', planJurisdiction: 'CA' });
  expect(createStateTaxCalculator().compute({ ...pension, state })).toBeGreaterThan(500);
});
