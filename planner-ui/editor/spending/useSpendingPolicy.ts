import type { SpendingPolicy } from '#engine/model/plan.ts';
import { usePlan } from '../../form/planContext.ts';

interface EditedPolicy {
  /** Undefined if the plan has no policy, which stands for a fixed target. */
  readonly policy: SpendingPolicy | undefined;
  /** Does nothing if the plan has no policy. */
  readonly changePolicy: (mutator: (policy: SpendingPolicy) => void) => void;
}

export function useSpendingPolicy(): EditedPolicy {
  const { plan, update } = usePlan();
  return {
    policy: plan.expenses.spendingPolicy,
    changePolicy: (mutator) =>
      update(({ expenses }) => {
        if (expenses.spendingPolicy) mutator(expenses.spendingPolicy);
      }),
  };
}
