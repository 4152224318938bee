/*
 * Edits the parts of a credit draft that describe the household and its premiums. The components
 * keep no state of their own: they read `draft` and hand new values up through `change`, copying
 * lists and objects instead of altering them. Premiums are stored by `personId`, with one entry
 * per month, and the dependents in the draft carry such an id as well. The editors for one
 * dependent and for one person's months know nothing of the draft; each returns its whole new
 * value, and `ActualPremiums` puts that in place.
 */
import { joinNatural } from '#engine/foundation/yearLists.ts';
import { MoneyField } from '../../../form/MoneyField.tsx';
import { usePlan } from '../../../form/planContext.ts';
import { SelectField } from '../../../form/SelectField.tsx';
import { addAndFocus } from '../../../kit/addAndFocus.ts';
import { Button } from '../../../kit/Button.tsx';
import { Fields } from '../../../kit/Fields.tsx';
import { Fold } from '../../../kit/Fold.tsx';
import { Record } from '../../../kit/Record.tsx';
import { RowsEditor } from '../../../kit/RowsEditor.tsx';
import { MONTHS } from '../../../planFields/months.ts';
import { AddButtons } from '../../EditorSection.tsx';
import { newId } from '../../newId.ts';
import styles from './ActualPremiums.module.css';
import {
  dependentName,
  type InsurablePerson,
  insurablePeople,
  peopleOnReturn,
  premiumsOf,
  regionOf,
} from './coveredPeople.ts';
import type { CreditDraft, DraftDependent, MonthlyPremium } from './creditDraft.ts';

const REGIONS = [
  { value: 'contiguous', label: '48 states and DC' },
  { value: 'alaska', label: 'Alaska' },
  { value: 'hawaii', label: 'Hawaii' },
] as const;

interface ActualPremiumsProps {
  readonly draft: CreditDraft;
  /**
   * Takes only the members that differ, so an edit of the dependents does not have to repeat the
   * premiums.
   */
  readonly change: (changes: Partial<CreditDraft>) => void;
}

/** Fields for the region, the dependents on the tax return and the monthly premiums. */
export function ActualPremiums({ draft, change }: ActualPremiumsProps) {
  const { plan } = usePlan();
  const { dependents, premiums } = draft;
  // Worked out from the plan and the first year, without the draft, so dependents added below are
  // not among these names.
  const names = peopleOnReturn(plan, draft.firstYear).map(({ name }) => name);
  const addDependent = () => {
    // Starts with the filing question open, and by the help text below the credit is not counted
    // until that is answered. The new id serves as the key of the editor, so it stays with its
    // dependent when an earlier one is removed, although the displayed name follows the position.
    const dependent: DraftDependent = { personId: newId(), requiredToFile: 'unknown', magi: null };
    change({ dependents: [...dependents, dependent] });
  };
  return (
    <>
      <Fields>
        <SelectField
          label="Region"
          help="Where you live that year. The poverty line, by which the credit is measured, differs."
          options={REGIONS}
          value={regionOf(draft, plan)}
          onCommit={(fplRegion) => change({ fplRegion })}
        />
      </Fields>
      <p>
        On the tax return: {joinNatural(names)}. Add whoever else is on it, covered or not: the
        number of people counts.
      </p>
      {dependents.map((dependent, index) => (
        <DependentEditor
          key={dependent.personId}
          dependent={dependent}
          name={dependentName(index)}
          onChange={(changed) => change({ dependents: dependents.with(index, changed) })}
          onRemove={() => change({ dependents: dependents.toSpliced(index, 1) })}
        />
      ))}
      <AddButtons>
        <Button small onClick={() => addAndFocus(addDependent)}>
          + Dependent
        </Button>
      </AddButtons>
      <p>
        Open whoever has marketplace coverage. Enter the full price before any credit, and the
        benchmark: that of the second-lowest-cost silver plan, as form 1095-A gives it. Leave months
        without coverage at $0.
      </p>
      {insurablePeople(draft, plan).map((person) => (
        <PremiumsOfPerson
          key={person.personId}
          person={person}
          months={premiumsOf(draft, person)}
          onChange={(months) => change({ premiums: { ...premiums, [person.personId]: months } })}
        />
      ))}
    </>
  );
}

const FILING = [
  { value: 'required', label: 'Yes' },
  { value: 'notRequired', label: 'No' },
  { value: 'unknown', label: 'Unknown' },
] as const;

interface DependentEditorProps {
  readonly dependent: DraftDependent;
  readonly name: string;
  readonly onChange: (dependent: DraftDependent) => void;
  readonly onRemove: () => void;
}

function DependentEditor({ dependent, name, onChange, onRemove }: DependentEditorProps) {
  // The income field appears only for someone who must file. Changing the answer replaces
  // `requiredToFile` alone, so an income entered earlier stays in the draft and is shown again
  // when the answer returns to yes.
  return (
    <Record title={name} onRemove={onRemove}>
      <Fields>
        <SelectField
          label="Must file a return"
          help="Only the income of someone who must file counts for the credit. While this is unknown, the credit is not counted."
          options={FILING}
          value={dependent.requiredToFile}
          onCommit={(requiredToFile) => onChange({ ...dependent, requiredToFile })}
        />
        {dependent.requiredToFile === 'required' && (
          <MoneyField
            label="Income (MAGI)"
            help="Their own income of that year, as the credit counts it."
            allowNull
            value={dependent.magi}
            onCommit={(magi) => onChange({ ...dependent, magi })}
          />
        )}
      </Fields>
    </Record>
  );
}

interface PremiumsOfPersonProps {
  readonly person: InsurablePerson;
  readonly months: readonly MonthlyPremium[];
  readonly onChange: (months: readonly MonthlyPremium[]) => void;
}

function PremiumsOfPerson({ person: { name }, months, onChange }: PremiumsOfPersonProps) {
  // Undefined when there are no months, in which case the copy button does nothing.
  const [january] = months;
  // Builds the field for one month and one of its two amounts. A commit copies the list and
  // replaces only that month, keeping its other amount; blank and negative entries become 0. The
  // warning belongs to the benchmark alone: a premium of 500 with a benchmark of 0 raises it, and
  // a month with both at 0 does not.
  const amountField = (label: string, month: number, member: keyof MonthlyPremium) => {
    const own = months[month];
    // Indexing a list may give undefined. The rows are made from the same `months`, so each row
    // finds its entry.
    if (!own) return null;
    return (
      <MoneyField
        label={`${label} of ${name}, ${MONTHS[month]?.label}`}
        fractionDigits={2}
        value={own[member]}
        warning={
          member === 'benchmark' && own.premium > 0 && own.benchmark === 0
            ? 'Needed for the credit'
            : null
        }
        onCommit={(amount) =>
          onChange(months.with(month, { ...own, [member]: Math.max(0, amount ?? 0) }))
        }
      />
    );
  };
  // The add button of `RowsEditor` serves for copying here, and the number of rows stays the same.
  // January overwrites both amounts in the other months, so a January of 0 clears the year. The
  // months then share one object, which works because an edit replaces an entry and does not
  // change it in place.
  return (
    <Fold title={`Premiums of ${name}`} isSet={months.some(({ premium }) => premium > 0)}>
      <RowsEditor
        label={`Premiums of ${name}`}
        columns={['Month', 'Premium', 'Benchmark']}
        rows={months.map((_, month) => ({
          key: month,
          name: MONTHS[month]?.label ?? '',
          fields: [
            <span key="month" className={styles['month']}>
              {MONTHS[month]?.label}
            </span>,
            amountField('Premium', month, 'premium'),
            amountField('Benchmark', month, 'benchmark'),
          ],
        }))}
        addLabel="Copy January to all months"
        onAdd={() => january && onChange(months.map(() => january))}
      />
    </Fold>
  );
}
