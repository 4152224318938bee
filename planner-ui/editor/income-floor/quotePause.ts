import { hasIssueAt, hasIssueUnder } from '../../planFields/issueQueries.ts';

/**
 * The reason why a ladder cannot be priced now: an issue in its own entries, or in the list of
 * ladders. Null if it can be priced.
 */
export function quotePause(issues: readonly string[], index: number): string | null {
  if (hasIssueUnder(issues, `incomeFloor.ladders.${index}`)) {
    return 'Quote paused: an entry on this ladder is invalid, so it cannot be priced yet. The issue list at the end of this section names the field; the last quoted cost no longer applies.';
  }
  if (hasIssueAt(issues, 'incomeFloor') || hasIssueAt(issues, 'incomeFloor.ladders')) {
    return "Quote paused: the ladder list itself has an issue to fix before any ladder can be priced; this ladder's own entries may be fine. The issue list at the end of this section names it; the last quoted cost no longer applies.";
  }
  return null;
}
