/*
 * Checks the cash flow model of a year in two ways. The example plans are projected in full, and
 * the drawn flows are compared with the figures of the projection. Small statements made by hand
 * then pin down the exact nodes, labels and CSV lines, which real plans would make hard to
 * foresee. The helpers household and use build those statements with just the fields these tests
 * need.
 */
import { expect, test } from 'vitest';
import { createEmptyPlan, type Plan } from '#engine/model/plan.ts';
import type { AnnualCashFlowStatement } from '#engine/projection/cashFlow/statement.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { projectPlan } from '#engine/projection/projectPlan.ts';
import { spendingWithTaxAndPenalties } from '#engine/projection/yearFigures.ts';
import type { YearResult } from '#engine/projection/yearResult.ts';
import { EXAMPLE_PLANS } from '../examples/examplePlans.ts';
import { serializeYearCashFlowDetailCsv } from './yearCashFlowCsv.ts';
import { buildYearCashFlowSankey } from './yearCashFlowModel.ts';
import type { YearCashFlowModel } from './yearCashFlowTypes.ts';

/**
 * Narrows the model to the case that has views; the cast in shown relies on the statement made by
 * hand being reconciled.
 */
type Ready = Extract<YearCashFlowModel, { kind: 'ready' }>;

const sum = (amounts: readonly number[]) => amounts.reduce((total, amount) => total + amount, 0);

test.each(EXAMPLE_PLANS.map(({ id, build }) => [id, build] as const))(
  'every year of %s flows as the ledger says, to the cent',
  (_, build) => {
    const plan = build();
    // A year without a cash flow statement gives no model to draw, as the last test shows, so the
    // projection is asked to capture it. The fixed start year keeps the run independent of today's
    // date.
    const options = { startYear: EXAMPLE_FIXED_YEAR, captureAnnualCashFlow: true };
    for (const year of projectPlan(plan, options).result.years) {
      const model = buildYearCashFlowSankey(plan, year);
      // Throws instead of skipping the year, and names the year and the reasons, since the test
      // title names just the plan.
      if (model.kind !== 'ready') throw new Error(`${year.year}: ${model.reasonCodes.join()}`);
      const { nodes, links } = model.views.cashFlow;
      // Without a hub this is 0, and the comparisons below then fail as soon as any money flows.
      const hub = nodes.find(({ side }) => side === 'hub')?.amountPlanDollars ?? 0;
      const into = sum(
        links
          .filter(({ target }) => target === 'householdCash')
          .map((link) => link.amountPlanDollars),
      );
      const outOf = sum(
        links
          .filter(({ source }) => source === 'householdCash')
          .map((link) => link.amountPlanDollars),
      );
      // With two digits, toBeCloseTo accepts a difference below 0.005, which absorbs
      // floating-point error but not a missing cent.
      expect(into).toBeCloseTo(hub, 2);
      expect(outOf).toBeCloseTo(hub, 2);
      // Comparing the rows themselves with an empty list, not their number, makes a failure print
      // the unresolved ones.
      expect(model.table.filter(({ unresolved }) => unresolved)).toEqual([]);

      // Rows without a requested amount are not uses. Contributions and invested surplus are left
      // out because that money is saved, and the spending figure compared below does not count it.
      const spent = model.table.filter(
        ({ requestedPlanDollars, kind }) =>
          requestedPlanDollars !== null && kind !== 'contribution' && kind !== 'surplusInvestment',
      );
      // The rows hold what was paid, so the shortfall has to be added to reach what the year was
      // meant to cost.
      expect(sum(spent.map((row) => row.amountPlanDollars)) + year.shortfall).toBeCloseTo(
        spendingWithTaxAndPenalties(year),
        2,
      );
    }
  },
);

/**
 * The cast lets a year carry nothing but the fields these tests need. The changes come last and
 * replace whole members of the statement, so the totals of 100,000 in and 4,000 unfunded stay as
 * they are unless reconciliation itself is passed.
 */
const household = (changes: Partial<AnnualCashFlowStatement>): YearResult =>
  ({
    year: 2030,
    cashFlow: {
      sourceLines: [],
      useLines: [],
      transferLines: [],
      taxCharacterMetadata: [],
      reconciliation: {
        status: 'reconciled',
        reasonCodes: [],
        diagnostics: [],
        cash: { sourceTotalPlanDollars: 100_000 },
        uses: { unfundedUsesPlanDollars: 4000 },
      },
      ...changes,
    },
  }) as unknown as YearResult;

/**
 * The requested amount is derived, so a line cannot contradict itself: goal-c, with 3,000 funded
 * and 4,000 unfunded, asks for 7,000.
 */
const use = (
  id: string,
  kind: string,
  funded: number,
  unfunded = 0,
  identities: object[] = [],
) => ({
  id,
  kind,
  identities,
  requestedPlanDollars: funded + unfunded,
  fundedPlanDollars: funded,
  unfundedPlanDollars: unfunded,
});

test('gathers small lines of one kind and person, and draws what is unfunded apart', () => {
  const plan: Plan = createEmptyPlan({ name: 'Ann' });
  const useLines = [
    use('big', 'requiredLifestyle', 95_700),
    use('goal-a', 'oneTimeGoal', 400),
    use('goal-b', 'oneTimeGoal', 900),
    use('goal-c', 'oneTimeGoal', 3000, 4000),
    use('tax', 'settledTax', 1, 0, [{ entityKind: 'person', personId: 'gone' }]),
  ] as unknown as AnnualCashFlowStatement['useLines'];
  const year = household({ useLines });
  const shown = (options = {}) => {
    const model = buildYearCashFlowSankey(plan, year, options) as Ready;
    return model.views.cashFlow.nodes.map(({ id, label, amountPlanDollars, flag }) =>
      [id, label, amountPlanDollars, flag].join(' | '),
    );
  };
  // Goals a and b fold into one node of 400 + 900 = 1,300, while goal-c is large enough to stand
  // alone. The tax line of 1 is smaller still, but has no other line of its kind to join. A flag
  // of null is joined as an empty string, hence the bare separator at the end.
  expect(shown()).toEqual([
    'householdCash | Household cash | 100000 | ',
    'big | Required lifestyle | 95700 | ',
    'goal-c | One-time goal | 3000 | ',
    'other:fundedUse:oneTimeGoal:household | Other (2) · One-time goal | 1300 | ',
    'tax | Unknown source (ID gone) | 1 | unresolved',
    'unfunded | Unfunded | 4000 | unfunded',
    'unfunded:goal-c | One-time goal | 4000 | unfunded',
  ]);
  // With everything shown, the group gives way to its two lines: 7 - 1 + 2 = 8.
  expect(shown({ showAll: true })).toHaveLength(8);
});

test('writes all lines of a year, or why there are none', () => {
  const plan = createEmptyPlan();
  const lines = (year: YearResult) =>
    serializeYearCashFlowDetailCsv(buildYearCashFlowSankey(plan, year)).split('\n');
  // The last empty string comes from the line break that ends the file.
  expect(lines({ year: 2030 } as YearResult)).toEqual([
    expect.stringMatching(/^year,view,kind,lineId/),
    '2030,reconciliation,summary,,,,,,,,,,,,,,notCaptured',
    '',
  ]);
  // The sum 0.1 + 0.2 is not exactly 0.3, which proves that the CSV writes amounts unrounded.
  const useLines = [use('a', 'oneTimeGoal', 0.1 + 0.2)] as AnnualCashFlowStatement['useLines'];
  expect(lines(household({ useLines }))[2]).toBe(
    '2030,cashFlow,oneTimeGoal,a,householdCash,use:oneTimeGoal,One-time goal,0.30000000000000004,0.30000000000000004,0.30000000000000004,0,,,,,,reconciled',
  );
});
