import type { ProjectionResult } from '#engine/projection/simulate/simulatePlan.ts';
import { stateIssuesOf, stateTaxNotes } from './stateTaxNotes.ts';

/**
 * The notes on how the projection was computed. `stateTaxNotes` replaces the projection's warnings
 * about state tax, because these name rules and fields that households never see.
 */
export function modelingNotes({
  warnings,
  years,
}: Pick<ProjectionResult, 'warnings' | 'years'>): string[] {
  const forTheRecord = new Set(years.flatMap(stateIssuesOf).map(({ message }) => message));
  return [...warnings.filter((warning) => !forTheRecord.has(warning)), ...stateTaxNotes(years)];
}
