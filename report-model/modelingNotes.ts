import type { ProjectionResult } from '#engine/projection/simulate/simulatePlan.ts';
import { stateIssuesOf, stateTaxNotes } from './stateTaxNotes.ts';

/**
 * What the projection has to say of itself. Of state tax, its own sentences are for the record: they name
 * rules and fields that a household never sees.
 */
export function modelingNotes({
  warnings,
  years,
}: Pick<ProjectionResult, 'warnings' | 'years'>): string[] {
  const forTheRecord = new Set(years.flatMap(stateIssuesOf).map(({ message }) => message));
  return [...warnings.filter((warning) => !forTheRecord.has(warning)), ...stateTaxNotes(years)];
}
