/*
 * Checks how a year's foreign income add-back is resolved from the plan's general entry, the
 * marketplace contract and the separate investment income entry. Fixtures for the entry states go
 * through `resolve`, which builds just enough of a year for the resolver. The first table pins
 * down the broad result, the second the investment income result and the support of the whole
 * year.
 */
import { expect, test } from 'vitest';
import { type FederalTaxFactsYear, resolveAnnualFederalTaxFacts } from './federalTaxFacts.ts';

const provenance = (sourceKind: string) => ({ sourceKind, acquisition: 'manual' });
const KNOWN = {
  state: 'known',
  amount: 12_000,
  provenance: provenance('taxProfessionalWorkpaper'),
};
const NONE = { state: 'notApplicable', amount: null, provenance: provenance('userAttestation') };
const UNKNOWN = { state: 'unknown', amount: null, provenance: provenance('unresolvedSource') };
/**
 * Sets the eligibility flag together with the contract, because the resolver ignores a contract
 * without it.
 */
const contract = (state: string, amount: number | null = null) => ({
  acaContract: { foreignExclusionAddback: { state, amount } },
  acaGeneralTaxCompatibilityEligible: true,
});

/**
 * A null `broad` leaves out the whole row, so `niit` is dropped with it and both entries count as
 * missing.
 */
function resolve(broad: object | null, niit: object | null, aca: object = {}) {
  const row = { year: 2026, foreignExclusionAddback: broad, niitSection911A1NetAddback: niit };
  return resolveAnnualFederalTaxFacts({
    year: 2026,
    annualFederalTaxFacts: { foreignIncomeAdjustments: broad ? [row] : [] },
    acaContract: null,
    acaGeneralTaxCompatibilityEligible: false,
    ...aca,
  } as unknown as FederalTaxFactsYear);
}

test.each([
  ['nothing is said', null, {}, 0, 0, 'legacyZeroFallback', 'approximate'],
  ['the plan knows', KNOWN, {}, 12_000, 12_000, 'generalKnown', 'characterized'],
  [
    'both agree',
    KNOWN,
    contract('known', 12_000),
    12_000,
    12_000,
    'generalAndAcaAgree',
    'characterized',
  ],
  [
    'they differ, and each is used where it belongs',
    KNOWN,
    contract('known', 10_000),
    12_000,
    10_000,
    'generalAndAcaConflictSourceLocal',
    'nonActionable',
  ],
  [
    'nothing and zero agree',
    NONE,
    contract('known', 0),
    0,
    0,
    'generalAndAcaAgree',
    'characterized',
  ],
  [
    'only the contract knows',
    UNKNOWN,
    contract('known', 7_000),
    7_000,
    7_000,
    'activeAcaKnown',
    'characterized',
  ],
  [
    'a contract without a credit says nothing',
    UNKNOWN,
    { ...contract('known', 7_000), acaGeneralTaxCompatibilityEligible: false },
    0,
    0,
    'explicitUnknownFallback',
    'nonActionable',
  ],
])('%s', (_, broad, aca, general, marketplace, broadTreatment, broadSupport) => {
  expect(resolve(broad, NONE, aca).broad).toMatchObject({
    generalFederalAmount: general,
    acaHouseholdMagiAmount: marketplace,
    broadTreatment,
    broadSupport,
  });
});

// The broad entry is 12,000 in each row, so an unknown investment income entry takes over that
// amount, while one that does not apply gives 0.
test.each([
  [KNOWN, 12_000, 'exactProvided', 'characterized'],
  [NONE, 0, 'notApplicable', 'characterized'],
  [UNKNOWN, 12_000, 'explicitUnknownFallback', 'nonActionable'],
])('investment income adds back its own amount, or the broad one', (niit, amount, how, support) => {
  const { niit: resolved, federalTaxSupport } = resolve(KNOWN, niit);
  expect(resolved).toMatchObject({ resolvedAmount: amount, niitTreatment: how });
  // The broad result is 'characterized' in these rows, so the year's support is that of the
  // investment income entry.
  expect(federalTaxSupport).toBe(support);
});
