import { type Plan, yearsConvertedByName } from '#engine/model/plan.ts';
import { ownerName } from '#report-model/planLabels.ts';
import type { ReportModel } from '#report-model/reportModelTypes.ts';

/** A plan's report in the words of its page. Records keep others, which have to stay. */
export function inPageWords(model: ReportModel, plan: Plan): ReportModel {
  const { accounts, assumptions } = model.blocks;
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
      assumptions: {
        ...assumptions,
        rothConversionSummary: conversionSummary(plan),
        withdrawalOrderSummary: withdrawalSummary(plan),
      },
    },
  };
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
