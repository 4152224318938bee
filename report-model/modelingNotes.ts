import type { ProjectionResult } from '#engine/projection/simulate/simulatePlan.ts';
import { stateIssuesOf, stateTaxNotes } from './stateTaxNotes.ts';

/**
 * The projection's warnings. `stateTaxNotes` replaces those that repeat an issue of a state's tax,
 * because they name rules and fields that households never see.
 */
export function modelingNotes({
  warnings,
  years,
}: Pick<ProjectionResult, 'warnings' | 'years'>): string[] {
  const forTheRecord = new Set(years.flatMap(stateIssuesOf).map(({ message }) => message));
  return [...warnings.filter((warning) => !forTheRecord.has(warning)), ...stateTaxNotes(years)];
}
