import { conversionScheduleTotal } from '#engine/decisions/conversionExecution.ts';
import type { Plan, RothConversionStrategy } from '#engine/model/plan.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { AssumptionGroup } from '../assumptionRows.ts';

export function strategyGroup({ strategies }: Plan): AssumptionGroup {
  const { withdrawalOrder, rothConversion, qcdAnnual } = strategies;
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
        value: conversionText(rothConversion),
        provenance: rothConversion.mode === 'none' ? 'app-default' : 'user-set',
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

function conversionText(strategy: RothConversionStrategy): string {
  switch (strategy.mode) {
    case 'none':
      return 'none';
    case 'fillToTarget':
      return `fill to ${strategy.target} through ${strategy.endYear}`;
    case 'manual':
    case 'optimized': {
      const { mode, conversions } = strategy;
      const years = `${conversions.length} ${conversions.length === 1 ? 'year' : 'years'}`;
      return `${mode} schedule (${years}, ${fmtMoney(conversionScheduleTotal(conversions))} total)`;
    }
  }
}
