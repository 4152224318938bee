/*
 * Runs the gate at the opening of 2026 for a surviving spouse who has elected nothing, with
 * distributions recorded for 2024, the year of death, and 2025. Only the kind of account differs
 * between the two tests.
 */
import { expect, test } from 'vitest';
import type { TraditionalAccount } from '../../model/balanceAccounts.ts';
import { inheritedIra } from '../inherited/testing/inheritedIra.ts';
import { gateSpousalElectionFromInheritedAccount } from './inheritedAccountElection.ts';

const provenance = { source: 'Custodian', asOf: '2026-01-05' };

/**
 * Observed on the deadline itself, which is the earliest day that lets a year count.
 */
const taken = (taxYear: number) => ({
  taxYear,
  requiredAmount: 4_000,
  distributedAmount: 4_000,
  observedAsOfDate: `${taxYear}-12-31`,
  legalDistributionDeadline: `${taxYear}-12-31`,
  provenance,
});

const gateOf = (kind: TraditionalAccount['kind']) => {
  const account = {
    type: 'traditional',
    kind,
    ownerPersonId: 'ann',
    inherited: inheritedIra(
      {
        edbCategory: 'surviving-spouse',
        spouseUnlimitedWithdrawalRight: true,
        spousalElectionFacts: {
          directSpouseNamedOnIra: 'verifiedYes',
          affirmativeElectionDate: null,
          nonRolloverContributionYears: [],
          provenance,
        },
      },
      {
        decedentId: 'ben',
        ownerDeathYear: 2024,
        ownerDeathDate: '2024-05-01',
        annualDistributionHistory: [taken(2024), taken(2025)],
      },
    ),
  } as TraditionalAccount;
  return gateSpousalElectionFromInheritedAccount({
    account,
    taxYear: 2026,
    determinationStage: 'openingOfTaxYear',
  });
};

// The row of 2024 is dropped and that of 2025 is kept, so the gate can evaluate instead of asking
// for facts.
test('what was taken in the year of death does not stand in the way of an answer', () => {
  expect(gateOf('ira')).toMatchObject({ status: 'evaluated', routeToOwnerTreatment: false });
});

// Null means that the question does not arise, unlike `missingFacts`.
test('no spouse can make an employer’s plan their own', () => {
  expect(gateOf('employer')).toBeNull();
});
