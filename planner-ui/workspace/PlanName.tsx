import { useState } from 'react';
import { usePlan } from '../form/planContext.ts';
import { useWorkspaceReadOnly } from '../plans/PlanStoreProvider.tsx';
import { PLAN_NAME_MAX_LENGTH } from '../plans/planNames.ts';
import styles from './PlanName.module.css';

/** The plan's name, which can be changed where it stands. */
export function PlanName() {
  const { plan, update } = usePlan();
  const isReadOnly = useWorkspaceReadOnly();
  const { length } = plan.name;
  // A stored name may be longer than new ones. It is never cut, but it cannot grow.
  const [longest, setLongest] = useState(length);
  const cap = length > PLAN_NAME_MAX_LENGTH ? Math.max(longest, length) : PLAN_NAME_MAX_LENGTH;
  if (cap !== longest) setLongest(cap);
  return (
    <input
      type="text"
      className={styles['name']}
      aria-label="Plan name"
      maxLength={cap}
      disabled={isReadOnly}
      value={plan.name}
      onChange={({ target }) =>
        update((draft) => {
          draft.name = target.value || 'My plan';
        })
      }
    />
  );
}
