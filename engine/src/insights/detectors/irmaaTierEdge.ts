import { groupedNumber } from '../../foundation/groupedNumber.ts';
import type { JsonRecord } from '../../foundation/jsonValues.ts';
import { wholeDollars } from '../../foundation/wholeDollars.ts';
import { requestsBehindConversions } from '../../optimizer/convertibleRequests.ts';
import { irmaaTierForMagi, irmaaTierThreshold } from '../../params/irmaa.ts';
import { packForYear } from '../../params/packForYear.ts';
import {
  medicareAnnualPremiumPerPerson,
  medicareTermsOf,
} from '../../projection/annualPass/healthcare/medicarePremium.ts';
import { type Prices, pricesOfRun } from '../../projection/simulate/prices.ts';
import type { YearResult } from '../../projection/yearResult.ts';
import {
  type DetectorContext,
  type DetectorEvaluation,
  InsightPreviewUnavailable,
} from '../card.ts';
import { type Finding, previewableDetector } from '../detector.ts';
import { MAX_YEARS_AHEAD } from './thresholds.ts';
import { yearsWithPatch } from './yearsWithPatch.ts';

const CLOSE_ABOVE_DOLLARS = 5_000;
/** How far below the threshold a smaller conversion aims. */
const CLEARANCE_DOLLARS = 250;

/**
 * Points out the first year, at most `MAX_YEARS_AHEAD` ahead, whose income is just above a
 * threshold of Medicare's surcharge (IRMAA).
 */
export const irmaaTierEdge = previewableDetector({
  id: 'irmaa-tier-edge',
  category: 'tax-brackets',
  version: 1,
  name: 'IRMAA tier edge',
  find(ctx) {
    const edge = firstEdge(ctx);
    return edge && edgeCard(ctx, edge);
  },
  preview: checkedTrim,
});

function firstEdge({ plan, projection }: DetectorContext): TierEdge | null {
  const { startYear, result } = projection;
  const prices = pricesOfRun(plan.assumptions, startYear, result.endYear, undefined);
  for (const year of result.years.slice(0, MAX_YEARS_AHEAD + 1)) {
    const edge = edgeOf(year, result.years, prices);
    if (edge !== null) return edge;
  }
  return null;
}

interface TierEdge {
  readonly year: YearResult;
  /** The year whose premiums follow from the income of `year`. */
  readonly premiumYear: number;
  readonly threshold: number;
  /**
   * How much less to convert to get below the threshold, if each dollar less lowers the income by a
   * dollar.
   */
  readonly trim: number;
  /** How much more the household pays than it would just below the threshold. */
  readonly cliff: number;
}

function edgeOf(year: YearResult, years: readonly YearResult[], prices: Prices): TierEdge | null {
  const { magi } = year;
  const charged = years.find((later) => later.year === year.year + 2);
  // With Form SSA-44, another year's income may determine the premiums.
  if (charged?.irmaaLookbackMagiYear !== year.year) return null;
  const insured = charged.people.filter(({ alive, ageAttained }) => alive && ageAttained >= 65);
  const { pack } = packForYear(charged.year);
  const { filingStatus, at, premiumScale } = medicareTermsOf({
    ...prices,
    pack,
    year: charged.year,
    filingStatusForYear: charged.filingStatus,
  });
  const tier = irmaaTierForMagi(pack, magi, filingStatus, at);
  if (tier === 0 || insured.length === 0) return null;
  const threshold = irmaaTierThreshold(pack, tier - 1, filingStatus, at);
  if (magi <= threshold || magi > threshold + CLOSE_ABOVE_DOLLARS) return null;

  const premiumAt = (income: number) => {
    const premium = medicareAnnualPremiumPerPerson(pack, income, filingStatus, at, premiumScale);
    return premium.partBAnnual + premium.partDSurchargeAnnual;
  };
  const perPerson = Math.max(0, premiumAt(magi) - premiumAt(Math.max(0, threshold - 1)));
  return {
    year,
    premiumYear: charged.year,
    threshold,
    trim: Math.ceil(magi - threshold + CLEARANCE_DOLLARS),
    cliff: insured.length * perPerson,
  };
}

function edgeCard(ctx: DetectorContext, edge: TierEdge): Finding {
  const { premiumYear, threshold, trim, cliff } = edge;
  const { year, magi } = edge.year;
  const income = wholeDollars(magi);
  const limit = wholeDollars(threshold);
  const saving = wholeDollars(cliff);
  return {
    title: 'IRMAA tier-edge proximity',
    rationale: `Your nominal MAGI of ${income} in ${year} is just over the ${premiumYear} IRMAA tier threshold of ${limit}. This will trigger higher Medicare premiums in ${premiumYear}.`,
    impact:
      cliff > 0
        ? {
            endingAfterTaxEstateDelta: cliff,
            qualitative: `Avoiding this tier could save roughly ${saving} of Medicare premiums in ${premiumYear}.`,
          }
        : {
            qualitative:
              'Limit conversion-driven nominal MAGI to stay just under the IRMAA threshold.',
          },
    confidence: 'high',
    severity: 'attention',
    evidence: [
      { label: `Nominal MAGI in ${year}`, value: income, year },
      {
        label: `IRMAA tier threshold (${premiumYear} premiums)`,
        value: limit,
        year: premiumYear,
      },
      {
        label: 'Amount over threshold',
        value: `$${groupedNumber(Math.ceil(magi - threshold))}`,
        year,
      },
      { label: `Medicare premium cliff in ${premiumYear}`, value: saving, year: premiumYear },
    ],
    learnSlug: 'irmaa-two-year-lookback',
    plannerRoute: 'optimize',
    action:
      strategyConversion(edge.year) > trim
        ? {
            kind: 'preview-scenario',
            scenarioName: 'Trim conversion below IRMAA tier',
            patch: trimmedConversionPatch(ctx, year, trim),
          }
        : { kind: 'advisory' },
  };
}

/**
 * Tries the smaller conversion on the projection, because it may not lower the income enough:
 * after-tax money in an IRA calls for a larger cut, and what is not converted may be withdrawn
 * instead.
 */
function checkedTrim(ctx: DetectorContext, { action, impact }: Finding): DetectorEvaluation {
  const edge = firstEdge(ctx);
  if (action.kind !== 'preview-scenario' || edge === null) return { action, impact };
  const tierIn = (years: readonly YearResult[]) =>
    years.find(({ year }) => year === edge.premiumYear)?.irmaaTier ?? 0;
  const { year } = edge.year;
  for (const trim of [edge.trim, 2 * edge.trim]) {
    const patch = trimmedConversionPatch(ctx, year, trim);
    if (tierIn(yearsWithPatch(ctx, patch)) < tierIn(ctx.projection.result.years)) {
      return { action: { ...action, patch }, impact };
    }
  }
  throw new InsightPreviewUnavailable(
    `Converting a little less in ${year} would not bring that year's income below the threshold, because the money would be withdrawn instead.`,
  );
}

/** A patch that repeats the projected conversions of the plan's strategy, with less in one year. */
export function trimmedConversionPatch(
  { plan, projection: { result } }: DetectorContext,
  flaggedYear: number,
  trim: number,
): JsonRecord {
  const wanted = result.years
    .map((converting) => ({
      year: converting.year,
      amount: strategyConversion(converting) - (converting.year === flaggedYear ? trim : 0),
    }))
    .filter(({ amount }) => amount > 1);
  const conversions = requestsBehindConversions(plan, result, wanted);
  return { strategies: { rothConversion: { mode: 'manual', conversions } } };
}

/**
 * What the plan's strategy converts in a year. Conversions that name their accounts are left out,
 * because they stay in the plan whatever its strategy is.
 */
function strategyConversion({
  rothConversion,
  rothConversionActionExecution,
}: Pick<YearResult, 'rothConversion' | 'rothConversionActionExecution'>): number {
  const named = rothConversionActionExecution?.evidence ?? [];
  const cents = named.reduce((sum, { executedAmount }) => sum + executedAmount, 0);
  return rothConversion - cents / 100;
}
