import { expect, test } from 'vitest';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { projectPlan } from '#engine/projection/projectPlan.ts';
import type { YearResult } from '#engine/projection/yearResult.ts';
import { EXAMPLE_PLANS } from '../../examples/examplePlans.ts';
import { exampleOf } from '../../examples/testing/exampleOf.ts';
import { buildLedgerCsv } from './ledgerCsv.ts';
import { readCsv } from './testing/readCsv.ts';

/** The number of columns for a plan without inherited IRAs. */
const FIXED_COLUMNS = 61;

test.each(EXAMPLE_PLANS.map(({ id, build }) => [id, build] as const))(
  'a spreadsheet reads a line of %s as a year',
  (_, build) => {
    const plan = build();
    const view = projectPlan(plan, { startYear: EXAMPLE_FIXED_YEAR });
    const inheritedIras = plan.accounts.filter((account) => 'inherited' in account).length;
    const [heads = [], ...lines] = readCsv(buildLedgerCsv(plan, view));
    expect(heads).toHaveLength(FIXED_COLUMNS + 6 * inheritedIras);
    expect(heads.at(-1)).toBe('Parameter figures');
    expect(lines.map((cells) => cells.length)).toEqual(view.result.years.map(() => heads.length));
    expect(lines.map(([year]) => year)).toEqual(view.result.years.map(({ year }) => `${year}`));
  },
);

test('rounds halves up, writes text as it is, and leaves blank what a year does not tell', () => {
  const plan = exampleOf('inherited-ira-beneficiary');
  const [year] = projectPlan(plan, { startYear: EXAMPLE_FIXED_YEAR }).result.years;
  const [evidence] = year?.inheritedAccounts ?? [];
  if (!year || !evidence) throw new Error('The example inherits nothing');
  const changed: YearResult = {
    ...year,
    magi: 2.5,
    netWorth: -2.5,
    expenses: { ...year.expenses, guardrailFactor: 1 },
    inheritedAccounts: [{ ...evidence, requiredAmount: 0.5 }],
  };
  const years = [changed, { ...year, inheritedAccounts: [] }];
  const [heads = [], first = [], second = []] = readCsv(
    buildLedgerCsv(plan, { result: { years } }),
  );
  const cell = (head: string) => first[heads.indexOf(head)];
  expect(cell('magi')).toBe('3');
  expect(cell('netWorth')).toBe('-2');
  expect(cell('guardrailFactor')).toBe('1.00');
  expect(cell(`inherited_${evidence.accountId}_requiredAmount`)).toBe('1');
  expect(second.slice(60, -1)).toEqual(Array(12).fill(''));
});
