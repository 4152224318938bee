import { expect, test } from 'vitest';
import type { Account } from '#engine/model/plan.ts';
import type { DollarMode } from '#engine/projection/dollarBasis.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { projectPlan } from '#engine/projection/projectPlan.ts';
import { makeAccount } from '../../editor/accounts/accountDefaults.ts';
import { exampleOf } from '../../examples/testing/exampleOf.ts';
import { fireLeads } from './resultsFacts.ts';
import {
  buildExpenseRows,
  buildFundingRows,
  buildIncomeRows,
  buildResultsRows,
} from './resultsRows.ts';

const plan = exampleOf('example-couple');
const view = projectPlan(plan, { startYear: EXAMPLE_FIXED_YEAR });

test.each([
  ['balances', (mode: DollarMode) => buildResultsRows(view, plan, mode)],
  ['income', (mode: DollarMode) => buildIncomeRows(view, mode)],
  ['expenses', (mode: DollarMode) => buildExpenseRows(view, mode)],
])('every amount in the chart of %s follows the dollars of the page', (_, build) => {
  const today = build('today').map((row) => Object.values(row));
  const nominal = build('nominal').map((row) => Object.values(row));
  for (const [index, [year, ...amounts]] of today.entries()) {
    const factor = view.basis.factors[index] ?? Number.NaN;
    const inflated = amounts.map((amount) => expect.closeTo((amount ?? 0) * factor, 4));
    expect(nominal[index]).toEqual([year, ...inflated]);
  }
});

test('the year of a sale shows what the sale pays for, and nothing unpaid', () => {
  const saleYear = EXAMPLE_FIXED_YEAR + 15;
  const sale = { value: 900_000, costBasis: 900_000, plannedSaleYear: saleYear };
  const home = { ...makeAccount('property', '', EXAMPLE_FIXED_YEAR), ...sale };
  const selling = { ...plan, accounts: [...plan.accounts, home as Account] };
  const rows = buildFundingRows(projectPlan(selling, { startYear: EXAMPLE_FIXED_YEAR }), 'today');
  expect(rows.filter(({ property }) => property > 0.5)).toMatchObject([
    { year: saleYear, unpaid: 0 },
  ]);
  for (const { available, property, unpaid, needed } of rows) {
    expect(available + property + unpaid).toBeGreaterThan(needed - 0.5);
  }
});

test('the way to independence leads for whoever still works, five years or more', () => {
  const retiringIn = (years: number | null) => ({
    ...plan,
    household: {
      ...plan.household,
      people: plan.household.people.map((person) => ({
        ...person,
        retirementAge:
          years === null ? null : EXAMPLE_FIXED_YEAR + years - Number(person.dob.slice(0, 4)),
      })),
    },
  });
  expect([4, 5, null].map((years) => fireLeads(retiringIn(years), view))).toEqual([
    false,
    true,
    true,
  ]);
  const idle = { ...view, result: { ...view.result, years: view.result.years.slice(10) } };
  expect(fireLeads(retiringIn(null), idle)).toBe(false);
});
