import { useState } from 'react';
import { type ClaimAgeSweep, claimAgeSweepSize } from '#engine/decisions/claimAgeSweep.ts';
import type { ObjectivePolicyId } from '#engine/decisions/objectivePolicies.ts';
import type { AskedPlan } from '../../plannerWorker/askedPlan.ts';
import { askPlanner } from '../../plannerWorker/askPlanner.ts';
import { type Question, useAnswer } from '../../plannerWorker/useAnswer.ts';

/** A sweep, with the plan that it was made for. */
export interface SweptPlan extends AskedPlan {
  readonly sweep: ClaimAgeSweep;
}

export interface ClaimSweep {
  readonly objectiveId: ObjectivePolicyId;
  readonly setObjectiveId: (id: ObjectivePolicyId) => void;
  readonly question: Question<SweptPlan>;
}

/** Waits for a pause in typing or in choosing an aim, so that not every change starts a run. */
const SWEEP_DEBOUNCE_MS = 200;

/** Looks for the best claim ages after each change, as long as they are shown. */
export function useClaimSweep({ plan, startYear }: AskedPlan, isShown: boolean): ClaimSweep {
  const [objectiveId, setObjectiveId] = useState<ObjectivePolicyId>('max-after-tax-estate');
  const question = useAnswer({
    inputs: [plan, startYear, objectiveId],
    ask: async ({ signal, onProgress }) => {
      const size = claimAgeSweepSize(plan, startYear);
      const sweep = await askPlanner(
        'claimAgeSweep',
        { plan, startYear, objectivePolicyId: objectiveId },
        { signal, onProgress: (completed) => onProgress(completed / size) },
      );
      return { plan, startYear, sweep };
    },
    startsAfterMs: isShown ? SWEEP_DEBOUNCE_MS : null,
  });
  return { objectiveId, setObjectiveId, question };
}
