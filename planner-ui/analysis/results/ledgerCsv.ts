import type { Plan } from '#engine/model/plan.ts';
import { EXPENSE_KINDS, type ExpenseKind } from '#engine/projection/annualPass/yearExpenses.ts';
import type { PlanProjection } from '#engine/projection/projectPlan.ts';
import type { YearResult } from '#engine/projection/yearResult.ts';
import { csvTable } from '#report-model/csv.ts';
import { isInheritedIra, needsProfessionalConfirmation } from '#report-model/inheritedSchedules.ts';
import { inheritedEvidenceNote } from '#report-model/inheritedTexts.ts';
import { parameterFiguresCsvValue } from '#report-model/projectedParameterTexts.ts';

type Cell = string | number;

/** Maps the title of each column to its value, in the order of the file. */
const LEDGER_COLUMNS: Readonly<Record<string, (year: YearResult) => Cell>> = {
  year: ({ year }) => year,
  filingStatus: ({ filingStatus }) => filingStatus,
  wages: ({ incomes }) => incomes.wages,
  socialSecurity: ({ incomes }) => incomes.socialSecurity,
  pension: ({ incomes }) => incomes.pension,
  annuity: ({ incomes }) => incomes.annuity,
  tipsLadder: ({ incomes }) => incomes.tipsLadder,
  recurring: ({ incomes }) => incomes.recurring,
  oneTimeIncome: ({ incomes }) => incomes.oneTime,
  taxableInterest: ({ incomes }) => incomes.taxableInterest,
  taxExemptInterest: ({ incomes }) => incomes.taxExemptInterest,
  ordinaryDividends: ({ incomes }) => incomes.ordinaryDividends,
  qualifiedDividends: ({ incomes }) => incomes.qualifiedDividends,
  taxableYield: ({ incomes }) => incomes.taxableYield,
  totalIncome: ({ incomes }) => incomes.total,
  ...expenseColumns(),
  requiredSpending: ({ expenses }) => expenses.requiredSpending,
  targetSpending: ({ expenses }) => expenses.targetSpending,
  idealSpending: ({ expenses }) => expenses.idealSpending,
  excessSpending: ({ expenses }) => expenses.excessSpending,
  intendedSpending: ({ expenses }) => expenses.intendedSpending,
  totalExpenses: ({ expenses }) => expenses.total,
  contributions: ({ contributions }) => contributions,
  employerMatch: ({ employerMatch }) => employerMatch,
  rmd: ({ rmd }) => rmd,
  qcd: ({ qcd }) => qcd,
  rothConversion: ({ rothConversion }) => rothConversion,
  tax: ({ tax }) => tax,
  amt: ({ amt }) => amt,
  penalties: ({ penalties }) => penalties,
  magi: ({ magi }) => magi,
  withdrawals: ({ withdrawals }) => withdrawals.total,
  realizedGains: ({ realizedGains }) => realizedGains,
  lossCarryforwardUsed: (year) =>
    year.capitalLossUsedAgainstGains + year.capitalLossUsedAgainstOrdinary,
  lossCarryforwardRemaining: (year) => year.capitalLossCarryforwardRemaining,
  shortfall: ({ shortfall }) => shortfall,
  investable: ({ investableTotal }) => investableTotal,
  requiredShortfall: ({ requiredShortfall }) => requiredShortfall,
  targetShortfall: ({ targetShortfall }) => targetShortfall,
  idealShortfall: ({ idealShortfall }) => idealShortfall,
  excessShortfall: ({ excessShortfall }) => excessShortfall,
  guardrailAction: ({ guardrailAction }) => guardrailAction,
  guardrailFactor: ({ expenses }) => expenses.guardrailFactor.toFixed(2),
  flexibleGoalsFunded: ({ flexibleGoals }) => flexibleGoals.funded,
  flexibleGoalsPartiallyFunded: ({ flexibleGoals }) => flexibleGoals.partiallyFunded,
  flexibleGoalsDeferred: ({ flexibleGoals }) => flexibleGoals.deferred,
  flexibleGoalsSkipped: ({ flexibleGoals }) => flexibleGoals.skipped,
  flexibleGoalFundedAmount: ({ flexibleGoals }) => flexibleGoals.fundedAmount,
  flexibleGoalUnfundedAmount: ({ flexibleGoals }) => flexibleGoals.unfundedAmount,
  insuranceCashValue: ({ insuranceCashValue }) => insuranceCashValue,
  ladderValue: ({ ladderValue }) => ladderValue,
  deathBenefit: ({ deathBenefit }) => deathBenefit,
  netWorth: ({ netWorth }) => netWorth,
};

function expenseColumns(): Record<string, (year: YearResult) => Cell> {
  const kinds = Object.entries(EXPENSE_KINDS) as [ExpenseKind, { column: string }][];
  return Object.fromEntries(
    kinds.map(([kind, { column }]) => [column, ({ expenses }: YearResult) => expenses[kind]]),
  );
}

const LEDGER_CSV_COLUMNS = Object.keys(LEDGER_COLUMNS);

const INHERITED_COLUMNS = [
  'requiredAmount',
  'executedRequiredAmount',
  'voluntaryAmount',
  'requirementKind',
  'confirmWithProfessional',
  'note',
] as const;

/** All years of a projection for a spreadsheet, in each year's own dollars. */
export function buildLedgerCsv(
  plan: Pick<Plan, 'accounts'>,
  { result }: { readonly result: Pick<PlanProjection['result'], 'years'> },
): string {
  const inheritedIds = plan.accounts.filter(isInheritedIra).map(({ id }) => id);
  const heads = [
    ...LEDGER_CSV_COLUMNS,
    ...inheritedIds.flatMap((id) => INHERITED_COLUMNS.map((column) => `inherited_${id}_${column}`)),
    'Parameter figures',
  ];
  const rows = result.years.map((year) => [
    ...Object.values(LEDGER_COLUMNS).map((cell) => wholeOrText(cell(year))),
    ...inheritedIds.flatMap((id) => inheritedCells(year, id)),
    parameterFiguresCsvValue(year.year),
  ]);
  return csvTable(heads, rows);
}

function wholeOrText(cell: Cell): Cell {
  return typeof cell === 'number' ? Math.round(cell) : cell;
}

function inheritedCells({ inheritedAccounts = [] }: YearResult, id: string): readonly Cell[] {
  const evidence = inheritedAccounts.find(({ accountId }) => accountId === id);
  if (!evidence) return INHERITED_COLUMNS.map(() => '');
  return [
    wholeOrText(evidence.requiredAmount),
    wholeOrText(evidence.executedRequiredAmount),
    wholeOrText(evidence.voluntaryAmount),
    evidence.requirementKind,
    needsProfessionalConfirmation(evidence) ? 'yes' : '',
    inheritedEvidenceNote(evidence),
  ];
}
