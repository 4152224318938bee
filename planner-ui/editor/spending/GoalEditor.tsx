/*
 * Edits one entry of the plan's list of one-time goals. GoalEditor builds a change function that
 * finds the goal by its index inside a plan update, and its own fields and the nested flexible
 * ones write through it. Year, layer, flexibility and partial funding go through helpers from
 * goalChanges, while the label, the amount and the optional members are set directly. The label
 * field keeps a little state of its own, so that it can look empty while the plan holds a name.
 */
import { useState } from 'react';
import type { OneTimeGoal } from '#engine/model/plan.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { CheckboxField } from '../../form/CheckboxField.tsx';
import { MoneyField } from '../../form/MoneyField.tsx';
import { NumberField, PercentField } from '../../form/NumberField.tsx';
import { usePlan } from '../../form/planContext.ts';
import { SelectField } from '../../form/SelectField.tsx';
import { TextField } from '../../form/TextField.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { Fold } from '../../kit/Fold.tsx';
import { Record } from '../../kit/Record.tsx';
import { moveGoal, setFlexibility, setLayer, setPartialFunding } from './goalChanges.ts';

/** The name of a goal that the user has not named. */
export const NO_LABEL = 'Goal';

const LAYERS = [
  { value: 'target', label: 'Target' },
  { value: 'required', label: 'Required' },
  { value: 'ideal', label: 'Ideal' },
  { value: 'excess', label: 'Excess' },
] as const;

const FLEXIBILITIES = [
  { value: 'fixed', label: 'Fixed' },
  { value: 'movable', label: 'Movable' },
  { value: 'skippable', label: 'Skippable' },
] as const;

/**
 * Runs the mutator on the goal inside a plan update. Mutators must change the goal that they
 * receive, not the goal prop, which is the rendered value.
 */
type ChangeGoal = (mutator: (goal: OneTimeGoal) => void) => void;

interface GoalEditorProps {
  readonly goal: OneTimeGoal;
  /**
   * Must be the position of this same goal in expenses.oneTimeGoals, because values are read from
   * the goal but written by index.
   */
  readonly index: number;
  readonly title: string;
  readonly onRemove: () => void;
}

/**
 * A missing layer reads as target and a missing flexibility as fixed, so a new goal shows no
 * flexible fields. The fold is told that it is set as soon as either member is present, whatever
 * its value.
 */
export function GoalEditor({ goal, index, title, onRemove }: GoalEditorProps) {
  const { update } = usePlan();
  const path = `expenses.oneTimeGoals.${index}`;
  const change: ChangeGoal = (mutator) =>
    update(({ expenses }) => {
      // Looks the goal up again in the plan being updated. If the list has no entry at this index,
      // the edit is dropped.
      const own = expenses.oneTimeGoals[index];
      if (own) mutator(own);
    });
  return (
    <Record title={title} figure={`${fmtMoney(goal.amount)} in ${goal.year}`} onRemove={onRemove}>
      <Fields>
        <GoalLabelField
          path={`${path}.label`}
          label={goal.label}
          onCommit={(label) =>
            change((own) => {
              own.label = label;
            })
          }
        />
        <NumberField
          path={`${path}.year`}
          step={1}
          value={goal.year}
          onCommit={(year) => change((own) => moveGoal(own, year ?? 0))}
        />
        <MoneyField
          path={`${path}.amount`}
          value={goal.amount}
          onCommit={(amount) =>
            change((own) => {
              own.amount = amount ?? 0;
            })
          }
        />
      </Fields>
      <Fold
        title="How firm it is"
        isSet={goal.classification !== undefined || goal.flexibility !== undefined}
      >
        <Fields>
          <SelectField
            help="Which part of your spending pays for it. Required goals come first, excess goals last."
            path={`${path}.classification`}
            options={LAYERS}
            value={goal.classification ?? 'target'}
            onCommit={(layer) => change((own) => setLayer(own, layer))}
          />
          <SelectField
            help="A fixed goal is paid in its year whatever happens. Guardrails may move the others within their years, and give up what cannot be paid for by the last one."
            path={`${path}.flexibility`}
            options={FLEXIBILITIES}
            value={goal.flexibility ?? 'fixed'}
            onCommit={(flexibility) => change((own) => setFlexibility(own, flexibility))}
          />
          {(goal.flexibility ?? 'fixed') !== 'fixed' && (
            <FlexibleGoalFields goal={goal} path={path} change={change} />
          )}
        </Fields>
      </Fold>
    </Record>
  );
}

interface GoalLabelFieldProps {
  readonly path: string;
  readonly label: string;
  readonly onCommit: (label: string) => void;
}

/**
 * The field may be empty while the user changes the name, although the plan always contains one.
 */
function GoalLabelField({ path, label, onCommit }: GoalLabelFieldProps) {
  // With the label Car, clearing the field stores Goal and sets this flag, so the field stays
  // blank instead of jumping to Goal. Entering Van resets the flag and stores Van. If the user
  // leaves the field blank, the blur resets the flag and Goal appears.
  const [isEmptied, setEmptied] = useState(false);
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the element only watches the focus of its field
    <div onBlur={() => setEmptied(false)}>
      <TextField
        path={path}
        value={isEmptied ? '' : label}
        onCommit={(text) => {
          setEmptied(text === '');
          onCommit(text || NO_LABEL);
        }}
      />
    </div>
  );
}

interface FlexibleGoalFieldsProps {
  readonly goal: OneTimeGoal;
  readonly path: string;
  readonly change: ChangeGoal;
}

function FlexibleGoalFields({ goal, path, change }: FlexibleGoalFieldsProps) {
  // Builds the props shared by the inputs that may be blank. An absent member is shown as null,
  // and null removes the member again, so blank and never set are the same in the plan.
  const optional = (member: 'earliestYear' | 'latestYear' | 'priority') => ({
    path: `${path}.${member}`,
    step: 1,
    allowNull: true,
    value: goal[member] ?? null,
    onCommit: (value: number | null) =>
      change((own) => {
        // Compares with null instead of testing for truthiness, so that an entered 0, such as a
        // priority of 0, is stored rather than deleted.
        if (value === null) delete own[member];
        else own[member] = value;
      }),
  });
  return (
    <>
      <NumberField
        {...optional('earliestYear')}
        help="Strong markets may bring the goal forward to this year. Blank: not at all."
      />
      <NumberField
        {...optional('latestYear')}
        help="Weak markets may put the goal off until this year. Blank: not at all."
      />
      <NumberField
        {...optional('priority')}
        help="Of goals in the same layer, the one with the lowest number is paid first. Blank: in the order of this list."
      />
      <CheckboxField
        label="Allow partial funding"
        help="Pays a part of the goal when there is not enough for all of it."
        value={goal.allowPartialFunding ?? false}
        onCommit={(isAllowed) => change((own) => setPartialFunding(own, isAllowed))}
      />
      {goal.allowPartialFunding && (
        <PercentField
          help="The least of the goal that is worth paying for."
          path={`${path}.minFundingPct`}
          step={5}
          value={goal.minFundingPct ?? null}
          onCommit={(pct) =>
            change((own) => {
              // Unlike the optional members above, an empty entry is kept as 0 here, which then
              // shows as 0 and not as blank.
              own.minFundingPct = pct ?? 0;
            })
          }
        />
      )}
    </>
  );
}
