/*
 * Checks the bracket and IRMAA sections against figures worked out by hand. A helper runs the real
 * federal calculation for a single filer of 2026, so the year and its tax return agree until a
 * test alters one of them. The first tests follow income through the brackets; the later ones make
 * figures contradict each other and expect a refusal.
 */
import { expect, test } from 'vitest';
import { computeFederalTax } from '../../tax/federalIncomeTax.ts';
import {
  buildBracketSection,
  buildIrmaaSection,
  type ProposalYear,
} from './opportunitySections.ts';
import { changedAt } from './testing/changedAt.ts';

/**
 * Headroom and AMT are taken from the same return that is attached, because the bracket section
 * compares them. The overrides are spread last so that they win over the defaults.
 */
function yearWith(ordinaryIncome: number, irmaa: Partial<ProposalYear> = {}): ProposalYear {
  const input = {
    year: 2026,
    filingStatus: 'single',
    ordinaryIncome,
    capitalGains: 0,
    ssBenefits: 0,
    peopleAged65Plus: 0,
  } as const;
  const detail = computeFederalTax(input);
  return {
    year: 2026,
    filingStatus: 'single',
    magi: detail.magi,
    tax: detail.totalTax,
    irmaaTier: 0,
    irmaaSurcharge: 0,
    amt: detail.alternativeMinimumTax,
    ltcgZeroHeadroom: detail.zeroRateLtcgHeadroom,
    advisoryFederalTax: { input, detail },
    ...irmaa,
  };
}

// The standard deduction of 16,100 and the brackets of Rev. Proc. 2025-32.
test.each([
  [0, 0, 10, 12_400, 0],
  [28_500, 12_400, 12, 50_400, 12],
  [66_450, 50_350, 12, 50_400, 17],
  [1_000_000, 983_900, 37, null, 37],
])(
  'of an income of %d, %d are taxed at %d % up to %d',
  (income, taxed, rate, ceiling, marginal) => {
    // The input names no tax-exempt interest, which counts as 0 and so agrees with the 0 passed
    // here.
    const section = buildBracketSection(yearWith(income), 0);
    expect(section).toMatchObject({
      ordinaryTaxable: taxed,
      statutoryRatePct: rate,
      bracketCeiling: ceiling,
      ordinarySpaceRemaining: ceiling === null ? null : ceiling - taxed,
    });
    // An income of 66,450 leaves 50,350 taxable. Of 100 dollars more, 50 are taxed at 12 % and 50
    // at 22 %, which is 6 + 11 = 17. At an income of 0 the deduction absorbs the whole 100.
    expect(section?.federalIncomeTaxMarginalRatePct).toBeCloseTo(marginal, 6);
  },
);

test('a federal return that does not come out the same again is refused', () => {
  const year = yearWith(50_000);
  // Only the AGI changes, which no direct comparison looks at, so the recalculation has to notice
  // it.
  const changed = changedAt(year, 'advisoryFederalTax.detail.agi', 49_999);
  expect(() => buildBracketSection(changed, 0)).toThrow(
    'buildTaxOpportunityView: advisoryFederalTax detail drifted for year 2026',
  );
  expect(() => buildBracketSection({ ...year, amt: 1 }, 0)).toThrow(
    'does not match YearResult amt',
  );
  expect(() => buildBracketSection(year, 1)).toThrow('taxExemptInterest does not match comparison');
});

const reading = (irmaaLookbackMagi: number, irmaaNextTierThreshold: number | null) => ({
  irmaaLookbackMagi,
  irmaaLookbackMagiSource: 'projected' as const,
  irmaaLookbackMagiYear: 2024,
  irmaaNextTierThreshold,
});

test('the way to the next tier ends at its threshold, and no tier follows the last', () => {
  const section = (irmaa: Partial<ProposalYear>, tier = 0) =>
    buildIrmaaSection(yearWith(0, irmaa), tier);
  // An income exactly at the threshold is still allowed; one dollar more is refused below.
  expect(section(reading(109_000, 109_000))?.distanceToNextTier).toBe(0);
  expect(section(reading(900_000, null), 5)).toMatchObject({ tier: 5, distanceToNextTier: null });
  expect(section({})).toBe(null);
  expect(() => section(reading(109_001, 109_000))).toThrow(
    'buildTaxOpportunityView: year 2026 irmaaLookbackMagi must not exceed irmaaNextTierThreshold',
  );
  expect(() => section(reading(0, 109_000), 5)).toThrow('requires tier below top');
});
