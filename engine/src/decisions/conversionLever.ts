import { AGGREGATE_ROTH_CONVERSION_EPSILON_PLAN_DOLLARS as EPSILON } from '../projection/constants.ts';
import type { ProjectionResult } from '../projection/simulate/simulatePlan.ts';

/** What `SimulateOptions.additionalBracketFill` did in a year, or why it did nothing. */
export type LeverReason =
  'named-conversions' | 'raised' | 'covered' | 'short' | 'no-balance' | 'fill-limited' | 'no-room';

export interface LeverYear {
  readonly year: number;
  readonly reason: LeverReason;
  readonly notes: readonly string[];
}

type LeverProjection = Pick<ProjectionResult, 'years' | 'additionalBracketFill'>;
type BracketFill = NonNullable<ProjectionResult['additionalBracketFill']>[number];

export function leverYears({ years, additionalBracketFill = [] }: LeverProjection): LeverYear[] {
  const convertedIn = new Map(years.map(({ year, rothConversion }) => [year, rothConversion]));
  return additionalBracketFill.map((fill) => {
    const { year, fillNotes, ledgerNotes } = fill;
    const reason = reasonOf(fill, convertedIn.get(year) ?? 0);
    const notes = reason === 'fill-limited' ? [...fillNotes, ...ledgerNotes] : ledgerNotes;
    return { year, reason, notes };
  });
}

function reasonOf(fill: BracketFill, converted: number): LeverReason {
  const { ownTargetPlanDollars, fillTargetPlanDollars, convertiblePlanDollars } = fill;
  const own = Math.min(ownTargetPlanDollars, convertiblePlanDollars);
  if (fill.suppressedByNamedConversions) return 'named-conversions';
  if (converted > own + EPSILON) return 'raised';
  if (converted > EPSILON && converted >= fillTargetPlanDollars - EPSILON) return 'covered';
  if (fillTargetPlanDollars > converted + EPSILON) return 'short';
  if (convertiblePlanDollars <= EPSILON) return 'no-balance';
  return fill.fillNotes.length > 0 ? 'fill-limited' : 'no-room';
}
