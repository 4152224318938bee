/*
 * Walks the projected years in order and turns the first one at or just above the credit boundary
 * into an advisory finding. `findEdge` judges one year: it leaves if a figure is missing, gathers
 * the evidence that both cases share, then tries the case above the boundary before the case at
 * it. `edgeCard` adds the parts that do not depend on the case.
 */
import { acaParametersForCoverageYear } from '../../params/lookups.ts';
import type { YearResult } from '../../projection/yearResult.ts';
import type { InsightEvidence } from '../card.ts';
import { formatEvidenceUsd } from '../cardText.ts';
import { advisoryDetector, type Finding } from '../detector.ts';

/**
 * The limit is inclusive: with a boundary of 400, an income at 425% still gets a card and one at
 * 425.01% does not.
 */
const CLOSE_ABOVE_PCT_POINTS = 25;
const MIN_CREDIT_DOLLARS = 1;

/**
 * Points out the first year whose income is just above the limit for premium tax credits, or
 * exactly at the limit with a credit to lose.
 */
export const acaThresholdProximity = advisoryDetector({
  id: 'aca-threshold-proximity',
  category: 'tax-brackets',
  version: 1,
  find({ projection }) {
    // The earliest year wins even if a later one would be more severe, so a plan gets at most one
    // card.
    for (const year of projection.result.years) {
      const finding = findEdge(year);
      if (finding !== null) return finding;
    }
    return null;
  },
});

function findEdge({ year, aca }: YearResult): Finding | null {
  // `NOT_PRICED` lets the destructuring work for a year without `aca`. The `!aca` test that
  // follows is still needed, because `aca.cliffState` is read further down.
  const { householdMagi, federalPovertyLine, fplPct } = aca ?? NOT_PRICED;
  if (!aca || householdMagi === null || federalPovertyLine === null || fplPct === null) return null;
  // The boundary is looked up for the year being judged, not for the projection's first year.
  const boundary = acaParametersForCoverageYear(year).params.aca.maxFplPctForCredit;
  const evidence = [
    { label: `Household MAGI in ${year}`, value: formatEvidenceUsd(householdMagi), year },
    {
      label: `Federal poverty line in ${year}`,
      value: formatEvidenceUsd(federalPovertyLine),
      year,
    },
    { label: `FPL percentage in ${year}`, value: `${fplPct.toFixed(2)}%`, year },
    { label: 'ACA credit boundary', value: `${boundary.toFixed(2)}%`, year },
  ];
  const over = fplPct - boundary;
  // The state and the percentage must agree. A year at 410% whose state is `unsupported` gets no
  // card.
  if (aca.cliffState === 'above-cliff' && over > 0 && fplPct <= boundary + CLOSE_ABOVE_PCT_POINTS) {
    return edgeCard(year, {
      severity: 'info',
      rationale: `Household MAGI is slightly over the ${boundary}% FPL ACA credit boundary in ${year}. Reducing MAGI below the boundary can restore credit eligibility (subject to the credit's other conditions); whether a credit is payable then depends on benchmark premiums versus the required contribution. Preview it before acting.`,
      qualitative:
        'A small MAGI reduction may restore premium-tax-credit eligibility; the payable credit depends on benchmark premiums vs required contribution.',
      evidence: [
        ...evidence,
        {
          label: `FPL overage above credit boundary in ${year}`,
          value: `${formatOverageDelta(over)} percentage points`,
          year,
        },
      ],
    });
  }
  // An unknown credit counts as zero, so a year at the boundary without a modeled credit gives no
  // card.
  const credit = aca.modeledAllowablePtc ?? 0;
  if (aca.cliffState !== 'at-cliff' || credit < MIN_CREDIT_DOLLARS) return null;
  return edgeCard(year, {
    severity: 'attention',
    rationale: `Household MAGI is exactly at the ${boundary}% FPL ACA credit boundary in ${year}. A small increase can eliminate the modeled premium tax credit, so review income and conversion timing before the year closes.`,
    qualitative:
      'A small MAGI increase would eliminate the modeled premium tax credit; there is no headroom at the boundary.',
    evidence: [
      ...evidence,
      { label: 'Modeled premium tax credit at stake', value: formatEvidenceUsd(credit), year },
    ],
  });
}

const NOT_PRICED = { householdMagi: null, federalPovertyLine: null, fplPct: null };

/**
 * `qualitative` is kept apart from the finding's own fields because `edgeCard` has to nest it
 * under `impact`.
 */
interface Edge extends Pick<Finding, 'severity' | 'rationale'> {
  readonly qualitative: string;
  readonly evidence: readonly InsightEvidence[];
}

function edgeCard(year: number, { qualitative, ...edge }: Edge): Finding {
  return {
    ...edge,
    title: `ACA credit threshold proximity in ${year}`,
    impact: { qualitative },
    confidence: 'medium',
    plannerRoute: 'optimize',
    action: { kind: 'advisory' },
  };
}

/**
 * Two significant digits keep a tiny overage visible, where fixed decimals would show 0.00. Large
 * ones are rounded too: 123.4 becomes "120".
 */
const twoDigits = new Intl.NumberFormat('en-US', {
  minimumSignificantDigits: 2,
  maximumSignificantDigits: 2,
  useGrouping: false,
});

/** Writes percentage points with two significant digits: "0.50", "3.1", "12". */
export function formatOverageDelta(delta: number): string {
  // Comparisons with NaN are false, so NaN ends up as "0" together with zero, negative and
  // infinite values.
  return delta > 0 && delta < Infinity ? twoDigits.format(delta) : '0';
}
