import type { Plan } from '#engine/model/plan.ts';
import type { PlanProjection } from '#engine/projection/projectPlan.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { Card } from '../../kit/Card.tsx';
import { dataColor } from '../../kit/chartStyle.ts';
import { type Figure, Figures } from '../../kit/Figures.tsx';
import { LearnLink } from '../../learn/LearnLink.tsx';
import { LEARN } from '../../learn/learnLinks.ts';
import {
  coastFireHorizonYear,
  type FiTargetBasisFacts,
  fiReachedPhrase,
  fiTargetBasisFacts,
  fiTargetBasisSentence,
} from './fiTargetBasis.ts';
import styles from './ResultsPage.module.css';
import { type ChartRow, YearlyMoneyChart } from './YearlyMoneyChart.tsx';

interface FireLensProps {
  readonly view: PlanProjection;
  readonly plan: Plan;
  readonly rows: readonly ChartRow[];
  readonly dollarLabel: string;
}

/** Reads the projection as a way to financial independence (FI). */
export function FireLens({ view: { summary }, plan, rows, dollarLabel }: FireLensProps) {
  const facts = fiTargetBasisFacts(summary, plan);
  return (
    <Card
      title="Path to financial independence"
      hint={`${reachedSentence(summary, facts)}${fiTargetBasisSentence(facts)} Chart shown in ${dollarLabel}.`}
    >
      <div className={styles['captioned']}>
        <Figures items={figuresOf(summary, facts)} />
      </div>
      <YearlyMoneyChart
        title="Path to financial independence: investable portfolio vs. FI target, year by year"
        rows={rows}
        series={[
          { key: 'investable', label: 'Investable Portfolio', color: dataColor(1) },
          { key: 'fiTarget', label: 'FI Target Line', color: dataColor(5), dashed: true },
        ]}
      />
      <LearnLink {...LEARN.fiNumber} />
    </Card>
  );
}

type Summary = PlanProjection['summary'];

function reachedSentence({ fiNumber, fiYear, fiAge }: Summary, facts: FiTargetBasisFacts): string {
  if (fiNumber === null) return '';
  return fiYear === null
    ? 'Your investable balance stays below the FI target through the plan horizon. '
    : `Based on your safe withdrawal rate assumption (${facts.withdrawalRatePct}%), you reach FI in ${fiReachedPhrase(fiYear, fiAge, facts)}. `;
}

function figuresOf(summary: Summary, facts: FiTargetBasisFacts): readonly Figure[] {
  const { fiNumber, fiYear, fiAge, coastFireNumber } = summary;
  const price = (amount: number | null) => (amount === null ? 'Not priced' : fmtMoney(amount));
  const { householdSize, personName } = facts;
  const isOfOne = householdSize > 1 && personName !== null;
  return [
    { label: 'FI target portfolio', value: price(fiNumber) },
    { label: coastCaption(coastFireNumber, facts), value: price(coastFireNumber) },
    {
      label: 'average savings rate',
      value: `${summary.averagePreRetirementSavingsRatePct.toFixed(1)}%`,
    },
    ...(fiYear === null
      ? []
      : [
          {
            label: isOfOne ? `FI date / ${personName}'s age` : 'FI date / age',
            value: `${fiYear} (Age ${fiAge})`,
          },
        ]),
  ];
}

function coastCaption(coastFireNumber: number | null, facts: FiTargetBasisFacts): string {
  if (coastFireNumber === null) {
    return 'Coast-FIRE target (no retirement in the plan to grow into)';
  }
  const year = coastFireHorizonYear(facts);
  if (year === null) return 'Coast-FIRE target (now)';
  return `Coast-FIRE target (now, growing into the FI target by ${year} with no further saving)`;
}
