/*
 * Pins the fingerprints of texts and plans to literal values, because scenarios that are already
 * stored contain them. A change in the hash, the canonical JSON or the parsed form of a plan would
 * show up here. The other tests vary one stored plan and compare with its fingerprint, to separate
 * what counts from what does not.
 */
import { describe, expect, it } from 'vitest';
import { scenarioPlanSnapshotHash, textFingerprint } from './planSnapshotHash.ts';

it.each([
  ['', 'fnv1a64:cbf29ce484222325'],
  ['abc', 'fnv1a64:cec64e155111225d'],
  ['Zoë 😀 \uffff', 'fnv1a64:e7c535665618a8da'],
])('the fingerprint of the text "%s" is a stored format', (text, fingerprint) => {
  expect(textFingerprint(text)).toBe(fingerprint);
});

/**
 * A plan as files contain it. Stored scenarios contain fingerprints of such plans, so this one must
 * keep its fingerprint as long as the schema version stays.
 */
const storedPlan = {
  schemaVersion: 7,
  id: 'stored-plan',
  name: 'Stored',
  createdAtIso: '2026-07-01T12:00:00.000Z',
  updatedAtIso: '2026-07-01T12:00:00.000Z',
  household: {
    filingStatus: 'single',
    state: 'KY',
    stateMoves: [],
    capitalLossCarryforward: 1250.5,
    people: [
      {
        id: 'zoe',
        name: 'Zoë "Z" 😀',
        dob: '1964-05-10',
        sex: 'female',
        retirementAge: 65,
        longevity: { planningAge: 95, source: 'manual' },
      },
    ],
  },
  accounts: [
    {
      id: 'cash',
      name: 'Cash',
      ownerPersonId: null,
      annualReturnPct: 0.0000001,
      type: 'cash',
      balance: 1e21,
      annualContribution: 0,
    },
  ],
  incomes: [],
  expenses: {
    baseAnnual: 40000,
    phases: [],
    oneTimeGoals: [],
    healthcare: {
      pre65MonthlyPremiumPerPerson: 0,
      applyAcaCredit: false,
      medicareExtrasMonthlyPerPerson: 0,
    },
  },
  strategies: {
    withdrawalOrder: { mode: 'sequential' },
    rothConversion: { mode: 'none' },
    qcdAnnual: 0,
    retirementActions: [],
  },
  assumptions: {
    inflationPct: 2.5,
    healthcareExtraInflationPct: 3,
    defaultReturnPct: 5.5,
    ssCola: { mode: 'matchInflation' },
    ssHaircut: null,
    stateEffectiveTaxPct: 0,
    recentAnnualMagi: 0,
    heirTaxRatePct: 25,
  },
  scenarios: [],
};

const facts = { iraClassifications: [], sepSimpleActivities: [], deductibleIraContributions: [] };

describe('the fingerprint of a plan', () => {
  const hash = scenarioPlanSnapshotHash(storedPlan);

  it('is a stored format', () => {
    expect(hash).toBe('fnv1a64:91bfda63a6fbe4f8');
  });

  // The fingerprint is taken from the parsed plan and covers only its id, schema version and
  // editable sections. Parsing has already filled in defaults and dropped unknown members, so
  // neither can alter it.
  it.each([
    ['other names and times', { name: 'Other', updatedAtIso: '2027-01-01T00:00:00.000Z' }],
    ['scenarios', { scenarios: [{ id: 's', name: 's', patch: {} }] }],
    ['yearly facts', { retirementActionEligibilityFacts: facts }],
    ['defaults written out', { insurance: [], careEvents: [] }],
    ['unknown members', { notes: 'x' }],
  ])('stays with %s', (_, change) => {
    expect(scenarioPlanSnapshotHash({ ...storedPlan, ...change })).toBe(hash);
  });

  it('stays with members in another order', () => {
    // Only the outermost members are reversed; nested records keep their order.
    const reversed = Object.fromEntries(Object.entries(storedPlan).reverse());
    expect(scenarioPlanSnapshotHash(reversed)).toBe(hash);
  });

  // Each row changes the id or one editable section. An empty incomeFloor counts, because the
  // stored plan has none and parsing adds none, unlike the empty insurance and careEvents lists
  // above.
  it.each([
    { id: 'other' },
    { household: { ...storedPlan.household, state: 'OH' } },
    { accounts: [] },
    { careEvents: [{ id: 'c', personId: 'zoe', startAge: 80, durationYears: 3, annualCost: 1 }] },
    { incomeFloor: { ladders: [] } },
    { assumptions: { ...storedPlan.assumptions, inflationPct: 2.4 } },
  ])('changes with %j', (change) => {
    expect(scenarioPlanSnapshotHash({ ...storedPlan, ...change })).not.toBe(hash);
  });

  it('is refused to a plan that does not parse', () => {
    // Both problems must appear in the one message, joined by a semicolon.
    expect(() => scenarioPlanSnapshotHash({ ...storedPlan, id: '', name: 3 })).toThrow(
      /^cannot fingerprint invalid plan: id: Too small.*; name: Invalid input/,
    );
  });
});
