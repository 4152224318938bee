import { objectivePolicies } from '#engine/decisions/objectivePolicies.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { projectedParametersSentence } from '#report-model/projectedParameterTexts.ts';
import { claimAgeHeldText, claimAgeSearchRefusal } from '../../explain/claimAgeTexts.ts';
import { WhyRecommendationPanel } from '../../explain/WhyRecommendationPanel.tsx';
import { Card } from '../../kit/Card.tsx';
import { Facts } from '../../kit/Facts.tsx';
import { Fold } from '../../kit/Fold.tsx';
import { OptimizeChart } from './OptimizeChart.tsx';
import styles from './OptimizerCards.module.css';
import type { OptimizeView } from './optimizeView.ts';
import { optimizerStatusText, optimizerStopLimit, solverLimitNote } from './recommendationTexts.ts';

/** Shows what the answer was compared with, what the solver proposed, and what is estimated. */
export function HowFoundCard({ view }: { readonly view: OptimizeView }) {
  const { request, schedule, validation, tournament, displayedConversionCount } = view;
  const limit = optimizerStopLimit(schedule.status);
  const notes = [limit && solverLimitNote(limit, schedule), claimAgeNote(view)].filter(
    (note) => note !== null,
  );
  const estimates = projectedParametersSentence(request.startYear, request.plan.assumptions);
  return (
    <Card title="How this was found">
      <div className={styles['stack']}>
        <WhyRecommendationPanel
          tournament={tournament}
          objectiveLabel={objectivePolicies[tournament.policyId].label}
        />
        <Facts
          items={[
            { term: 'The solver', value: optimizerStatusText(schedule.status) },
            { term: 'It would convert', value: fmtMoney(schedule.conversionTotal) },
            {
              term: 'Your projection carries out',
              value: validation ? fmtMoney(validation.executedConversionTotal) : '—',
            },
          ]}
        />
        {notes.map((note) => (
          <p key={note}>{note}</p>
        ))}
        {estimates && (
          <Fold title="Which tax figures are estimates">
            <p>{estimates}</p>
          </Fold>
        )}
        {displayedConversionCount === 0 && schedule.conversionTotal > 0 && (
          <OptimizeChart {...view} />
        )}
      </div>
    </Card>
  );
}

/** Says why no other claim ages were tried, or which claims stay as they are. Otherwise null. */
function claimAgeNote({ claimAge, request: { plan, startYear } }: OptimizeView): string | null {
  if (!claimAge) return null;
  const nameOf = (id: string) => plan.household.people.find((one) => one.id === id)?.name ?? id;
  const refusal = claimAgeSearchRefusal(claimAge, nameOf, startYear, plan.expenses.healthcare);
  if (refusal !== null) return refusal;
  const { alreadyClaimed } = claimAge;
  return alreadyClaimed.length > 0 ? claimAgeHeldText(alreadyClaimed, nameOf) : null;
}
