import { useState } from 'react';
import { usePlan } from '../form/planContext.ts';
import { useLocalText } from '../form/useLocalText.ts';
import { useWorkspaceReadOnly } from '../plans/PlanStoreProvider.tsx';
import { PLAN_NAME_MAX_LENGTH } from '../plans/planNames.ts';
import styles from './PlanName.module.css';

/** The plan's name, which can be changed where it stands. */
export function PlanName() {
  const { plan, update } = usePlan();
  const isReadOnly = useWorkspaceReadOnly();
  // An emptied field stays empty until it is left. Otherwise the next name would begin with "My
  // plan".
  const { text, setText, setFocused } = useLocalText(plan.name);
  const maxLength = useNameCap(plan.name.length);
  return (
    <input
      type="text"
      className={styles['name']}
      aria-label="Plan name"
      maxLength={maxLength}
      disabled={isReadOnly}
      value={text}
      onFocus={() => setFocused(true)}
      onChange={({ target }) => {
        setText(target.value);
        update((draft) => {
          // A name of blanks could not be seen, nor pressed in the list of plans.
          draft.name = target.value.trim() === '' ? 'My plan' : target.value;
        });
      }}
      onBlur={() => {
        setFocused(false);
        setText(plan.name);
      }}
    />
  );
}

/**
 * The greatest length that the field accepts: `PLAN_NAME_MAX_LENGTH`, or more if the name is
 * already longer.
 */
function useNameCap(length: number): number {
  const [longest, setLongest] = useState(PLAN_NAME_MAX_LENGTH);
  const cap = length > PLAN_NAME_MAX_LENGTH ? Math.max(longest, length) : PLAN_NAME_MAX_LENGTH;
  if (cap !== longest) setLongest(cap);
  return cap;
}
