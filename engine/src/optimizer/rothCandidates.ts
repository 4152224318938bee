import type { DecisionCandidate } from '../decisions/candidate.ts';
import type { DecisionContext } from '../decisions/evaluateCandidate.ts';
import type { RothConversionStrategy } from '../model/strategies.ts';
import { AGGREGATE_RETIREMENT_ACTION_EXPLORATION } from './aggregateExploration.ts';
import {
  type ConversionWindow,
  conversionWindowBoundaries,
  WINDOW_SUFFIXES,
} from './conversionWindows.ts';

export type FillStrategy = Extract<RothConversionStrategy, { mode: 'fillToTarget' }>;

type YearSpan = Pick<FillStrategy, 'startYear' | 'endYear'>;

export const simpleRothConversionGenerator = {
  id: 'roth-fill-to-target' as const,
  /**
   * Plain schedules that a household could think of itself: each fills its years up to a tax
   * target.
   */
  generate(context: DecisionContext): DecisionCandidate[] {
    const { startYear, endYear, years } = context.baselineResult;
    const hasCredit = years.some(({ aca }) => aca?.readiness === 'actionable');
    return [
      ...FILLS.filter(({ target }) => target !== 'acaCliff' || hasCredit).map((fill) =>
        fillOfAllYears(fill, { startYear, endYear }),
      ),
      ...conversionWindowBoundaries(context, startYear, endYear).flatMap((window) =>
        WINDOW_RATES.map((rate) => fillOfWindow(rate, window, startYear)),
      ),
    ];
  },
};

/** All candidates that the generator could make for these years, whatever the household. */
export function possibleFills(span: YearSpan): DecisionCandidate[] {
  const year = span.endYear + 1;
  return [
    ...FILLS.map((fill) => fillOfAllYears(fill, span)),
    ...Object.values(WINDOW_SUFFIXES).flatMap((suffixOf) =>
      WINDOW_RATES.map((rate) =>
        fillOfWindow(rate, { year, suffix: suffixOf(year) }, span.startYear),
      ),
    ),
  ];
}

interface Fill extends Pick<FillStrategy, 'target' | 'targetValue'> {
  readonly id: string;
  readonly label: string;
  readonly category: 'roth' | 'tax-cliff';
}

const FILLS: readonly Fill[] = [
  ...[10, 12, 22, 24].map(
    (rate): Fill => ({
      id: `bracket-${rate}`,
      label: `Fill the ${rate}% bracket`,
      category: 'roth',
      target: 'topOfBracket',
      targetValue: rate,
    }),
  ),
  {
    id: 'irmaa-tier-1-cap',
    label: 'Convert up to the first IRMAA tier',
    category: 'tax-cliff',
    target: 'irmaaTier',
    targetValue: 1,
  },
  {
    id: 'aca-cliff-cap',
    label: 'Convert up to the ACA cliff',
    category: 'tax-cliff',
    target: 'acaCliff',
    targetValue: null,
  },
];

const WINDOW_RATES = [12, 22, 24];

function fillOfAllYears(fill: Fill, span: YearSpan): DecisionCandidate {
  const limit = fill.label.toLowerCase().replace(/^(fill|convert up to) /, '');
  return fillCandidate(
    fill,
    `Roth conversions each year up to ${limit}, evaluated on the exact ledger.`,
    span,
  );
}

function fillOfWindow(
  rate: number,
  { year, suffix }: ConversionWindow,
  startYear: number,
): DecisionCandidate {
  return fillCandidate(
    {
      id: `bracket-${rate}-until-${year}`,
      label: `Fill the ${rate}% bracket ${suffix}`,
      category: 'roth',
      target: 'topOfBracket',
      targetValue: rate,
    },
    `Roth conversions up to the ${rate}% bracket in each year before ${year}, evaluated on the exact ledger.`,
    { startYear, endYear: year - 1 },
  );
}

function fillCandidate(
  { id, label, category, target, targetValue }: Fill,
  explanation: string,
  { startYear, endYear }: YearSpan,
): DecisionCandidate {
  return {
    id,
    source: 'heuristic',
    category,
    label,
    explanation,
    planPatch: fillToTargetPatch({ mode: 'fillToTarget', target, targetValue, startYear, endYear }),
    retirementActionReadiness: AGGREGATE_RETIREMENT_ACTION_EXPLORATION,
  };
}

export const fillToTargetPatch = (rothConversion: FillStrategy) => ({
  strategies: { rothConversion },
});
