import { expect, it } from 'vitest';
import { stateTaxPlanFactsSchema } from './stateTaxFacts.ts';

const provenance = { source: 'Ann', asOf: '2025-02-01' };
const lists = { householdYearFacts: [], hsaYearEvidence: [], iraBasisYearEvidence: [] };
const hsaYear = { taxYear: 2024, accountId: 'hsa', ownerPersonId: 'ann', state: 'nj', provenance };

it('keeps an empty list, which may certify that there was none, apart from no list', () => {
  expect(stateTaxPlanFactsSchema.parse({})).toEqual(lists);
  const certified = {
    ...lists,
    annualEvidenceCompleteness: [{ taxYear: 2024, state: 'NJ', qcd: 'complete', provenance }],
    qcdEventEvidence: [],
  };
  expect(stateTaxPlanFactsSchema.parse(certified)).toEqual(certified);
});

it('accepts evidence of every kind as it was given', () => {
  const event = { eventId: 'event', taxYear: 2024, accountId: 'ira', provenance };
  const facts = {
    householdYearFacts: [{ year: 2024, exemptionTaxpayerCount: 0 }],
    hsaYearEvidence: [{ ...hsaYear, stateBasisAfterYear: 0, realizedGains: -40 }],
    iraBasisYearEvidence: [{ taxYear: 2024, ownerPersonId: 'ann', state: 'NJ', provenance }],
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
        transactionKind: 'directQcd',
        grossIraDistribution: 100,
        directCharityTransfer: 100,
        federalExcludedAmount: 100,
        federalTaxableAmount: 0,
        federalBasisAllocated: 0,
        residency: 'unknown',
        directTransfer: true,
      },
    ],
    basisPoolEvidence: [{ ...hsaYear, kind: 'hsa', openingBasis: 0 }],
  };
  expect(stateTaxPlanFactsSchema.parse(facts)).toEqual(facts);
});

it('refuses the basis of an account for no state in particular', () => {
  const { state, ...anywhere } = hsaYear;
  const { error } = stateTaxPlanFactsSchema.safeParse({ hsaYearEvidence: [anywhere] });
  expect(error?.issues.map(({ path }) => path)).toEqual([['hsaYearEvidence', 0, 'state']]);
});
