import { useEffect, useState } from 'react';
import type { Option } from '../../kit/option.ts';
import { listExampleSummaries } from '../../plans/deviceDatabase.ts';
import { isExamplePlanId } from '../../plans/examplePlanId.ts';
import { listPlansVia } from '../../plans/listPlansVia.ts';
import { usePlanStore } from '../../plans/PlanStoreProvider.tsx';
import type { PlanStore } from '../../plans/planStore.ts';

/** The user's plans, then the examples opened on this device. Null while they are read. */
export function usePlanChoices(): readonly Option<string>[] | 'unreadable' | null {
  const store = usePlanStore();
  const [choices, setChoices] = useState<readonly Option<string>[] | 'unreadable' | null>(null);
  useEffect(() => {
    let isCurrent = true;
    const show = (found: readonly Option<string>[] | 'unreadable') => {
      if (isCurrent) setChoices(found);
    };
    listChoices(store).then(show, () => show('unreadable'));
    return () => {
      isCurrent = false;
    };
  }, [store]);
  return choices;
}

async function listChoices(store: PlanStore): Promise<readonly Option<string>[]> {
  const [plans, examples] = await Promise.all([
    listPlansVia(store),
    // If the examples cannot be read, the user's own plans can still be compared.
    listExampleSummaries().catch(() => []),
  ]);
  return [...plans, ...examples].map(({ id, name }) => ({
    value: id,
    label: isExamplePlanId(id) ? `${name} (example)` : name,
  }));
}
