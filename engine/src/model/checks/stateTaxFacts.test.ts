/*
 * Checks that evidence for state taxes is refused when it is repeated or names the wrong person or
 * account. Each test puts several rows in one list and compares the complete issues, so rows that
 * should pass are covered by their absence.
 */
import { expect, it } from 'vitest';
import { issuesOf } from '../testing/changedPlan.ts';

const provenance = { source: 'Return', asOf: '2026-04-15' };

it('wants each year of a household told once', () => {
  // The first row of each year stands and the later ones are refused, which gives indexes 2 and 3
  // in row order.
  const householdYearFacts = [2024, 2025, 2025, 2024].map((year) => ({ year }));
  expect(issuesOf({ stateTaxFacts: { householdYearFacts } })).toEqual([
    'stateTaxFacts.householdYearFacts.2.year: householdYearFacts year values must be unique',
    'stateTaxFacts.householdYearFacts.3.year: householdYearFacts year values must be unique',
  ]);
});

it('wants evidence of an HSA told once, of its owner', () => {
  const row = (ownerPersonId: string, accountId: string, state = 'NJ') => ({
    taxYear: 2025,
    ownerPersonId,
    accountId,
    state,
    provenance,
  });
  // Row 1 passes because its state differs. Row 2 repeats row 0 although its state is in lower
  // case and its owner is another person, as the owner is not part of the key. Row 4 is refused
  // for its account type alone, since owners are compared only for an HSA.
  const hsaYearEvidence = [
    row('ben', 'hsa'),
    row('ben', 'hsa', 'CA'),
    row('ann', 'hsa', 'nj'),
    row('eve', 'nowhere'),
    row('ben', 'savings'),
  ];
  expect(issuesOf({ stateTaxFacts: { hsaYearEvidence } })).toEqual(
    [
      '2: hsaYearEvidence must be unique by (taxYear, accountId, state)',
      '2.ownerPersonId: hsaYearEvidence.ownerPersonId must match the HSA account owner',
      '3.ownerPersonId: ownerPersonId must reference a household person',
      '3.accountId: accountId must reference a plan account',
      '4.accountId: hsaYearEvidence.accountId must reference an HSA account',
    ].map((issue) => `stateTaxFacts.hsaYearEvidence.${issue}`),
  );
});

it('wants the basis of IRAs told once, for one account or for all', () => {
  const row = { taxYear: 2025, ownerPersonId: 'ann', state: 'NJ', provenance };
  // Row 1 names an account and row 0 does not, so they do not repeat each other. Row 2 does repeat
  // row 0, as case is ignored in the state.
  const iraBasisYearEvidence = [
    row,
    { ...row, accountId: 'ira' },
    { ...row, state: 'nj' },
    { ...row, accountId: 'nowhere', ownerPersonId: 'eve' },
    { ...row, accountId: 'hsa' },
  ];
  expect(issuesOf({ stateTaxFacts: { iraBasisYearEvidence } })).toEqual(
    [
      '2: iraBasisYearEvidence must be unique by (taxYear, ownerPersonId, state, accountId)',
      '3.ownerPersonId: ownerPersonId must reference a household person',
      '3.accountId: accountId must reference a plan account',
      '4.accountId: iraBasisYearEvidence.accountId must reference an IRA account',
    ].map((issue) => `stateTaxFacts.iraBasisYearEvidence.${issue}`),
  );
});
