import { expect, test } from 'vitest';
import type { NjIraOwnerPool } from '../../../hsaAndNjIraYearFacts.ts';
import { knownAmount, unknownAmount } from '../../../knownMoney.ts';
import type { RetirementDistributionFact } from '../../../retirementDistributionFacts.ts';
import { inYear } from '../../records/byYear.ts';
import { recordOf, reliefAndWarnings, retirementRelief } from '../../testing/retirementRelief.ts';
import { coupleIn2026, distribution } from '../../testing/stateTaxYear.ts';
import { NEW_JERSEY_PENSION_EXCLUSION } from './figures.ts';
import { newJerseyWorksheetCTaxableAmount } from './iraBasis.ts';
import { newJerseyPensionExclusion, newJerseyPensionPayments } from './steps.ts';

test('military pensions are exempt at any age; nobody takes an unknown one for military', () => {
  const rows = [
    distribution({
      sourceKind: 'militaryRetirement',
      federallyIncludedAmount: 40_000,
      recipientAgeYears: 45,
    }),
    distribution({ sourceKind: 'unknownPublic', federallyIncludedAmount: 10_000 }),
  ];
  expect(retirementRelief(recordOf('NJ'), rows)).toEqual([40_000, 'nj-military-unknown-public']);
});

test.each<[string, Partial<RetirementDistributionFact>, (number | string)[]]>([
  ['old enough', { recipientAgeYears: 62 }, [10_000, 10_000]],
  ['too young', { recipientAgeYears: 61 }, [10_000, 0]],
  ['disabled', { recipientAgeYears: 50, recipientDisabled: true }, [10_000, 10_000]],
  ['of unknown age', { recipientAgeKnown: false }, [10_000, 0, 'nj-pension-recipient-age-unknown']],
  ['of a railroad', { sourceKind: 'railroadTier2' }, [0, 0]],
])('payments and qualifying payments of a recipient %s', (_, facts, expected) => {
  const rows = [distribution({ federallyIncludedAmount: 10_000, ...facts })];
  const { payments, qualifyingPayments, warnings } = newJerseyPensionPayments(
    62,
    coupleIn2026,
    rows,
  );
  expect([payments, qualifyingPayments, ...warnings.map(({ code }) => code)]).toEqual(expected);
});

// N.J.S.A. 54A:6-10, a joint return with pensions of 120,000, of which 80,000 qualify.
test.each([
  [100_000, 80_000],
  [100_001, 60_000],
  [125_001, 30_000],
  [150_000, 30_000],
  [150_001, 0],
])('a gross income of %i excludes %i', (grossIncome, excluded) => {
  const config = inYear(NEW_JERSEY_PENSION_EXCLUSION, 2026);
  const facts = { config, married: true, qualifyingPayments: 80_000, payments: 120_000 };
  expect(reliefAndWarnings(newJerseyPensionExclusion({ ...facts, grossIncome }))).toEqual([
    excluded,
  ]);
});

const pool: NjIraOwnerPool = {
  ownerPersonId: 'ann',
  december31IraValue: 100_000,
  allAnnualDistributions: 20_000,
  unrecoveredNjTaxedContributions: knownAmount(12_000),
};

test.each<[string, Partial<NjIraOwnerPool>, (number | string | undefined)[]]>([
  ['recovers its share of the basis', {}, [9_000, 1_000]],
  [
    'taxes nothing where all was taxed before',
    { unrecoveredNjTaxedContributions: knownAmount(120_000) },
    [0, 10_000],
  ],
  [
    'refuses more basis than value',
    { unrecoveredNjTaxedContributions: knownAmount(120_001) },
    [undefined, undefined, 'nj-qcd-pool-inconsistent'],
  ],
  [
    'refuses an unknown basis',
    { unrecoveredNjTaxedContributions: unknownAmount() },
    [undefined, undefined, 'nj-qcd-basis-unknown'],
  ],
  [
    'recovers all that is left at the end',
    { december31IraValue: 0, fullLiquidation: true },
    [4_000, 6_000],
  ],
  [
    'refuses an end with something left',
    { december31IraValue: 5, fullLiquidation: true },
    [undefined, undefined, 'nj-ira-liquidation-inconsistent'],
  ],
  [
    'refuses more than the year distributed',
    { allAnnualDistributions: 9_000 },
    [undefined, undefined, 'nj-qcd-pool-inconsistent'],
  ],
  [
    'refuses figures that do not reconcile',
    { annualInputsComplete: false },
    [undefined, undefined, 'nj-ira-annual-inputs-incomplete'],
  ],
])('worksheet C %s', (_, facts, expected) => {
  const worksheet = newJerseyWorksheetCTaxableAmount({
    pool: { ...pool, ...facts },
    correspondingGrossDistributions: 10_000,
  });
  const { stateTaxableIraAmount, basisRecovered, warnings } = worksheet;
  expect([stateTaxableIraAmount, basisRecovered, ...warnings.map(({ code }) => code)]).toEqual(
    expected,
  );
});
