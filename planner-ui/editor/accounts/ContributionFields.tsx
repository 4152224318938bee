import {
  type Account,
  type BalanceAccount,
  type ContributionPhase,
  isLogicalBalanceAccount,
} from '#engine/model/plan.ts';
import { ageOfPerson } from '../../explain/householdTexts.ts';
import { CheckboxField } from '../../form/CheckboxField.tsx';
import { MoneyField } from '../../form/MoneyField.tsx';
import { NumberField, PercentField } from '../../form/NumberField.tsx';
import { usePlan } from '../../form/planContext.ts';
import { SelectField } from '../../form/SelectField.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { RowsEditor } from '../../kit/RowsEditor.tsx';
import { LEARN } from '../../learn/learnLinks.ts';
import { Subsection } from '../Subsection.tsx';
import styles from './accountEditor.module.css';
import { isOrdinarySavings } from './accountKinds.ts';
import { useAccountCommit } from './useAccountCommit.ts';

const INHERITED_CONTRIBUTIONS_BLOCKED_HINT =
  'Nobody can pay into an inherited account, so it takes no contributions.';

const NEW_PHASE: ContributionPhase = {
  annualAmount: 0,
  fromAge: null,
  toAge: null,
  escalationPct: 0,
};

interface ContributionFieldsProps {
  readonly account: Account;
  readonly index: number;
}

/** Fields for the contributions to an account: the same amount each year, or phases. */
export function ContributionFields({ account, index }: ContributionFieldsProps) {
  const commit = useAccountCommit(index);
  if (!isLogicalBalanceAccount(account)) return null;
  if ('inherited' in account && account.inherited) {
    return <p className={styles['wholeRowHint']}>{INHERITED_CONTRIBUTIONS_BLOCKED_HINT}</p>;
  }
  const { annualContribution, contributionSchedule: phases } = account;
  return (
    <>
      <CheckboxField
        label="Schedule contributions over time"
        help="For amounts that change with age: more later in a career, say, or nothing after a certain age. The schedule takes the place of the annual contribution."
        learn={LEARN.accumulation}
        value={phases !== undefined}
        onCommit={(isScheduled) =>
          commit(
            'contributionSchedule',
            isScheduled ? [{ ...NEW_PHASE, annualAmount: annualContribution }] : undefined,
          )
        }
      />
      {phases ? (
        <div className={styles['wholeRow']}>
          <Subsection
            title="Contribution Schedule"
            hint="Phase escalation raises the amount each year, on top of inflation."
          >
            <ScheduleAgeOfField account={account} index={index} />
            <PhaseRows phases={phases} index={index} />
          </Subsection>
        </div>
      ) : (
        <MoneyField
          hint="While the owner has wages; IRS caps applied."
          path={`accounts.${index}.annualContribution`}
          value={annualContribution}
          onCommit={(amount) => commit('annualContribution', amount ?? 0)}
        />
      )}
    </>
  );
}

interface ScheduleAgeOfFieldProps {
  readonly account: BalanceAccount;
  readonly index: number;
}

/**
 * Asks whose age the contribution phases of a joint account follow. An account with one owner
 * follows the owner's age.
 */
function ScheduleAgeOfField({ account, index }: ScheduleAgeOfFieldProps) {
  const { people } = usePlan().plan.household;
  const commit = useAccountCommit(index);
  const [first, second] = people;
  if (!first || !second || !isOrdinarySavings(account) || account.ownerPersonId !== null) {
    return null;
  }
  return (
    <Fields>
      <SelectField
        help="The From and To ages below are this person's. What is paid into a joint account goes on while either of you is alive, with or without wages."
        learn={LEARN.accumulation}
        path={`accounts.${index}.contributionScheduleAgeOf`}
        options={people.map(({ id, name }) => ({ value: id, label: ageOfPerson(name) }))}
        value={account.contributionScheduleAgeOf ?? first.id}
        onCommit={(personId) => commit('contributionScheduleAgeOf', personId)}
      />
    </Fields>
  );
}

interface PhaseRowsProps {
  readonly phases: readonly ContributionPhase[];
  readonly index: number;
}

function PhaseRows({ phases, index }: PhaseRowsProps) {
  const commit = useAccountCommit(index);
  const change = (position: number, changes: Partial<ContributionPhase>) =>
    commit(
      'contributionSchedule',
      phases.map((phase, at) => (at === position ? { ...phase, ...changes } : phase)),
    );
  const remove = (position: number) => {
    const kept = phases.filter((_, at) => at !== position);
    commit('contributionSchedule', kept.length > 0 ? kept : undefined);
  };
  return (
    <RowsEditor
      label="Contribution phases"
      path={`accounts.${index}.contributionSchedule`}
      columns={[
        'Amount / year',
        'Phase escalation',
        { title: 'From age', hint: 'Blank = start age.' },
        { title: 'To age', hint: 'Blank = run forever.' },
      ]}
      rows={phases.map(({ annualAmount, escalationPct, fromAge, toAge }, position) => {
        const path = `accounts.${index}.contributionSchedule.${position}`;
        const name = `Phase ${position + 1}`;
        return {
          key: position,
          name,
          onRemove: () => remove(position),
          fields: [
            <MoneyField
              key="annualAmount"
              labelEnd={`, ${name}`}
              path={`${path}.annualAmount`}
              value={annualAmount}
              onCommit={(amount) => change(position, { annualAmount: amount ?? 0 })}
            />,
            <PercentField
              key="escalationPct"
              labelEnd={`, ${name}`}
              path={`${path}.escalationPct`}
              value={escalationPct}
              onCommit={(pct) => change(position, { escalationPct: pct ?? 0 })}
            />,
            <NumberField
              key="fromAge"
              labelEnd={`, ${name}`}
              path={`${path}.fromAge`}
              allowNull
              value={fromAge}
              onCommit={(age) => change(position, { fromAge: age })}
            />,
            <NumberField
              key="toAge"
              labelEnd={`, ${name}`}
              path={`${path}.toAge`}
              allowNull
              value={toAge}
              onCommit={(age) => change(position, { toAge: age })}
            />,
          ],
        };
      })}
      addLabel="Add Contribution Phase"
      onAdd={() => commit('contributionSchedule', [...phases, NEW_PHASE])}
    />
  );
}
