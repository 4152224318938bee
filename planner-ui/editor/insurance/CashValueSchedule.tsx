/*
 * Edits the table of ages and cash values of one permanent life policy, and points out what is
 * wrong with it. Everything shown derives from the `rows` passed in; edits go back through
 * `changePolicy`, which finds the policy by its index in the plan and ignores other kinds. Two
 * kinds of feedback exist side by side: an issue the plan reports for the whole schedule, and a
 * milder warning about repeated ages that is worked out here.
 */
import { useId } from 'react';
import { joinNatural } from '#engine/foundation/yearLists.ts';
import type { PermanentLifePolicy } from '#engine/model/plan.ts';
import { MoneyField } from '../../form/MoneyField.tsx';
import { NumberField } from '../../form/NumberField.tsx';
import { useFieldIssue, usePlan } from '../../form/planContext.ts';
import { addAndFocus } from '../../kit/addAndFocus.ts';
import { Button } from '../../kit/Button.tsx';
import { Notice } from '../../kit/Notice.tsx';
import { RowsEditor } from '../../kit/RowsEditor.tsx';
import styles from './CashValueSchedule.module.css';
import { nextFreeAge } from './nextFreeAge.ts';

/**
 * Taken from the policy type, so it follows the model. `NonNullable` is needed because a policy
 * may have no schedule yet.
 */
type ScheduleRow = NonNullable<PermanentLifePolicy['cashValueSchedule']>[number];

/** The ages that a plan accepts. */
const AGES = { min: 0, max: 120 };
/**
 * Age proposed for the first row, when there is no highest age to continue from.
 */
const USUAL_FIRST_AGE = 65;

interface CashValueScheduleProps {
  readonly rows: readonly ScheduleRow[];
  /** The policy's place in the plan. */
  readonly index: number;
}

/** Fields for what a policy is worth at each age, according to the insurer's illustration. */
export function CashValueSchedule({ rows, index }: CashValueScheduleProps) {
  const { update } = usePlan();
  // Links the advice to the fieldset. It must be unique on the page, since several policies can
  // show a schedule at once.
  const adviceId = useId();
  const path = `insurance.${index}.cashValueSchedule`;
  const issue = useFieldIssue(path);
  const ages = rows.map(({ age }) => age);
  // Keeps an age whose first position is not its own, then drops repeats: 70, 70, 71, 70 leaves 70
  // twice after the filter and once after the set.
  const repeated = [...new Set(ages.filter((age, at) => ages.indexOf(age) !== at))];
  // Starts looking one past the highest age. An empty schedule needs its own start because
  // `Math.max()` of nothing is -Infinity. If the start lies beyond the range, a lower free age is
  // used: with a highest age of 120, the start is 121 and the result can be 119. Null means that
  // no age is free.
  const nextAge = nextFreeAge(
    ages,
    rows.length > 0 ? Math.max(...ages) + 1 : USUAL_FIRST_AGE,
    AGES,
  );
  // The check of the kind also narrows the type, so mutators can use `cashValueSchedule` without
  // testing again.
  const changePolicy = (mutator: (policy: PermanentLifePolicy) => void) =>
    update(({ insurance }) => {
      const policy = insurance[index];
      if (policy?.kind === 'permanentLife') mutator(policy);
    });
  // Rows are addressed and keyed by position, because an age can change while it is edited and can
  // occur twice. A cleared age keeps its former value, while a cleared value becomes 0.
  const setRow = (at: number, changes: Partial<ScheduleRow>) =>
    changePolicy(({ cashValueSchedule }) => {
      const row = cashValueSchedule?.[at];
      if (row) Object.assign(row, changes);
    });
  return (
    <fieldset
      className={styles['schedule']}
      data-path={path}
      aria-invalid={issue !== null}
      aria-describedby={issue ? adviceId : undefined}
      tabIndex={-1}
    >
      <legend>Cash-value schedule (age → value)</legend>
      <RowsEditor
        label="Cash value by age"
        path={path}
        columns={['Age', 'Value']}
        rows={rows.map(({ age, value }, at) => ({
          key: at,
          name: `schedule row ${at + 1}`,
          fields: [
            <NumberField
              key="age"
              labelEnd={`, row ${at + 1}`}
              path={`${path}.${at}.age`}
              value={age}
              onCommit={(entry) => setRow(at, { age: Math.round(entry ?? age) })}
            />,
            <MoneyField
              key="value"
              labelEnd={`, row ${at + 1}`}
              path={`${path}.${at}.value`}
              value={value}
              onCommit={(amount) => setRow(at, { value: amount ?? 0 })}
            />,
          ],
          // Later rows move up by one, so their paths, names and keys change with them.
          onRemove: () => changePolicy(({ cashValueSchedule }) => cashValueSchedule?.splice(at, 1)),
        }))}
      />
      {issue && (
        <p id={adviceId} className={styles['advice']}>
          {issue.advice}
        </p>
      )}
      <div role="status">
        {repeated.length > 0 && (
          <Notice kind="warn">
            {repeated.length === 1 ? 'Age' : 'Ages'} {joinNatural(repeated.map(String))}{' '}
            {repeated.length === 1 ? 'appears' : 'each appear'} more than once in this schedule.
            Keep one value per age so the illustration reads as one line.
          </Notice>
        )}
      </div>
      <Button
        small
        disabled={nextAge === null}
        title={
          nextAge === null
            ? `Every age up to ${AGES.max}, the highest an illustration can hold, already has a row.`
            : undefined
        }
        onClick={() =>
          addAndFocus(() =>
            changePolicy((policy) => {
              // Repeats the condition that disables the button, and narrows `nextAge` to a number
              // for the push.
              if (nextAge === null) return;
              // The caller passes an empty array for a policy without a schedule, so the array has
              // to be created in the plan before the first push.
              policy.cashValueSchedule ??= [];
              policy.cashValueSchedule.push({ age: nextAge, value: 0 });
            }),
          )
        }
      >
        + Schedule row
      </Button>
    </fieldset>
  );
}
