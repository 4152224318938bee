import { hasIssueAt, hasIssueUnder } from '../../planFields/issueQueries.ts';

/**
 * Says which issue keeps a ladder from being priced: one in its own entries, or one in the list of
 * ladders. Null if there is none.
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
