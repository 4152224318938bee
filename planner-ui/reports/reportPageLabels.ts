import { type Account, type Plan, yearsConvertedByName } from '#engine/model/plan.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { ownerName } from '#report-model/planLabels.ts';
import type { ReportModel } from '#report-model/reportModelTypes.ts';

/**
 * Replaces some texts of a report by those of the report page, and adds `guaranteedIncome`. The
 * texts of the model itself must not change, because plan records store them.
 */
export function inPageWords(model: ReportModel, plan: Plan): ReportModel {
  const { accounts, assumptions, 'income-sources': income } = model.blocks;
  const ownerOf = new Map(
    plan.accounts.map(({ id, ownerPersonId }) => [
      id as string,
      ownerName(plan, ownerPersonId, '—'),
    ]),
  );
  return {
    ...model,
    blocks: {
      ...model.blocks,
      accounts: {
        rows: accounts.rows.map((row) => ({ ...row, owner: ownerOf.get(row.id) ?? row.owner })),
      },
      'income-sources': { rows: [...income.rows, ...guaranteedIncome(plan)] },
      assumptions: {
        ...assumptions,
        rothConversionSummary: conversionSummary(plan),
        withdrawalOrderSummary: withdrawalSummary(plan),
      },
    },
  };
}

/**
 * Pensions, annuities and TIPS ladders. A plan does not list them as incomes, but readers look for
 * them there.
 */
function guaranteedIncome({
  accounts,
  incomeFloor,
}: Plan): ReportModel['blocks']['income-sources']['rows'] {
  return [
    ...accounts
      .filter((account) => account.type === 'pension' || account.type === 'annuity')
      .map((account) => ({ ...account, detail: paymentDetail(account) })),
    ...(incomeFloor?.ladders ?? []).map((ladder) => ({
      ...ladder,
      detail: `${fmtMoney(ladder.annualRealAmount)}/yr in today’s dollars, ${ladder.startYear} to ${ladder.endYear}`,
    })),
  ].map(({ id, name, detail }) => ({ id, type: 'recurring', label: name, detail }));
}

function paymentDetail(account: Extract<Account, { type: 'pension' | 'annuity' }>): string {
  if (account.type === 'pension' && account.lumpSumElection && account.lumpSumOffer) {
    const { amount, electionYear } = account.lumpSumOffer;
    return `${fmtMoney(amount)} at once in ${electionYear}`;
  }
  return `${fmtMoney(account.monthlyAmount)}/mo from age ${account.startAge}`;
}

export function conversionSummary({ strategies }: Pick<Plan, 'strategies'>): string {
  const { rothConversion: strategy } = strategies;
  switch (strategy.mode) {
    case 'none': {
      const { size } = yearsConvertedByName(strategies);
      return size > 0 ? `Recorded: ${size} year(s)` : 'None';
    }
    case 'manual':
      return `Manual: ${strategy.conversions.length} year(s)`;
    case 'optimized':
      return `Optimized: ${strategy.conversions.length} year(s)`;
    case 'fillToTarget': {
      const { target, targetValue, startYear, endYear } = strategy;
      const value = targetValue === null ? '' : ` (${targetValue})`;
      return `Fill to ${target}${value}, ${startYear}–${endYear}`;
    }
  }
}

function withdrawalSummary({ strategies }: Plan): string {
  const { withdrawalOrder: strategy } = strategies;
  switch (strategy.mode) {
    case 'sequential':
      return 'Sequential (cash → taxable → equity comp → traditional → Roth)';
    case 'proportional':
      return 'Proportional across accounts';
    case 'bracketTargeted':
      return `Bracket-targeted to ${strategy.bracketPct}%`;
  }
}
