/*
 * Lets the user confirm the type of one IRA, with a start date for a SIMPLE one, and stores it in
 * the plan. Edits are kept apart from the record: null in state means that a field has no pending
 * edit, so the recorded value shows through. Once a SEP or SIMPLE type is on record, the questions
 * about employer contributions appear below; picking a type without recording it does not change
 * that.
 */
import { useState } from 'react';
import type { TraditionalAccount } from '#engine/model/plan.ts';
import { isCivilIsoDate } from '#engine/params/civilDates.ts';
import { DateField } from '../../form/DateField.tsx';
import { usePlan } from '../../form/planContext.ts';
import { SelectField } from '../../form/SelectField.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { ActivityBlock } from './ActivityBlock.tsx';
import { eligibilityEvidenceIdConflict } from './eligibilityEvidenceIds.ts';
import {
  type IraSubtype,
  iraClassificationFor,
  recordIraClassification,
  removeIraClassification,
  sepSimpleActivityYears,
} from './eligibilityFacts.ts';
import { FactRow } from './FactRow.tsx';

const SUBTYPES = [
  { value: 'traditional', label: 'Traditional IRA' },
  { value: 'sep', label: 'SEP IRA' },
  { value: 'simple', label: 'SIMPLE IRA' },
] as const;

const STATEMENTS: Record<IraSubtype, string> = {
  traditional: 'is a traditional IRA',
  sep: 'is a SEP IRA',
  simple: 'is a SIMPLE IRA',
};

/** Asks which type of IRA a traditional account is. */
export function ClassificationRow({ account }: { readonly account: TraditionalAccount }) {
  const { plan, update } = usePlan();
  const { id, name } = account;
  const recorded = iraClassificationFor(plan, id);
  // The type chosen here but not recorded yet, or null. The recorded type is read from the plan,
  // because another row for the same IRA may change it.
  const [chosen, setChosen] = useState<IraSubtype | null>(null);
  const [typedDate, setTypedDate] = useState<string | null>(null);
  // A pending choice wins over the record, and 'traditional' is suggested if there is neither.
  // With 'sep' on record and nothing chosen this is 'sep'; choosing 'simple' makes it 'simple'.
  const subtype = chosen ?? recorded?.subtype ?? 'traditional';
  const recordedDate = recorded?.subtype === 'simple' && recorded.simpleParticipationStartDate;
  // An empty string in typedDate is a deliberate blank, which ?? keeps, so a recorded date can be
  // cleared. The inner || turns false or a missing date into an empty string.
  const enteredDate = typedDate ?? (recordedDate || '');
  const [issue, setIssue] = useState<string | null>(null);
  // A date typed before switching to another type is ignored here, so it is neither checked nor
  // recorded.
  const startDate = subtype === 'simple' && enteredDate !== '' ? enteredDate : null;

  // Reports an id conflict before a malformed date. A blank date passes, because the start date is
  // optional.
  const record = () => {
    const found =
      eligibilityEvidenceIdConflict(plan, { role: 'iraClassification', sourceAccountId: id }) ??
      (startDate !== null && !isCivilIsoDate(startDate)
        ? 'Enter a real participation start date, or leave it blank.'
        : null);
    setIssue(found);
    if (found !== null) return;
    update((draft) => recordIraClassification(draft, id, subtype, startDate));
    // With both edits back to null, the row follows the record in the plan again.
    setChosen(null);
    setTypedDate(null);
  };
  const firstTookPart = startDate === null ? '' : ` I first took part in on ${startDate}`;
  // Counts the recorded years that would be lost along with the classification, so that the note
  // below can say so before a button is pressed.
  const activityCount = recorded ? sepSimpleActivityYears(plan, id).length : 0;
  return (
    <FactRow
      title={`${name} (ID ${id})`}
      isOnRecord={recorded !== undefined}
      issue={issue}
      recordLabel={`Record: ${name} ${STATEMENTS[subtype]}${firstTookPart}`}
      onRecord={record}
      onRemove={() => update((draft) => removeIraClassification(draft, id))}
      below={recorded && recorded.subtype !== 'traditional' && <ActivityBlock account={account} />}
    >
      <Fields>
        <SelectField
          label="IRA type"
          help="Corvanta needs the IRA type on record before it can use this account as the source of a Roth conversion or a charitable gift."
          hint="Filled in from your account details. Nothing is recorded until you confirm."
          options={SUBTYPES}
          value={subtype}
          onCommit={(type) => {
            setChosen(type);
            // An earlier message may not apply to the newly chosen type.
            setIssue(null);
          }}
        />
        {subtype === 'simple' && (
          <DateField
            label="SIMPLE participation start date"
            hint="The date you first took part in this SIMPLE plan. Leave blank if you do not have it."
            value={enteredDate}
            onCommit={setTypedDate}
          />
        )}
      </Fields>
      {activityCount > 0 && (
        <p>
          {subtype === 'traditional' ? 'Recording' : 'Removing'} this also removes the{' '}
          {activityCount} employer-contribution {activityCount === 1 ? 'year' : 'years'} on record
          for this account.
        </p>
      )}
    </FactRow>
  );
}
