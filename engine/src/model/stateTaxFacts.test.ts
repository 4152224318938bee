/*
 * Checks that evidence for state taxes passes through the plan schema without loss or change. The
 * first test covers the lists that are filled in when missing and those that stay missing. The
 * second sends one row of each kind through the parser, and the last makes sure that a health
 * savings account row without a state is refused at the right place.
 */
import { expect, it } from 'vitest';
import { stateTaxPlanFactsSchema } from './stateTaxFacts.ts';

const provenance = { source: 'Ann', asOf: '2025-02-01' };
/**
 * The three lists that parsing adds when they are missing. The other four have no default.
 */
const lists = { householdYearFacts: [], hsaYearEvidence: [], iraBasisYearEvidence: [] };
/**
 * The lower-case `nj` must be accepted and come back in lower case, since the tests compare the
 * output with this input.
 */
const hsaYear = { taxYear: 2024, accountId: 'hsa', ownerPersonId: 'ann', state: 'nj', provenance };

it('keeps an empty list, which may certify that there was none, apart from no list', () => {
  expect(stateTaxPlanFactsSchema.parse({})).toEqual(lists);
  // Here the empty `qcdEventEvidence` goes with `qcd: 'complete'` for the year, so together they
  // can say that no such gift was made. Without the list, the same row would have nothing to
  // certify.
  const certified = {
    ...lists,
    annualEvidenceCompleteness: [{ taxYear: 2024, state: 'NJ', qcd: 'complete', provenance }],
    qcdEventEvidence: [],
  };
  expect(stateTaxPlanFactsSchema.parse(certified)).toEqual(certified);
});

it('accepts evidence of every kind as it was given', () => {
  const event = { eventId: 'event', taxYear: 2024, accountId: 'ira', provenance };
  // The amounts within the health savings account row differ from each other, so a swapped or lost
  // field shows up. `realizedGains` and `exemptObligationAdjustment` are negative because those
  // two accept a sign. The shares of 1 for NJ and 0.5 for PA add up to 1.5 and still parse: each
  // is held between 0 and 1, but their sum is not checked.
  const facts = {
    householdYearFacts: [{ year: 2024, exemptionTaxpayerCount: 0 }],
    hsaYearEvidence: [
      {
        ...hsaYear,
        employeePayrollContributions: 1,
        employeeDirectContributions: 2,
        afterTaxContributionsAlreadyInStateIncome: 3,
        grossDistributions: 4,
        nonqualifiedCashWithdrawals: 5,
        stateBasisConsumed: 6,
        stateBasisAfterYear: 0,
        activityCategoriesComplete: {
          contributions: true,
          earnings: true,
          dispositions: false,
          distributions: true,
          basis: true,
        },
        federalHsaDeduction: 7,
        employerContributionExcludedFederally: 8,
        employerContributionAlreadyInStateWages: 9,
        interest: 10,
        dividends: 11,
        realizedGains: -40,
        unrealizedAppreciation: 12,
        qualifiedCashWithdrawals: 13,
        nonqualifiedDistributionFederalAmount: 14,
        stateBasisBeforeYear: 15,
        documentedOtherStateTaxed401aBasis: 16,
        njAssetDispositions: [{ proceeds: 17, njLotBasis: 18 }],
        californiaAssetDispositions: [{ proceeds: 19, californiaLotBasis: 20 }],
        annualActivityComplete: false,
      },
    ],
    iraBasisYearEvidence: [
      {
        taxYear: 2024,
        ownerPersonId: 'ann',
        state: 'NJ',
        accountId: 'ira',
        unrecoveredStateBasis: 1,
        annualDistributionsComplete: true,
        fullLiquidation: false,
        yearEndAccountValue: 2,
        distributionsDuringYear: 3,
        postYearContributionsThroughFilingDeadline: 4,
        exemptObligationAdjustment: -5,
        provenance,
      },
    ],
    annualEvidenceCompleteness: [
      {
        taxYear: 2024,
        state: 'NJ',
        hsa: 'complete',
        qcd: 'unknown',
        iraBasis: 'complete',
        provenance,
      },
    ],
    retirementDistributionEvidence: [
      {
        ...event,
        sourceOwnerPersonId: 'ben',
        recipientPersonId: 'ann',
        distributionDate: '2024-05-01',
        source: 'militarySurvivor',
        federallyIncludedAmount: 1000,
        eligibility: { survivorSpouse: true },
        stateAllocation: [
          { state: 'NJ', fraction: 1 },
          { state: 'PA', fraction: 0.5 },
        ],
      },
    ],
    qcdEventEvidence: [
      {
        ...event,
        ownerPersonId: 'ann',
        transferDate: '2024-06-01',
        transactionKind: 'directQcd',
        grossIraDistribution: 100,
        directCharityTransfer: 100,
        federalExcludedAmount: 100,
        federalTaxableAmount: 0,
        federalBasisAllocated: 0,
        residency: 'unknown',
        directTransfer: true,
        kansasCoveredCharitableCreditClaimed: false,
        stateAllocation: [],
      },
    ],
    basisPoolEvidence: [{ ...hsaYear, kind: 'hsa', openingBasis: 0, additions: 1 }],
  };
  expect(stateTaxPlanFactsSchema.parse(facts)).toEqual(facts);
});

it('refuses the basis of an account for no state in particular', () => {
  // Takes `state` out of the row and leaves all else valid, so nothing but the missing key can
  // cause an issue.
  const { state, ...anywhere } = hsaYear;
  const { error } = stateTaxPlanFactsSchema.safeParse({ hsaYearEvidence: [anywhere] });
  // Exactly one issue is expected, at the `state` of row 0. If parsing succeeded, `error` would be
  // undefined and the comparison would fail too.
  expect(error?.issues.map(({ path }) => path)).toEqual([['hsaYearEvidence', 0, 'state']]);
});
