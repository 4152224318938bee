import type { Plan } from '#engine/model/plan.ts';
import type { PlanProjection } from '#engine/projection/projectPlan.ts';
import { spendingWithTaxAndPenalties, taxAndPenalties } from '#engine/projection/yearFigures.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { SURE_FROM } from '../../headline/successRate.ts';
import type { Figure } from '../../kit/Figures.tsx';
import { SectionLink } from '../../workspace/SectionLink.tsx';
import { spendingAnswerOf } from '../spending-solver/spendingAnswer.ts';
import { FlowYearLink } from './cashFlow/FlowYearLink.tsx';
import type { DollarAdjuster } from './dollarAdjuster.ts';
import { hardestYear, highestTaxYear } from './notableYears.ts';
import { floorYear } from './resultsFacts.ts';

interface AnsweredPlan {
  readonly plan: Plan;
  readonly view: PlanProjection;
  readonly adj: DollarAdjuster;
  /** Of varied markets in which the money lasts. Null: not known yet. */
  readonly rate: number | null;
}

/** What to do about the answer, and the years that decide it. */
export function answerFacts(answered: AnsweredPlan): readonly Figure[] {
  const { view } = answered;
  const isShort = view.result.depletionYear !== null;
  return [...spendingFact(answered), ...(isShort ? shortFacts(answered) : lastingFacts(answered))];
}

function spendingFact({ plan, view, rate }: AnsweredPlan): readonly Figure[] {
  // It sets each year's spending anew, so that there is no amount to speak of.
  if (plan.expenses.spendingPolicy?.mode === 'abw') return [];
  const planned = plan.expenses.baseAnnual;
  const isShort = view.result.depletionYear !== null;
  const most = spendingAnswerOf(plan)?.maxBaseAnnual ?? null;
  const aYear = (section: string, amount: number, lead = '') => (
    <SectionLink section={section}>
      {lead}
      {fmtMoney(amount)} a year
    </SectionLink>
  );
  if (!isShort && rate !== null && rate < SURE_FROM) {
    return [
      {
        label: 'To be safer, spend',
        value: aYear('monte-carlo', planned, 'less than '),
        note: 'see how often each amount lasts',
      },
    ];
  }
  if (most === null) {
    return [
      {
        label: 'You spend',
        value: aYear('spending-solver', planned),
        note: isShort ? 'How much would last?' : 'Could it be more?',
      },
    ];
  }
  return isShort
    ? [
        {
          label: 'You can spend at most',
          value: aYear('spending-solver', most),
          note: `if markets stay steady; planned: ${fmtMoney(planned)}`,
        },
      ]
    : [
        {
          label: 'You can spend',
          value: aYear('spending-solver', planned),
          note: `as planned; ${fmtMoney(most)} if markets stay steady`,
        },
      ];
}

function lastingFacts({ view, adj }: AnsweredPlan): readonly Figure[] {
  const hardest = hardestYear(view);
  const taxed = highestTaxYear(view);
  const money = (year: number, amount: number) => fmtMoney(adj(year, amount));
  return [
    hardest
      ? {
          label: 'Hardest year',
          value: <FlowYearLink year={hardest.year.year}>{hardest.year.year}</FlowYearLink>,
          note: [
            `${money(hardest.year.year, spendingWithTaxAndPenalties(hardest.year))} needed`,
            ...(hardest.cause
              ? [`${money(hardest.year.year, hardest.cause.amount)} for ${hardest.cause.name}`]
              : []),
          ].join(', '),
        }
      : { label: 'Hardest year', value: 'none', note: 'income covers every year' },
    taxed
      ? {
          label: 'Highest tax',
          value: <FlowYearLink year={taxed.year}>{taxed.year}</FlowYearLink>,
          note: money(taxed.year, taxAndPenalties(taxed)),
        }
      : { label: 'Highest tax', value: 'none', note: 'no tax in any year' },
  ];
}

function shortFacts({ view, adj }: AnsweredPlan): readonly Figure[] {
  const { years, depletionYear } = view.result;
  const short = years.find(({ year }) => year === depletionYear);
  const after = floorYear(view);
  if (!short || !after) return [];
  return [
    {
      label: 'First year short',
      value: <FlowYearLink year={short.year}>{short.year}</FlowYearLink>,
      note: `${fmtMoney(adj(short.year, short.shortfall))} cannot be paid`,
    },
    {
      label: `To live on in ${after.year}`,
      value: fmtMoney(adj(after.year, after.incomes.total)),
      note: `expenses and tax: ${fmtMoney(adj(after.year, spendingWithTaxAndPenalties(after)))}`,
    },
  ];
}
