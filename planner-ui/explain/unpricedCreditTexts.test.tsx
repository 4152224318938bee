import { expect, test } from 'vitest';
import type { AcaSupportCode } from '#engine/projection/annualPass/healthcare/marketplaceSupportCodes.ts';
import type { YearResult } from '#engine/projection/yearResult.ts';
import {
  guardrailPreviewUnpricedCreditRefusal,
  unpricedCreditSentence,
  unpricedCreditSpendingNote,
  unpricedCreditYearsText,
} from './unpricedCreditTexts.ts';

const acaYearsRemoved = [{ edit: 'partnerAdded' as const, years: [2028] }];
const BY_PARTNER = 'the credit details were removed by adding a partner';
const POOR = 'income is below the poverty line';
const MISSING = 'the credit details are not entered';

test.each<[readonly number[], readonly string[], string]>([
  [[2027], [], 'in 2027: something it depends on is not known.'],
  // Leaves out codes such as `actionable`, which do not say why a credit has no price.
  [[2027], ['actionable', 'missing-year-contract'], `in 2027: ${MISSING}.`],
  [
    [2028, 2028],
    ['missing-year-contract', 'below-100-fpl-exception-unsupported'],
    `in 2028: ${BY_PARTNER} and ${POOR}.`,
  ],
  [[2028, 2027], ['below-100-fpl-exception-unsupported'], `in 2027 and 2028: ${POOR}.`],
  [
    [2027, 2028],
    ['missing-year-contract'],
    `in 2027 and 2028. In each of those years, at least one of these applies: ${MISSING}; ${BY_PARTNER}.`,
  ],
])('tells of %j with %j', (years, codes, expected) => {
  expect(unpricedCreditSentence(years, codes, { acaYearsRemoved })).toBe(
    `The premium tax credit isn't counted ${expected}`,
  );
});

test('puts years of one reason together', () => {
  const missing = { reasons: ['missing-year-contract', 'tax-exempt-interest-plan-derived'] };
  const years = [2029, 2028, 2027].map((year) => ({ year, ...missing }));
  expect(unpricedCreditYearsText(years, { acaYearsRemoved })).toBe(
    `2027 and 2029 (${MISSING}); 2028 (${BY_PARTNER})`,
  );
});

test('a spending answer says which way it errs', () => {
  const noteOf = (years: readonly number[], direction: 'conservative' | 'uncertain') =>
    unpricedCreditSpendingNote(
      {
        acaGrossPremiumYears: years,
        acaGrossPremiumReasons: ['below-100-fpl-exception-unsupported'],
        acaGrossPremiumDirection: direction,
      },
      true,
    );
  expect(noteOf([], 'conservative')).toBeNull();
  expect(noteOf([2027], 'conservative')).toMatch(
    /in that year; if you receive a credit then, you would likely be able to spend somewhat more/,
  );
  expect(noteOf([2027, 2028], 'uncertain')).toMatch(/in those years; a credit then could move /);
});

test('guardrails have no preview while a year of either plan has no price', () => {
  const yearWith = (year: number, ...supportCodes: AcaSupportCode[]) => {
    const readiness = supportCodes.length > 0 ? 'nonActionable' : 'actionable';
    return { year, aca: { readiness, supportCodes } as unknown as NonNullable<YearResult['aca']> };
  };
  const priced = [yearWith(2026), { year: 2027 }];
  expect(guardrailPreviewUnpricedCreditRefusal(priced, priced)).toBeNull();
  const unpriced = [
    yearWith(2028, 'below-100-fpl-exception-unsupported'),
    yearWith(2029, 'missing-year-contract'),
  ];
  // `acaYearsRemoved` concerns 2028, but only 2029 lacks its credit details.
  expect(guardrailPreviewUnpricedCreditRefusal(priced, unpriced, { acaYearsRemoved })).toContain(
    `isn't counted in 2028 and 2029. In each of those years, at least one of these applies: ${POOR}; ${MISSING}. Guardrail`,
  );
});
