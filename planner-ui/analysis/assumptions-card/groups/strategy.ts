/*
 * Summarizes how the plan withdraws money, converts to Roth and gives to charity. Provenance rests
 * on fixed rules here, not on a comparison with default assumptions as in the economy group.
 */
import { conversionScheduleTotal } from '#engine/decisions/conversionExecution.ts';
import {
  type Plan,
  plansConversions,
  type Strategies,
  yearsConvertedByName,
} from '#engine/model/plan.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { countOf } from '../../../explain/countOf.ts';
import type { AssumptionGroup } from '../assumptionRows.ts';

export function strategyGroup({ strategies }: Plan): AssumptionGroup {
  // Sequential withdrawal and a charitable amount of 0 count as the app's defaults, even if the
  // user chose them.
  const { withdrawalOrder, qcdAnnual } = strategies;
  return {
    id: 'strategy',
    label: 'Strategy settings',
    rows: [
      {
        id: 'withdrawal-order',
        label: 'Withdrawal order',
        value: withdrawalOrder.mode,
        provenance: withdrawalOrder.mode === 'sequential' ? 'app-default' : 'user-set',
      },
      {
        id: 'roth-conversion',
        label: 'Roth conversions',
        value: conversionText(strategies),
        provenance: plansConversions(strategies) ? 'user-set' : 'app-default',
      },
      {
        id: 'qcd',
        label: 'Qualified charitable distributions',
        value: qcdAnnual > 0 ? `${fmtMoney(qcdAnnual)}/yr` : 'none',
        provenance: qcdAnnual > 0 ? 'user-set' : 'app-default',
      },
    ],
  };
}

/**
 * There is no default branch, so with strict checks a new mode fails to compile until it gets its
 * own text.
 */
function conversionText(strategies: Strategies): string {
  const { rothConversion: strategy } = strategies;
  switch (strategy.mode) {
    case 'none': {
      // A plan without a conversion strategy can still hold conversions for named years, so "none"
      // appears only when that count is 0.
      const { size } = yearsConvertedByName(strategies);
      return size > 0 ? `recorded in ${countOf(size, 'year')}` : 'none';
    }
    case 'fillToTarget':
      return `fill to ${strategy.target} through ${strategy.endYear}`;
    case 'manual':
    case 'optimized': {
      // Both modes carry a list of conversions and share one text, which starts with the mode's
      // own name.
      const { mode, conversions } = strategy;
      return `${mode} schedule (${countOf(conversions.length, 'year')}, ${fmtMoney(conversionScheduleTotal(conversions))} total)`;
    }
  }
}
