/*
 * Checks the request schemas from three sides: the order of members after parsing, the handling of
 * undeclared members, and the refusals with their exact messages. One valid request of each main
 * kind serves as the starting point, and each case spreads it and changes what it is about. The
 * strict schema and the one for stored plans are run on the same data where they should agree, and
 * apart where they differ.
 */
import { describe, expect, it } from 'vitest';
import {
  persistedRetirementActionRequestSchema,
  retirementActionRequestSchema,
} from './retirementActions.ts';

/**
 * The amount of 300 is what the allocations of every request built on this must add up to.
 */
const base = {
  actionId: 'action',
  year: 2030,
  executionSequence: 1,
  requestedAmount: 300,
  provenance: { source: 'generator', sourceId: 'ladder', scenarioId: 'early' },
};
const part = (allocationId: string, sourceAccountId: string, requestedAmount: number) => ({
  allocationId,
  sourceAccountId,
  requestedAmount,
});
/**
 * Split over two accounts, 100 + 200 = 300, so that the rules on repeats and sums have a list to
 * work on.
 */
const withdrawal = {
  ...base,
  kind: 'ordinaryWithdrawal',
  personId: 'ann',
  allocations: [part('a', 'ira', 100), part('b', 'cash', 200)],
  purpose: { kind: 'taxPayment', referenceId: 'conversion' },
};
const conversion = {
  ...base,
  kind: 'rothConversion',
  personId: 'ann',
  allocations: [part('a', 'ira', 300)],
  destinationRothAccountId: 'roth',
  taxFunding: { kind: 'externalCash', amount: 50, attested: true },
};
/**
 * One attestation is false on purpose: the charity's attestations are plain booleans, and the
 * request is still valid.
 */
const qcd = {
  ...base,
  kind: 'qcd',
  donorPersonId: 'ann',
  allocation: part('a', 'ira', 300),
  charity: {
    designationId: 'gift',
    name: 'Shelter',
    designationKind: 'eligiblePublicCharity',
    directFromCustodianAttested: true,
    eligibleOrganizationAttested: true,
    notDonorAdvisedFundOrSupportingOrganizationAttested: true,
    notSplitInterestEntityAttested: true,
    entireDistributionOtherwiseDeductibleAttested: false,
  },
};
/**
 * Has no `executionSequence`, person or allocations. The source `migration` is the only one that
 * these kinds accept.
 */
const aggregate = {
  actionId: 'old',
  year: 2030,
  requestedAmount: 300,
  provenance: { source: 'migration' },
};
const aggregateQcd = { ...aggregate, kind: 'legacyAggregateQcd', legacyField: 'qcdAnnual' };

/**
 * Gives each issue as `path: message`. A valid request gives an empty list, and an issue at the
 * request itself has an empty path, so its text starts with the colon.
 */
function refusals(request: unknown): string[] {
  const { error } = retirementActionRequestSchema.safeParse(request);
  return (error?.issues ?? []).map(({ path, message }) => `${path.join('.')}: ${message}`);
}

// The expected orders are written out by hand, so a reordered schema fails here before it can
// change an id. `kind` comes second in the three main requests but fifth in the aggregates. The
// empty `executionDate` shows that any string is accepted there.
describe('the members of a parsed request', () => {
  it.each([
    [
      { ...withdrawal, executionDate: '' },
      'actionId,kind,year,executionDate,executionSequence,requestedAmount,provenance,personId,allocations,purpose',
    ],
    [
      conversion,
      'actionId,kind,year,executionSequence,requestedAmount,provenance,personId,allocations,destinationRothAccountId,taxFunding',
    ],
    [
      qcd,
      'actionId,kind,year,executionSequence,requestedAmount,provenance,donorPersonId,allocation,charity',
    ],
    [
      { ...aggregate, kind: 'legacyAggregateWithdrawal', legacyCategory: 'taxable' },
      'actionId,year,requestedAmount,provenance,kind,legacyCategory',
    ],
    [
      { ...aggregate, kind: 'legacyAggregateRothConversion' },
      'actionId,year,requestedAmount,provenance,kind',
    ],
    [aggregateQcd, 'actionId,year,requestedAmount,provenance,kind,legacyField'],
  ])('stand in the order that evidence ids are hashed in (%#)', (request, order) => {
    // Reversed so that the order of the result can only come from the schema, not from the input.
    const reversed = Object.fromEntries(Object.entries(request).reverse());
    for (const schema of [retirementActionRequestSchema, persistedRetirementActionRequestSchema]) {
      const parsed = schema.parse(reversed);
      // `toEqual` covers the values but not their order, which the next check adds.
      expect(parsed).toEqual(request);
      expect(Object.keys(parsed).join()).toBe(order);
    }
  });
});

const stray = { stray: 1 };

// `strays` lists the paths in the order in which the strict schema reports them: nested objects
// before the request itself, whose path is the empty string.
it.each([
  {
    request: withdrawal,
    stored: {
      ...withdrawal,
      ...stray,
      provenance: { ...withdrawal.provenance, ...stray },
      allocations: withdrawal.allocations.map((allocation) => ({ ...allocation, ...stray })),
      purpose: { ...withdrawal.purpose, ...stray },
    },
    strays: ['provenance', 'allocations.0', 'allocations.1', 'purpose', ''],
  },
  {
    request: conversion,
    stored: { ...conversion, taxFunding: { ...conversion.taxFunding, ...stray } },
    strays: ['taxFunding'],
  },
  {
    request: qcd,
    stored: {
      ...qcd,
      allocation: { ...qcd.allocation, ...stray },
      charity: { ...qcd.charity, ...stray },
    },
    strays: ['allocation', 'charity'],
  },
  {
    request: aggregateQcd,
    stored: { ...aggregateQcd, ...stray, provenance: { ...aggregate.provenance, ...stray } },
    strays: ['provenance', ''],
  },
])(
  'undeclared members are dropped from a stored $request.kind, and refused in a new one',
  ({ request, stored, strays }) => {
    // The result equals the request without any stray member, so dropping works at each nested
    // level too, not just at the top.
    expect(persistedRetirementActionRequestSchema.parse(stored)).toEqual(request);
    expect(refusals(stored)).toEqual(strays.map((path) => `${path}: Unrecognized key: "stray"`));
  },
);

/**
 * Asked for in full by the first allocation, it leaves 0; the second allocation of 1 then brings
 * the remainder to -1, which is refused.
 */
const LARGEST = Number.MAX_SAFE_INTEGER;
const WRONG_SUM = 'allocations: allocation cents must exactly sum to the action requested amount';

// Each list of expected issues is complete, so a case also proves that no other rule objects. That
// is why the repeated ids still come with amounts that make 300. The conversion into `roth`
// allocates only 100 + 100, so it also gets the wrong sum, and its destination is reported once
// although two sources match it. Patterns stand where the rest of the wording is Zod's.
it.each<[what: string, request: object, expected: unknown[]]>([
  [
    'every repeat of an id, but not its first use',
    { ...withdrawal, allocations: [part('a', 'x', 100), part('a', 'y', 100), part('a', 'z', 100)] },
    [
      'allocations.1.allocationId: duplicate allocation id "a"',
      'allocations.2.allocationId: duplicate allocation id "a"',
    ],
  ],
  [
    'an account named twice',
    { ...withdrawal, allocations: [part('a', 'x', 100), part('b', 'x', 200)] },
    ['allocations.1.sourceAccountId: duplicate source account id "x"'],
  ],
  [
    'a cent too much, also where a sum could not tell',
    {
      ...withdrawal,
      requestedAmount: LARGEST,
      allocations: [part('a', 'x', LARGEST), part('b', 'y', 1)],
    },
    [WRONG_SUM],
  ],
  [
    'a conversion into its own sources, once',
    {
      ...conversion,
      allocations: [part('a', 'roth', 100), part('b', 'roth', 100)],
    },
    [
      'allocations.1.sourceAccountId: duplicate source account id "roth"',
      WRONG_SUM,
      'destinationRothAccountId: conversion destination aliases a source account',
    ],
  ],
  [
    'a gift that asks its account for less',
    { ...qcd, allocation: part('a', 'ira', 200) },
    [
      'allocation.requestedAmount: QCD allocation cents must exactly equal the action requested amount',
    ],
  ],
  [
    'cash that nobody attests to',
    { ...conversion, taxFunding: { kind: 'externalCash', amount: 50, attested: false } },
    [expect.stringMatching(/^taxFunding.attested: Invalid input/)],
  ],
  [
    'a year or sequence out of bounds',
    { ...withdrawal, year: 10_000, executionSequence: 0 },
    [
      expect.stringMatching(/^year: Too big/),
      expect.stringMatching(/^executionSequence: Too small/),
    ],
  ],
  [
    'a blank text',
    { ...qcd, charity: { ...qcd.charity, name: ' ' } },
    ['charity.name: Value must not be blank'],
  ],
  [
    'an aggregate that no migration made',
    { ...aggregateQcd, provenance: { source: 'manual' } },
    [expect.stringMatching(/^provenance.source: Invalid input/)],
  ],
])('refuses %s', (_, request, expected) => {
  expect(refusals(request)).toEqual(expected);
});
