/*
 * Screens small plans made of one cash account and one home. The first plan must yield a card and
 * a preview in which the money lasts longer; the table then alters the fact that should suppress
 * the card.
 */
import { expect, test } from 'vitest';
import { ANN } from '../../projection/simulate/testing/projected.ts';
import { previewed, screened } from '../testing/screened.ts';
import { hecmBuffer } from './hecmBuffer.ts';

const home = {
  id: 'home',
  name: 'Home',
  type: 'property',
  value: 400_000,
  plannedSaleYear: null,
  expectedNetProceeds: null,
  primaryResidence: true,
};
const savings = (balance: number) => ({ id: 'cash', type: 'cash', balance, annualContribution: 0 });

test('a home can pay on when the savings are gone', () => {
  const ctx = screened({ accounts: [savings(200_000), home], expenses: { baseAnnual: 20_000 } });
  expect(hecmBuffer.screen(ctx)).toMatchObject({
    rationale: expect.stringContaining('Home (~$400,000) rivals your $200,000 portfolio.'),
    evidence: [{ value: '$400,000' }, { value: '$200,000' }, { value: '66' }, {}],
  });
  expect(previewed(hecmBuffer, ctx).evaluation.deltas.moneyLastsYears).toBeGreaterThan(5);
});

/**
 * Ben counts as 61 in 2026 (2026 - 1965), one year short, although Ann at 66 would qualify alone.
 */
const younger = { ...ANN, id: 'ben', name: 'Ben', dob: '1965-02-02' };

test.each([
  ['one of a couple is 61', {}, 200_000, [ANN, younger]],
  ['the home will be sold', { plannedSaleYear: 2040 }, 200_000, [ANN]],
  ['it is no home to live in', { primaryResidence: false }, 200_000, [ANN]],
  ['it is little beside the savings', {}, 800_001, [ANN]],
  ['there are no savings', {}, 0, [ANN]],
])('no card where %s', (_, changes, balance, people) => {
  // The changes are spread last so that they override the home's fields. Savings of 800,001 are
  // just over twice the home's 400,000.
  const accounts = [savings(balance), { ...home, ...changes }];
  expect(hecmBuffer.screen(screened({ accounts, household: { people } }))).toBeNull();
});
