/*
 * Checks which unknown facts the card lists as filled in by defaults, namely tax bases and
 * retirement dates. The shared accounts, properties and wages leave such facts out on purpose, and
 * the plans combine them so that the gap matters to the projection. The last test covers the
 * opposite, where a fact is known or has no effect.
 */
import { expect, test } from 'vitest';
import { ANN } from '../../projection/simulate/testing/projected.ts';
import { screened } from '../testing/screened.ts';
import { missingDataBasis } from './missingDataBasis.ts';

/**
 * No basis is set here, which is the gap that the tests look for. A test that needs a known basis
 * adds it.
 */
const account = (id: string, type: string, kind: string, balance = 100_000) => ({
  id,
  name: id,
  type,
  kind,
  balance,
  annualContribution: 0,
});
/**
 * The cabin has a sale year but neither a cost basis nor expected proceeds.
 */
const cabin = {
  id: 'cabin',
  name: 'Cabin',
  type: 'property',
  value: 200_000,
  plannedSaleYear: 2030,
  expectedNetProceeds: null,
};
const home = { ...cabin, id: 'home', name: 'Home', primaryResidence: true };
/**
 * The amount is part of the id, so two wages of one person stay distinct as long as their amounts
 * differ.
 */
const wages = (annualGross: number) => ({
  type: 'wages',
  id: `wages-${annualGross}`,
  personId: 'ann',
  annualGross,
  endAge: null,
  realGrowthPct: 0,
});
/**
 * Ann has two wages without an end, yet the table expects a single entry about work that goes on:
 * the gap is told once for her, not once per wage.
 */
const worksOn = {
  household: { people: [{ ...ANN, retirementAge: null }] },
  incomes: [wages(80_000), wages(20_000)],
};
/**
 * Born in 1980, she is 46 in 2026. At that age the tax on a Roth withdrawal depends on what was
 * paid in, so the missing basis matters.
 */
const young = { people: [{ ...ANN, dob: '1980-05-10' }] };
const spends = { baseAnnual: 30_000 };

// The labels are compared as whole lists, so an extra, missing or reordered entry fails. A home
// with expected proceeds is listed by those proceeds, while one with a selling cost is listed by
// its sale year.
test.each<[string, Record<string, object>, string, string[]]>([
  [
    'an IRA that pays for her life',
    { accounts: [account('IRA', 'traditional', 'ira', 900_000)], expenses: spends },
    'tax-basis',
    ['IRA taxable character from assumed-zero basis (distributions)', 'IRA opening balance'],
  ],
  [
    'Roth accounts that she spends at 46',
    {
      accounts: [account('Roth', 'roth', 'ira'), account('Plan', 'roth', 'employer')],
      household: young,
      expenses: spends,
    },
    'tax-basis',
    ['Roth owner-pool', 'Roth opening', 'Plan basis-sensitive', 'Plan opening'],
  ],
  [
    'a cabin and a home to be sold',
    { accounts: [cabin, { ...home, expectedNetProceeds: 150_000 }] },
    'tax-basis',
    [
      'Cabin opening property value (no sale tax is modeled',
      'Cabin planned sale year',
      'Home expected net proceeds (without a cost basis, proceeds',
      'Home opening property value',
    ],
  ],
  [
    'a home that costs to sell',
    { accounts: [{ ...home, sellingCostPct: 6 }] },
    'tax-basis',
    ['Home opening property value (no sale tax', 'Home planned sale year'],
  ],
  ['work without an end', worksOn, 'retirement-date', ['Ann age at', 'Ann continuing open-ended']],
])('%s', (_, sections, facts, labels) => {
  const card = missingDataBasis.screen(screened(sections));
  expect(card?.title).toBe(`Some ${facts} facts use planning defaults`);
  expect(card?.evidence.map(({ label }) => label)).toEqual(
    labels.map((label) => expect.stringContaining(label)),
  );
});

// The two properties give two entries each and Ann's work gives two more, six in all. The fifth
// label carries the note about the one left out.
test('of many gaps five are shown, and the others counted', () => {
  const card = missingDataBasis.screen(screened({ accounts: [cabin, home], ...worksOn }));
  expect(card?.title).toBe('Some tax-basis and retirement-date facts use planning defaults');
  expect(card?.evidence).toHaveLength(5);
  expect(card?.evidence[4]?.label).toMatch(/continue for life\)\.\.\.\(1 more not shown\)$/);
});

// A basis of 0 that is stated counts as known, unlike one that is absent. The Roth account is not
// drawn on while the IRA pays, and the cabin is not sold, so their missing bases change nothing.
test('what is known, or changes nothing, is not asked for', () => {
  const known = { ...account('IRA', 'traditional', 'ira', 900_000), nondeductibleBasis: 0 };
  const idle = account('Roth', 'roth', 'ira');
  const kept = { ...cabin, plannedSaleYear: null };
  const ctx = screened({ accounts: [known, idle, kept], expenses: spends });
  expect(missingDataBasis.screen(ctx)).toBeNull();
});
