import type { ProjectionResult } from '#engine/projection/simulate/simulatePlan.ts';
import { stateIssuesOf, stateTaxNotes } from './stateTaxNotes.ts';

/**
 * The notes on how the projection was computed. Its own warnings about state tax name rules and
 * fields that households never see, so `stateTaxNotes` replaces them.
 */
export function modelingNotes({
  warnings,
  years,
}: Pick<ProjectionResult, 'warnings' | 'years'>): string[] {
  const forTheRecord = new Set(years.flatMap(stateIssuesOf).map(({ message }) => message));
  return [...warnings.filter((warning) => !forTheRecord.has(warning)), ...stateTaxNotes(years)];
}
