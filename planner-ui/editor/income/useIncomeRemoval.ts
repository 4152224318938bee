import type { ReactNode } from 'react';
import { possessiveOf } from '#engine/model/possessiveOf.ts';
import { useDialogs } from '../../dialogs/plannerDialogs.tsx';
import { usePlan } from '../../form/planContext.ts';

interface IncomeRemoval {
  /** Takes the income's place in the plan. */
  readonly remove: (index: number) => Promise<void>;
  /** What `remove` may ask, which the screen has to show. */
  readonly dialogs: ReactNode;
}

/** Removes an income at once, unless years of earnings that somebody entered go with it. */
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
