/*
 * Tests the model of a year's cash flow in two ways. Full projections of the example plans must
 * add up in every year, while small hand-made years each aim at a few rules, such as gathering,
 * order, transfers and the CSV text. The hand-made lines go through `yearWith` into a year, and
 * `ready` builds the model from it for a plan with two people.
 */
import { expect, test } from 'vitest';
import { createEmptyPlan } from '#engine/model/plan.ts';
import {
  accountRef,
  type CashFlowEndpoint,
  type CashFlowLines,
  type EntityRef,
  personRef,
  type SourceKind,
  type SourceRole,
  type TransferKind,
  type UseKind,
} from '#engine/projection/cashFlow/cashFlowLines.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { projectPlan } from '#engine/projection/projectPlan.ts';
import { spendingWithTaxAndPenalties } from '#engine/projection/yearFigures.ts';
import type { YearResult } from '#engine/projection/yearResult.ts';
import { EXAMPLE_PLANS } from '../../../examples/examplePlans.ts';
import { serializeYearCashFlowDetailCsv } from './yearCashFlowCsv.ts';
import { buildYearCashFlowSankey } from './yearCashFlowModel.ts';
import type { YearCashFlowModel, YearCashFlowView } from './yearCashFlowTypes.ts';

type Ready = Extract<YearCashFlowModel, { kind: 'ready' }>;

const sum = (amounts: readonly number[]) => amounts.reduce((total, amount) => total + amount, 0);

test.each(EXAMPLE_PLANS.map(({ id, build }) => [id, build] as const))(
  'every year of %s flows as the ledger says, to the cent',
  (_, build) => {
    const plan = build();
    const options = { startYear: EXAMPLE_FIXED_YEAR, captureAnnualCashFlow: true };
    for (const year of projectPlan(plan, options).result.years) {
      const model = buildYearCashFlowSankey(plan, year);
      // A year without a usable model fails here with its reason codes, instead of being skipped
      // unnoticed.
      if (model.kind !== 'ready') throw new Error(`${year.year}: ${model.reasonCodes.join()}`);
      const { nodes, links } = model.views.cashFlow;
      // If there is no hub, the sums below must be zero as well.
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
      // Two digits mean that a difference of less than half a cent passes. Gathering small lines
      // does not disturb the sums, because merged links carry the total of their parts.
      expect(into).toBeCloseTo(hub, 2);
      expect(outOf).toBeCloseTo(hub, 2);
      expect(model.table.filter(({ unresolved }) => unresolved)).toEqual([]);

      // Takes the rows that have a requested amount, without contributions and surplus
      // investments, which the ledger figure below is not compared with.
      const spent = model.table.filter(
        ({ requestedPlanDollars, kind }) =>
          requestedPlanDollars !== null && kind !== 'contribution' && kind !== 'surplusInvestment',
      );
      // The shortfall is added because the row amounts leave it out. In a year with a shortfall,
      // the rows alone would come to less than the ledger's spending.
      expect(sum(spent.map((row) => row.amountPlanDollars)) + year.shortfall).toBeCloseTo(
        spendingWithTaxAndPenalties(year),
        2,
      );
    }
  },
);

/** Returns a year with the given lines. By default, its cash flow counts as reconciled. */
const yearWith = (
  lines: Partial<Record<keyof CashFlowLines, readonly object[]>>,
  reconciliation: object = { status: 'reconciled', reasonCodes: [] },
): YearResult =>
  ({
    year: 2030,
    cashFlow: {
      sourceLines: [],
      useLines: [],
      transferLines: [],
      taxCharacterMetadata: [],
      ...lines,
      reconciliation: {
        cash: { sourceTotalPlanDollars: 100_000 },
        uses: { unfundedUsesPlanDollars: 4000 },
        ...reconciliation,
      },
    },
  }) as unknown as YearResult;

/**
 * The request is the sum of both parts, so 3000 funded and 4000 unfunded make a request of 7000.
 * Without identities, the line belongs to the household.
 */
const use = (
  id: string,
  kind: UseKind,
  funded: number,
  unfunded = 0,
  identities: readonly EntityRef[] = [],
) => ({
  id,
  kind,
  identities,
  requestedPlanDollars: funded + unfunded,
  fundedPlanDollars: funded,
  unfundedPlanDollars: unfunded,
});

/**
 * Debit and credit are equal here, so the amount of a transfer is the same from either end.
 */
const transfer = (
  id: string,
  kind: TransferKind,
  source: CashFlowEndpoint,
  destination: CashFlowEndpoint,
  amount: number,
) => ({
  id,
  kind,
  source,
  destination,
  identities: [],
  debitPlanDollars: amount,
  creditPlanDollars: amount,
});

const couple = createEmptyPlan();
// Makes Ann and Bob out of the person in the empty plan. The ids 'ann' and 'bob' then lead to
// names, while 'gone' stays unknown, which the tests for unresolved lines rely on.
couple.household.people = couple.household.people.flatMap((me) => [
  { ...me, id: 'ann', name: 'Ann' },
  { ...me, id: 'bob', name: 'Bob' },
]);

/**
 * Throws if the model is not ready, so that a test reports the reason and can read views and table
 * without a check of its own.
 */
function ready(year: YearResult, options = {}): Ready {
  const model = buildYearCashFlowSankey(couple, year, options);
  if (model.kind !== 'ready') throw new Error(model.unavailableReason);
  return model;
}

/**
 * Only null is left out, so an amount of 0 still shows, and a fourth part appears only on nodes
 * with a flag.
 */
const nodesOf = ({ nodes }: YearCashFlowView) =>
  nodes.map(({ id, label, amountPlanDollars, flag }) =>
    [id, label, amountPlanDollars, flag].filter((part) => part !== null).join(' | '),
  );

test('gathers small lines of one kind, and draws what is unfunded apart', () => {
  // The funded parts add up to 95,699 + 400 + 900 + 3000 + 1 = 100,000, so lines below 1000 are
  // small. That gathers 'goal-a' and 'goal-b' into 1300. The tax line is small too, but it stays
  // because its person is unknown.
  const year = yearWith({
    useLines: [
      use('big', 'requiredLifestyle', 95_699),
      use('goal-a', 'oneTimeGoal', 400),
      use('goal-b', 'oneTimeGoal', 900),
      use('goal-c', 'oneTimeGoal', 3000, 4000),
      use('tax', 'settledTax', 1, 0, [personRef('gone')]),
    ],
  });
  const { cashFlow } = ready(year).views;
  // 'goal-c' appears twice: 3000 as a funded use, and 4000 under an id of its own that starts with
  // 'unfunded:'.
  expect(nodesOf(cashFlow)).toEqual([
    'householdCash | Household cash | 100000',
    'big | Required lifestyle | 95699',
    'goal-c | One-time goal | 3000',
    'other:fundedUse:oneTimeGoal:household | Other (2) · One-time goal | 1300',
    'tax | Unknown source (ID gone) | 1 | unresolved',
    'unfunded | Unfunded | 4000 | unfunded',
    'unfunded:goal-c | One-time goal | 4000 | unfunded',
  ]);
  // Gathering has rebuilt these ids, so they no longer end with the id of a line. The last one
  // ends with its flag.
  expect(cashFlow.links.map(({ id }) => id)).toEqual([
    'householdCash->big',
    'householdCash->goal-c',
    'householdCash->other:fundedUse:oneTimeGoal:household',
    'householdCash->tax',
    'unfunded->unfunded:goal-c:unfunded',
  ]);
  expect(cashFlow.links[2]).toMatchObject({
    amountPlanDollars: 1300,
    underlyingLineIds: ['goal-a', 'goal-b'],
    lineLabel: 'Other (2) · One-time goal',
  });

  // With `showAll`, 'goal-a' and 'goal-b' stand apart, which makes eight nodes instead of seven,
  // and link ids keep the id of their line. The table is the same either way, as gathering affects
  // only the views.
  const all = ready(year, { showAll: true });
  expect(all).toMatchObject({ showAll: true, table: ready(year).table });
  expect(all.views.cashFlow.nodes).toHaveLength(8);
  expect(all.views.cashFlow.links[0]?.id).toBe('householdCash->big:big');
});

test('gathers no line of a whole percent, none that is alone, and none of two people', () => {
  const contribution = (id: string, amount: number, personId: string) =>
    use(id, 'contribution', amount, 0, [personRef(personId)]);
  // The total is again 100,000. 'goal-a' is exactly at the limit of 1000 and so not small, which
  // leaves 'goal-b' alone in its group. The contributions have one kind but two people, so they
  // form two groups.
  const useLines = [
    use('big', 'requiredLifestyle', 96_200),
    use('goal-a', 'oneTimeGoal', 1000),
    use('goal-b', 'oneTimeGoal', 900),
    contribution('ann-a', 500, 'ann'),
    contribution('ann-b', 500, 'ann'),
    contribution('bob-a', 450, 'bob'),
    contribution('bob-b', 450, 'bob'),
  ];
  // The slice cuts off the hub and the big line at the front, and the last node.
  expect(nodesOf(ready(yearWith({ useLines })).views.cashFlow).slice(2, -1)).toEqual([
    'goal-a | One-time goal | 1000',
    'goal-b | One-time goal | 900',
    'other:fundedUse:contribution:ann | Ann · Other (2) · Contribution | 1000',
    'other:fundedUse:contribution:bob | Bob · Other (2) · Contribution | 900',
  ]);
});

test('draws sources by role and kind, also one of nothing, and none that came too late', () => {
  // A deposit after the solve names its own destination; the other sources go to household cash.
  const source = (id: string, kind: SourceKind, role: SourceRole, amountPlanDollars: number) => ({
    id,
    kind,
    role,
    amountPlanDollars,
    identities: [],
    ...(role === 'postSolveDeposit' && {
      postSolveDestination: { entityKind: 'unassignedCash' },
    }),
  });
  // The lines are given in another order than the one expected, so the test fails if they are not
  // sorted.
  const { views, table } = ready(
    yearWith({
      sourceLines: [
        source('a', 'hecmBackstopDraw', 'loanProceeds', 10),
        source('b', 'needBasedPortfolioWithdrawal', 'portfolioFunding', 0),
        source('c', 'lifeInsuranceDeathBenefit', 'postSolveDeposit', 500),
        source('d', 'pension', 'spendableSource', 30),
        source('e', 'wages', 'spendableSource', 40),
      ],
    }),
  );
  // Role decides before kind: 'e' and 'd' are spendable, then come portfolio funding and loan
  // proceeds. Within a role, wages precede the pension. 'b' has a node although its amount is 0,
  // and 'c' has none.
  expect(views.cashFlow.nodes.map(({ id }) => id).slice(0, 5)).toEqual([
    'e',
    'd',
    'b',
    'a',
    'householdCash',
  ]);
  // 'b' has no link because nothing flows from it. The links do not follow the order of the nodes.
  expect(views.cashFlow.links.map((link) => link.source)).toEqual(['a', 'd', 'e']);
  // The table also lists what the chart omits: 'c' stands last, in a view of its own.
  expect(table.map(({ id, view, targetLabel }) => [id, view, targetLabel])).toEqual([
    ['e', 'cashFlow', 'Household cash'],
    ['d', 'cashFlow', 'Household cash'],
    ['b', 'cashFlow', 'Household cash'],
    ['a', 'cashFlow', 'Household cash'],
    ['c', 'postSolve', 'Unassigned cash'],
  ]);
});

test('lets the transfers of one place meet, and tells what a tax character is about', () => {
  const cash = { entityKind: 'householdCash' } as const;
  const employer = { entityKind: 'employer' } as const;
  // Household cash receives one transfer and pays two, one of them 0, so the test shows whether
  // all three meet in a single node.
  const { views, table } = ready(
    yearWith({
      useLines: [use('use', 'oneTimeGoal', 5)],
      transferLines: [
        transfer('in', 'employerMatch', employer, cash, 5000),
        transfer('none', 'surplusInvestment', cash, { entityKind: 'charity' }, 0),
        transfer('out', 'surplusInvestment', cash, accountRef('gone'), 2000),
      ],
      taxCharacterMetadata: [
        {
          id: 'meta',
          identities: [],
          taxCharacter: { kind: 'taxExemptIncome', amountPlanDollars: 7 },
          relatedLineId: 'in',
        },
      ],
    }),
  );
  expect(nodesOf(views.transfers)).toEqual([
    'account:gone | Unknown source (ID gone) | 2000 | unresolved',
    'charity | Charity | 0',
    'employer | Employer | 5000',
    'householdCash | Household cash | 5000',
  ]);
  // The node's amount is 5000 and not 7000, so money in and money out are not added together. The
  // transfer of 0 still counts among its lines.
  expect(views.transfers.nodes.at(-1)).toMatchObject({
    totalInPlanDollars: 5000,
    totalOutPlanDollars: 2000,
    underlyingLineIds: ['in', 'none', 'out'],
  });
  // Arrays must also match in length here, so this shows that the transfer of 0 gets no link. An
  // unknown account at one end is enough to flag a link.
  expect(views.transfers.links).toMatchObject([
    { id: 'employer->householdCash:in', flag: null, lineLabel: 'Employer → Household cash' },
    { id: 'householdCash->account:gone:out', flag: 'unresolved' },
  ]);
  // Uses come before transfers, and tax characters come last. The transfer of 0 keeps its row.
  expect(table.map(({ id }) => id)).toEqual(['use', 'in', 'none', 'out', 'meta']);
  expect(table[1]).toMatchObject({
    label: 'Employer → Household cash',
    entityLabels: ['Employer', 'Household cash'],
  });
  // The tax character refers to line 'in', and its note repeats that line's label so that a reader
  // need not look up the id.
  expect(table[4]).toMatchObject({
    label: 'taxExemptIncome',
    lineageNotes: [
      { relationship: 'characterizes', lineId: 'in', lineLabel: 'Employer → Household cash' },
    ],
  });
});

test('writes all lines of a year, or why there are none', () => {
  // The text ends with a line break, so splitting it leaves an empty string at the end of each
  // expected list.
  const lines = (year: YearResult) =>
    serializeYearCashFlowDetailCsv(buildYearCashFlowSankey(couple, year)).split('\n');
  // A year that has no cash flow at all yields the reason in the status column and no reason
  // codes.
  expect(lines({ year: 2030 } as YearResult)).toEqual([
    'year,view,kind,lineId,sourceRef,targetRef,label,nominalAmount,requested,funded,unfunded,debit,credit,penaltyClass,taxCharacter,lineage,reconciliationStatus',
    '2030,reconciliation,summary,,,,,,,,,,,,,,notCaptured',
    '',
  ]);
  // Both codes must arrive in one cell, joined by a semicolon, since a comma would split them over
  // two columns.
  const reasonCodes = ['invalidAmount', 'cashIdentityMismatch'];
  expect(lines(yearWith({}, { status: 'notReconciled', reasonCodes })).slice(1)).toEqual([
    '2030,reconciliation,summary,,,,,,,,,,,,,invalidAmount;cashIdentityMismatch,notReconciled',
    '',
  ]);
  // In floating point, 0.1 + 0.2 is 0.30000000000000004, so any rounding on the way to the CSV
  // would show. The negative gain checks that the sign survives.
  const year = yearWith({
    useLines: [use('a', 'oneTimeGoal', 0.1 + 0.2)],
    taxCharacterMetadata: [
      {
        id: 'b',
        identities: [],
        taxCharacter: { kind: 'capitalGain', amountPlanDollars: -1.5 },
        relatedLineId: 'a',
      },
    ],
  });
  // A value that does not apply leaves its cell empty, while an unfunded amount of 0 is written as
  // 0.
  expect(lines(year).slice(1)).toEqual([
    '2030,reconciliation,summary,,,,,,,,,,,,,,reconciled',
    '2030,cashFlow,oneTimeGoal,a,householdCash,use:oneTimeGoal,One-time goal,0.30000000000000004,0.30000000000000004,0.30000000000000004,0,,,,,,reconciled',
    '2030,taxCharacter,capitalGain,b,household,,capitalGain,-1.5,,,,,,,capitalGain:-1.5,characterizes>a,reconciled',
    '',
  ]);
});
