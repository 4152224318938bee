import { useSyncExternalStore } from 'react';
import type { Plan } from '#engine/model/plan.ts';
import { closingQuestion } from '../kit/closingQuestion.ts';

/** The edits of a plan since it was last stored. */
export interface UnstoredEdits {
  /** The version to be stored in the plan's place. Null if there is none. */
  readonly plan: Plan | null;
  /** The version to be stored as a draft, because it is not valid. Null if there is none. */
  readonly draft: Plan | null;
}

/**
 * Edits that a store did not accept, by the plan's id. They are kept when their page is closed, so
 * that they are there when the plan is opened again. While there are any, closing the window asks
 * first.
 */
let refused: ReadonlyMap<string, UnstoredEdits> = new Map();
const askBeforeClosing = closingQuestion();
const listeners = new Set<() => void>();

export function refusedEdits(planId: string): UnstoredEdits | null {
  return refused.get(planId) ?? null;
}

export function setRefusedEdits(planId: string, edits: UnstoredEdits | null): void {
  if (edits === refusedEdits(planId)) return;
  const next = new Map(refused);
  if (edits) next.set(planId, edits);
  else next.delete(planId);
  refused = next;
  askBeforeClosing(refused.size > 0);
  for (const listener of listeners) listener();
}

/** The plans whose last edits a store has refused. They contain these edits. */
export function useRefusedPlans(): readonly Plan[] {
  const edits = useSyncExternalStore(
    (listener) => {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    () => refused,
  );
  return [...edits.values()].flatMap(({ plan, draft }) => draft ?? plan ?? []);
}
