/*
 * Parses sets of IRA facts and checks that sound ones come back unchanged and that each broken one
 * gives exactly one issue, with its path and message.
 */
import { expect, it } from 'vitest';
import { retirementActionEligibilityFactsSchema } from './actionEligibilityFacts.ts';

/**
 * Spread into every fact below, because each kind must carry an evidence id and a provenance.
 */
const evidence = { evidenceId: 'evidence', provenance: { source: 'manual' } };
const simpleIra = {
  ...evidence,
  sourceAccountId: 'ira',
  subtype: 'simple',
  simpleParticipationStartDate: '2024-03-15',
};
const activity = {
  ...evidence,
  sourceAccountId: 'ira',
  actionTaxYear: 2026,
  planYearEndDate: '2026-12-31',
  employerContributionMadeForPlanYear: false,
};
/**
 * The smallest valid set. All three lists must be present even if they are empty, so the refused
 * cases start from here and replace one list.
 */
const none = { iraClassifications: [], sepSimpleActivities: [], deductibleIraContributions: [] };

it('accepts facts of each kind, and none', () => {
  const facts = {
    iraClassifications: [{ ...evidence, sourceAccountId: 'ira', subtype: 'sep' }, simpleIra],
    sepSimpleActivities: [activity],
    deductibleIraContributions: [
      { ...evidence, donorPersonId: 'ann', taxYear: 2026, amountCents: 0 },
    ],
  };
  // Comparing the output with the input shows that parsing neither drops nor fills in a member.
  // The first classification is a SEP without a participation date, and the contribution of 0
  // cents is accepted.
  expect(retirementActionEligibilityFactsSchema.parse(facts)).toEqual(facts);
  expect(retirementActionEligibilityFactsSchema.parse(none)).toEqual(none);
});

// The cases cover a plan year that ends outside the tax year, a day that does not exist, a date on
// a subtype that has none, blank texts and a missing list. `2025-02-30` has the right form, so
// only a check against the calendar can refuse it.
it.each<[change: object, path: string, message: string]>([
  [
    { sepSimpleActivities: [{ ...activity, planYearEndDate: '2025-12-31' }] },
    'sepSimpleActivities.0.planYearEndDate',
    'planYearEndDate must be in actionTaxYear',
  ],
  [
    { iraClassifications: [{ ...simpleIra, simpleParticipationStartDate: '2025-02-30' }] },
    'iraClassifications.0.simpleParticipationStartDate',
    'expected a real canonical civil date',
  ],
  [
    { iraClassifications: [{ ...simpleIra, subtype: 'traditional' }] },
    'iraClassifications.0',
    'Unrecognized key: "simpleParticipationStartDate"',
  ],
  [
    { iraClassifications: [{ ...simpleIra, evidenceId: '   ' }] },
    'iraClassifications.0.evidenceId',
    'evidenceId must not be blank',
  ],
  [
    { iraClassifications: [{ ...simpleIra, provenance: { source: 'import', sourceId: ' ' } }] },
    'iraClassifications.0.provenance.sourceId',
    'sourceId must not be blank',
  ],
  [
    { deductibleIraContributions: undefined },
    'deductibleIraContributions',
    'Invalid input: expected array, received undefined',
  ],
])('refuses %j', (change, path, message) => {
  // The change is spread last and replaces a whole list. An explicit `undefined` overrides the
  // empty list, which is how the missing one is made.
  const { error } = retirementActionEligibilityFactsSchema.safeParse({ ...none, ...change });
  expect(error?.issues.map((issue) => [issue.path.join('.'), issue.message])).toEqual([
    [path, message],
  ]);
});
