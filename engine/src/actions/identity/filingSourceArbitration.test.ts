/*
 * Tests that the ids of a plan's filing sources are reserved, and that clashing sources block
 * every id. Small records are put into the sample plan, and each clash is checked twice: in the
 * issues of the arbitration itself, and in the single issue that an allocation against the same
 * plan returns.
 */
import { expect, test } from 'vitest';
import type { PlanOwnedNonRothIraAnnualFilingSourceRecord } from '../../model/iraFilingSourceRecord.ts';
import type { Plan } from '../../model/planSchema.ts';
import { samplePlan } from '../../model/testing/samplePlan.ts';
import { allocateRetirementActionCandidateIdentity } from './allocateIdentity.ts';
import { reservePlanOwnedNonRothIraAnnualFilingSourceIdentifiers } from './filingSourceArbitration.ts';
import { completeAllocatorIdentityNamespace } from './identityNamespace.ts';

/** The members of a filing source that arbitration reads. Its ids begin with the given letter. */
function filingSource(letter: string, taxYear: number, sourceRecordId = `${letter} record`) {
  // Each id ends in a different word, so a record does not clash with itself, and records with
  // different letters share no id. An id clash arises only where a test passes its own
  // `sourceRecordId`.
  const record = {
    planId: 'plan',
    ownerPersonId: 'ann',
    taxYear,
    sourceRecordId,
    sourceEvidenceId: `${letter} evidence`,
    authority: { sourceId: `${letter} form` },
    openingBasis: { sourceEvidenceId: `${letter} basis` },
    rolloverFacts: { sourceEvidenceId: `${letter} rollovers` },
    nondeductibleContributionFacts: {
      deadlineAuthority: { authoritySourceId: `${letter} deadline` },
      contributions: [{ sourceRecordId: `${letter} check`, sourceEvidenceId: `${letter} slip` }],
    },
  };
  // The record lacks members that the type demands, so the cast has to go through `unknown`.
  return record as unknown as PlanOwnedNonRothIraAnnualFilingSourceRecord;
}

function planWith(...records: PlanOwnedNonRothIraAnnualFilingSourceRecord[]): Plan {
  return {
    ...samplePlan(),
    retirementActionAnnualTaxFacts: { ownedNonRothIraAnnualFilingSourceRecords: records },
  };
}

test('the ids of filing sources belong to the ids that a plan uses', () => {
  const bare = completeAllocatorIdentityNamespace(samplePlan());
  const full = completeAllocatorIdentityNamespace(
    planWith(filingSource('b', 2023), filingSource('a', 2024)),
  );
  // Besides failing the test, the throw narrows both unions so that `reserved` can be read.
  if (bare.status === 'rejected' || full.status === 'rejected') throw new Error('rejected');
  const things = ['basis', 'check', 'deadline', 'evidence', 'form', 'record', 'rollovers', 'slip'];
  // The expected order is sorted by id although record b comes first in the plan, so this also
  // checks that the ids are sorted before they are added.
  expect([...full.reserved.difference(bare.reserved)]).toEqual(
    ['a', 'b'].flatMap((letter) => things.map((thing) => `${letter} ${thing}`)),
  );
});

/**
 * The expected issues leave out `detail` and `sourceKey`, which `toMatchObject` allows.
 */
const year = (sourceIndex: number) => ({ kind: 'duplicateOwnerYearSource', sourceIndex });
const id = (sourceIndex: number, identifier: string) => ({
  kind: 'duplicateSourceIdentifier',
  sourceIndex,
  identifier,
});

// In the last case record 2 takes the id `b form` from record 1, while records 0 and 1 share the
// year 2024. The issue of record 2 comes first because its year is 2023; record 1 then has two
// issues, ordered by kind. In the second case one record claims `a slip` as its record id and
// again for its contribution, which gives two equal issues.
test.each<[string, PlanOwnedNonRothIraAnnualFilingSourceRecord[], object[], string]>([
  [
    'two records of one year',
    [filingSource('a', 2024), filingSource('b', 2023), filingSource('c', 2024)],
    [year(0), year(2)],
    'duplicateOwnerYearSource',
  ],
  [
    'a record that uses one id twice',
    [filingSource('a', 2024, 'a slip')],
    [id(0, 'a slip'), id(0, 'a slip')],
    'duplicateSourceIdentifier',
  ],
  [
    'both, the earlier year first',
    [filingSource('a', 2024), filingSource('b', 2024), filingSource('c', 2023, 'b form')],
    [id(2, 'b form'), year(0), year(1), id(1, 'b form')],
    'duplicateOwnerYearSource, duplicateSourceIdentifier',
  ],
])('no identity is given against %s', (_, records, issues, kinds) => {
  const plan = planWith(...records);
  const reservation = reservePlanOwnedNonRothIraAnnualFilingSourceIdentifiers(plan);
  expect(reservation).toMatchObject({ status: 'rejected', issues });

  // The withdrawal must pass the checks of the intent, or its issues would be returned before the
  // plan's ids are looked at. Its only source therefore supplies the full 500.
  const withdrawal = {
    kind: 'ordinaryWithdrawal',
    year: 2030,
    executionSequence: 1,
    requestedAmount: 500,
    personId: 'ann',
    provenance: { source: 'manual' },
    sourceAllocations: [{ sourceAccountId: 'ira', requestedAmount: 500 }],
    purpose: { kind: 'spending' },
  };
  // However many records clash, the allocation returns one issue, in which each kind is named
  // once.
  expect(allocateRetirementActionCandidateIdentity(plan, withdrawal)).toEqual({
    status: 'blocked',
    request: null,
    issues: [
      {
        kind: 'ambiguousIdentity',
        field: 'plan.retirementActionAnnualTaxFacts.ownedNonRothIraAnnualFilingSourceRecords',
        reason: null,
        detail: `The Plan's annual filing-source records are rejected without precedence (${kinds}), so the identifiers they claim cannot be proven and no identity may be allocated against them.`,
      },
    ],
  });
});
