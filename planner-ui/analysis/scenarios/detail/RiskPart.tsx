import type { RiskComparison } from '#engine/compare/risk.ts';
import { CardPart, CardParts, CardText } from '../../../kit/Card.tsx';
import { Fold } from '../../../kit/Fold.tsx';
import { QuestionStatus } from '../../../plannerWorker/QuestionStatus.tsx';
import type { Question } from '../../../plannerWorker/useAnswer.ts';
import { scenarioDetailError } from './comparisonErrors.ts';
import { MetricTable } from './MetricTable.tsx';
import { metricRows, RISK_METRICS } from './metricRows.ts';
import { SHARED_MARKETS } from './sharedMarkets.ts';

interface RiskPartProps {
  readonly question: Question<RiskComparison | null>;
}

/** Compares both plans in the same random markets. */
export function RiskPart({ question }: RiskPartProps) {
  const { answer, isOutdated, error } = question;
  const risk = isOutdated ? null : answer;
  const years = risk?.depletionProbabilityByYear ?? [];
  return (
    <CardPart title="Shared-path risk">
      <CardParts>
        {error === null && (
          <MetricTable
            caption="Shared-market risk outcomes"
            basis="rates and nominal dollars; estate values are marginal percentiles"
            rows={metricRows(RISK_METRICS, risk)}
          />
        )}
        <div>
          <CardText>
            {SHARED_MARKETS.pathCount} paths, seed {SHARED_MARKETS.seed}; both plans face the same
            market path at each path index.
          </CardText>
          <QuestionStatus
            question={question}
            doing="Trying both plans in random markets…"
            done="Scenario comparison is ready."
            errorText={scenarioDetailError}
            canStop={false}
          />
          {years.length > 0 && (
            <Fold title="Cumulative depletion probability by year">
              <MetricTable
                caption="Cumulative depletion probability"
                basis="shared paths"
                rows={years.map(({ year, cumulativeProbability: compared }) => ({
                  label: String(year),
                  compared,
                  format: 'percent',
                }))}
              />
            </Fold>
          )}
        </div>
      </CardParts>
    </CardPart>
  );
}
