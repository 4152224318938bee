/*
 * Checks the card for an income just above a Medicare surcharge threshold, and the smaller Roth
 * conversion that it proposes. The plans let a 2026 conversion make up the income, whose effect on
 * premiums shows two years later, in 2028. Some tests stop at screening, which computes a cut;
 * others run the preview, which tries that cut on the projection and may enlarge or refuse it.
 */
import '../../params/testing/lawKnownIn2026.ts';
import { expect, test } from 'vitest';
import type { UsdCents } from '../../model/fieldKinds.ts';
import { ANN } from '../../projection/simulate/testing/projected.ts';
import type { YearResult } from '../../projection/yearResult.ts';
import { previewed, screened } from '../testing/screened.ts';
import { irmaaTierEdge } from './irmaaTierEdge.ts';

const ira = {
  id: 'ira',
  type: 'traditional',
  kind: 'ira',
  balance: 800_000,
  annualContribution: 0,
};
/**
 * The Roth account starts empty but has to exist, since a conversion needs an account to go to.
 */
const roth = { ...ira, id: 'roth', type: 'roth', balance: 0 };
const cash = { id: 'cash', type: 'cash', balance: 500_000, annualContribution: 0 };

/** Ann converts `amount` in 2026. A single person pays a surcharge above an income of 109,000. */
const converting = (amount: number, changes: Record<string, object> = {}) =>
  screened({
    accounts: [cash, ira, roth],
    strategies: {
      rothConversion: {
        mode: 'manual',
        conversions: [
          { year: 2026, amount },
          { year: 2028, amount: 50_000 },
        ],
      },
    },
    ...changes,
  });

// The income of 110,000 is 1,000 over the threshold. With the clearance of 250 the cut is 1,250,
// which leaves 108,750, and the conversion of 2028 must come through unchanged.
test('a conversion just over a tier is cut to save its surcharge', () => {
  const ctx = converting(110_000);
  const card = irmaaTierEdge.screen(ctx);
  expect(card?.evidence.map(({ value, year }) => [value, year])).toEqual([
    ['$110,000', 2026],
    ['$109,000', 2028],
    ['$1,000', 2026],
    ['$1,148', 2028],
  ]);
  const { action, evaluation } = previewed(irmaaTierEdge, ctx);
  expect(action).toMatchObject({
    patch: {
      strategies: {
        rothConversion: {
          conversions: [
            { year: 2026, amount: 108_750 },
            { year: 2028, amount: 50_000 },
          ],
        },
      },
    },
  });
  // Index 2 is 2028, the year whose premiums follow from the income of 2026.
  const premiumsOf = (years: readonly YearResult[]) => years[2]?.medicarePremiums ?? 0;
  const saved =
    premiumsOf(ctx.projection.result.years) - premiumsOf(evaluation.candidateResult.years);
  expect(saved).toBeCloseTo(card?.impact.endingAfterTaxEstateDelta ?? 0, 6);
});

// Half of the IRA is after-tax money, so 220,000 converted adds 110,000 of income. Cutting 1,250
// lowers the income by just 625, to 109,375, which is still over. The second try cuts 2,500 and
// reaches 108,750.
test('where a part of the IRA was taxed before, more is cut', () => {
  const accounts = [cash, { ...ira, nondeductibleBasis: 400_000 }, roth];
  const ctx = converting(220_000, { accounts });
  const { years } = previewed(irmaaTierEdge, ctx).evaluation.candidateResult;
  expect(ctx.projection.result.years[2]?.irmaaTier).toBe(1);
  expect(years[2]?.irmaaTier).toBe(0);
});

// Of the 440,000 requested, 220,000 is carried out, 2,000 over the couple's threshold of 218,000.
// The cut of 2,250 applies to what is carried out and leaves 217,750.
test('beside a spouse who cannot convert, no more is cut', () => {
  const ofBen = { ...ira, id: 'ben-ira', ownerPersonId: 'ben' };
  // Half of the amount is Ben's share. It is not converted, because he has no Roth IRA.
  const ctx = converting(440_000, {
    household: coupleTo(2040),
    accounts: [cash, ira, ofBen, roth],
  });
  const { years } = previewed(irmaaTierEdge, ctx).evaluation.candidateResult;
  expect(ctx.projection.result.years[0]?.rothConversion).toBeCloseTo(220_000, 2);
  expect(years[0]?.rothConversion).toBeCloseTo(217_750, 2);
  // If the patch requested just the amount that was carried out before, Ben's share would be taken
  // off a second time and this conversion would shrink well below the limit.
  expect(years[2]?.rothConversion).toBeGreaterThan(21_000);
});

// Spending draws on the same IRA that is converted. What is not converted stays there and is
// withdrawn and taxed in the same year, so the income does not fall. Screening still offers the
// preview, because it does not try the cut; evaluating does, and throws.
test('nothing is promised where the money would be withdrawn instead', () => {
  const accounts = [
    { ...ira, balance: 110_000 },
    { ...roth, balance: 500_000 },
  ];
  const ctx = converting(60_000, { accounts, expenses: { baseAnnual: 60_000 } });
  expect(irmaaTierEdge.screen(ctx)?.action.kind).toBe('preview-scenario');
  expect(() => irmaaTierEdge.evaluate(ctx)).toThrow('would be withdrawn instead');
});

test('conversions planned by name are left alone', () => {
  // The projection is taken apart so that its first year can be replaced by one with a named
  // conversion.
  const { projection, ...ctx } = converting(110_000);
  // The amount is in cents: 109,500 dollars of the 110,000 are named. The remaining 500 are less
  // than the cut of 1,250, so there is nothing to trim and the card just advises.
  const evidence = [{ executedAmount: 10_950_000 as UsdCents }];
  const [first, ...years] = projection.result.years;
  const named = { ...first, rothConversionActionExecution: { evidence } } as unknown as YearResult;
  const result = { ...projection.result, years: [named, ...years] };
  const card = irmaaTierEdge.screen({ ...ctx, projection: { ...projection, result } });
  expect(card?.action).toEqual({ kind: 'advisory' });
});

/**
 * Ben shares Ann's birth year of 1960, so his planning age makes `lastYear` the last year of his
 * life.
 */
const coupleTo = (lastYear: number) => ({
  filingStatus: 'marriedFilingJointly',
  people: [
    ANN,
    {
      ...ANN,
      id: 'ben',
      name: 'Ben',
      longevity: { planningAge: lastYear - 1960, source: 'manual' },
    },
  ],
});
/**
 * With the survivor form, a widow's premiums may follow another year's income than that of two
 * years before.
 */
const ssa44 = { survivorYears: true, retirementYears: false };
const healthcare = {
  pre65MonthlyPremiumPerPerson: 0,
  applyAcaCredit: false,
  medicareExtrasMonthlyPerPerson: 0,
  ssa44,
};

// If Ben lives to 2027, Ann is single in 2028 and the 2026 income is held against 109,000. If he
// lives to 2028, the couple's higher threshold applies and there is no card. With the form, the
// 2028 premiums no longer follow from 2026, so there is none either.
test('a widow is measured as the one that she will be', () => {
  const household = coupleTo(2027);
  expect(irmaaTierEdge.screen(converting(110_000, { household }))?.evidence[1]?.value).toBe(
    '$109,000',
  );
  expect(irmaaTierEdge.screen(converting(110_000, { household: coupleTo(2028) }))).toBeNull();
  const expenses = { healthcare };
  expect(irmaaTierEdge.screen(converting(110_000, { household, expenses }))).toBeNull();
});

// A card needs an income above 109,000 and at most 5,000 over it, so 109,000 and 114,001 fall just
// outside. Someone born in 1964 is 64 in 2028 and pays no premium yet.
test.each([
  ['the income is at the threshold', 109_000, ANN],
  ['it is far above', 114_001, ANN],
  ['nobody has Medicare yet', 110_000, { ...ANN, dob: '1964-05-10' }],
])('no card where %s', (_, amount, person) => {
  const ctx = converting(amount, { household: { people: [person] } });
  expect(irmaaTierEdge.screen(ctx)).toBeNull();
});
