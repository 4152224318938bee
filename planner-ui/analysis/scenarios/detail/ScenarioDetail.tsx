import { memo } from 'react';
import type { ScenarioPlanComparison } from '#engine/compare/compareScenarioPlans.ts';
import { CardPart, CardParts } from '../../../kit/Card.tsx';
import { CapacitySection, type CapacitySectionProps } from './CapacitySection.tsx';
import { MetricTable } from './MetricTable.tsx';
import {
  ESTATE_CATEGORY_METRICS,
  ESTATE_METRICS,
  HEADLINE_METRICS,
  INCOME_METRICS,
  IRMAA_METRICS,
  metricRows,
  SPENDING_METRICS,
  WITHDRAWAL_METRICS,
} from './metricRows.ts';

interface ScenarioDetailProps extends CapacitySectionProps {
  readonly comparison: ScenarioPlanComparison;
}

/**
 * Shows what a scenario changes over the whole plan: the main outcomes first, then income,
 * withdrawals, Medicare surcharge and estate.
 */
export const ScenarioDetail = memo(({ comparison, ...compared }: ScenarioDetailProps) => {
  const { headline, spending, income, withdrawals, irmaa, estate } = comparison;
  return (
    <>
      <CardPart title="Headline and spending">
        <CardParts>
          <MetricTable
            caption="Headline outcomes"
            basis="nominal dollars; proposal minus baseline"
            rows={[
              ...metricRows(HEADLINE_METRICS, headline),
              ...metricRows(SPENDING_METRICS, spending),
            ]}
          />
          <CapacitySection {...compared} />
        </CardParts>
      </CardPart>
      <CardPart title="Income and withdrawals">
        <CardParts>
          <MetricTable
            caption="Lifetime gross income by source"
            basis="nominal dollars"
            rows={metricRows(INCOME_METRICS, income)}
          />
          <MetricTable
            caption="Lifetime withdrawals by source"
            basis="nominal dollars"
            rows={metricRows(WITHDRAWAL_METRICS, withdrawals)}
          />
        </CardParts>
      </CardPart>
      <CardPart title="IRMAA and estate">
        <CardParts>
          <MetricTable
            caption="Medicare income surcharge"
            basis="nominal dollars except tier counts"
            rows={metricRows(IRMAA_METRICS, irmaa)}
          />
          <MetricTable
            caption="Ending estate"
            basis="nominal dollars"
            rows={[
              ...metricRows(ESTATE_METRICS, estate),
              ...metricRows(ESTATE_CATEGORY_METRICS, estate.byCategory),
            ]}
          />
        </CardParts>
      </CardPart>
    </>
  );
});
