import type { ReactNode } from 'react';
import { possessiveOf } from '#engine/model/possessiveOf.ts';
import { useDialogs } from '../../dialogs/plannerDialogs.tsx';
import { usePlan } from '../../form/planContext.ts';

interface IncomeRemoval {
  /** `index` is the income's place in the plan. */
  readonly remove: (index: number) => Promise<void>;
  /** The confirmation dialog of `remove`, which the screen has to render. */
  readonly dialogs: ReactNode;
}

/** Removes an income. Asks first if an earnings record would be deleted with it. */
export function useIncomeRemoval(): IncomeRemoval {
  const { plan, update } = usePlan();
  const { confirm, dialogs } = useDialogs();
  const remove = async (index: number) => {
    const income = plan.incomes[index];
    if (income?.type === 'socialSecurity' && income.earnings?.length) {
      const owner = plan.household.people.find(({ id }) => id === income.personId);
      const isSure = await confirm({
        title: 'Remove this Social Security benefit?',
        body: `${owner ? possessiveOf(owner.name, 'Your') : 'Its'} earnings record goes with it.`,
        confirmLabel: 'Remove benefit',
        danger: true,
      });
      if (!isSure) return;
    }
    update(({ incomes }) => incomes.splice(index, 1));
  };
  return { remove, dialogs };
}
