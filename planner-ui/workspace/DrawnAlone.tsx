import { type ReactNode, useCallback, useMemo, useReducer, useState } from 'react';
import { ParsedIssuesCtx, PlanCtx, useParsedIssues, usePlan } from '../form/planContext.ts';
import { useAfterPaint } from './useAfterPaint.ts';

interface DrawnAloneProps {
  /**
   * The record's place in the plan's list. When it changes, the record is drawn at once, because
   * its fields would otherwise edit another record.
   */
  readonly index: number;
  readonly children: ReactNode;
}

/**
 * Draws one of many records by itself, because drawing all of them at every keystroke would be too
 * slow. The record is drawn at once when it is edited, and after edits elsewhere only once typing
 * pauses.
 */
export function DrawnAlone({ index, children }: DrawnAloneProps) {
  const context = usePlan();
  const issues = useParsedIssues();
  const [edits, countEdit] = useReducer((count: number) => count + 1, 0);
  const { update } = context;
  const updateFromHere = useCallback(
    (mutator: Parameters<typeof update>[0]) => {
      countEdit();
      update(mutator);
    },
    [update],
  );
  const latest = useMemo(
    () => ({ context: { ...context, update: updateFromHere }, issues, children }),
    [context, updateFromHere, issues, children],
  );
  const isSettled = useAfterPaint(latest) === latest;

  const [shown, setShown] = useState({ latest, index, edits });
  const isOwnChange = shown.index !== index || shown.edits !== edits;
  if (shown.latest !== latest && (isOwnChange || isSettled)) setShown({ latest, index, edits });
  return (
    <PlanCtx value={shown.latest.context}>
      <ParsedIssuesCtx value={shown.latest.issues}>{shown.latest.children}</ParsedIssuesCtx>
    </PlanCtx>
  );
}
