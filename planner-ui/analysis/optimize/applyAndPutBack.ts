import { useState } from 'react';
import type { Plan } from '#engine/model/plan.ts';
import { usePlan } from '../../form/planContext.ts';
import {
  type AppliedChange,
  canCarryOut,
  carryOut,
  changeBetween,
} from '../insights/appliedChange.ts';

/** What the page last put into the plan, or took out again. */
interface LastChange extends AppliedChange {
  readonly isPutBack: boolean;
}

interface ApplyAndPutBack {
  /** Null before the first, and once the plan has moved on. */
  readonly lastChange: LastChange | null;
  /** Takes what to do to a copy of the plan. */
  readonly apply: (change: (copy: Plan) => void) => void;
  readonly putBack: () => void;
}

/** Changes the plan once for each press, and can take back what it did and nothing else. */
export function useApplyAndPutBack(): ApplyAndPutBack {
  const { plan, update } = usePlan();
  const [lastChange, setLastChange] = useState<LastChange | null>(null);
  const holds =
    lastChange !== null &&
    canCarryOut(plan, lastChange.isPutBack ? lastChange.operations : lastChange.undo);
  return {
    lastChange: holds ? lastChange : null,
    apply: (change) => {
      const copy = structuredClone(plan);
      change(copy);
      const made = changeBetween(plan, copy);
      setLastChange({ ...made, isPutBack: false });
      update((draft) => carryOut(draft, made.operations));
    },
    putBack: () => {
      if (lastChange === null) return;
      setLastChange({ ...lastChange, isPutBack: true });
      update((draft) => carryOut(draft, lastChange.undo));
    },
  };
}
