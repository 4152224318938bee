import { useState } from 'react';
import type { StateTaxYearHouseholdFacts } from '#engine/model/householdYearFacts.ts';
import { worksheetQuestions } from '#engine/tax/stateTax/worksheet/stateWorksheets.ts';
import { usePlan } from '../../form/planContext.ts';
import { Fields } from '../../kit/Fields.tsx';
import { Record } from '../../kit/Record.tsx';
import { FactField } from './FactField.tsx';
import { FederalExemptionFields } from './FederalExemptionFields.tsx';
import { RecipientAmounts } from './RecipientAmounts.tsx';
import { useRecipientEntries } from './recipientEntries.ts';
import styles from './YearRowEditor.module.css';
import {
  patchHouseholdYearFacts,
  removeHouseholdYearFacts,
  type YearFactChanges,
} from './yearFacts.ts';

interface YearRowEditorProps {
  readonly facts: StateTaxYearHouseholdFacts;
  /** The code of a state. Empty to show the fields of all states. */
  readonly stateFilter: string;
  readonly startsOpen: boolean;
}

/**
 * This component holds the entries that are typed but not recorded yet. Their own fields would lose
 * them when another state filter hides the fields.
 */
export function YearRowEditor({ facts, stateFilter, startsOpen }: YearRowEditorProps) {
  const { update } = usePlan();
  const [isEnteringExemptions, setEnteringExemptions] = useState(false);
  const recipients = useRecipientEntries(facts);
  const { year } = facts;
  const patch = (changes: YearFactChanges) =>
    update((draft) => patchHouseholdYearFacts(draft, year, changes));
  const questions = worksheetQuestions(stateFilter);
  const ofRecipients = questions.find((question) => question.kind === 'recipientAmounts');
  return (
    <Record
      chip={`Tax year ${year}`}
      title="Household worksheet row"
      name={`state tax worksheet facts for ${year}`}
      startsOpen={startsOpen}
      isLate
      onRemove={() => update((draft) => removeHouseholdYearFacts(draft, year))}
    >
      <p className={styles['hint']}>
        This row is shared across every state you lived in during {year}. Generic counts apply to
        the whole household; state-prefixed amounts stay on this row when you move. Use the state
        filter above to show only the fields that matter for a jurisdiction.
      </p>
      <Fields>
        {questions.map((question) => {
          const field = { facts, patch };
          switch (question.kind) {
            case 'recipientAmounts':
              return null;
            case 'federalExemptions':
              return (
                <FederalExemptionFields
                  key={question.kind}
                  {...field}
                  question={question}
                  isEntering={isEnteringExemptions}
                  setEntering={setEnteringExemptions}
                />
              );
            default:
              return <FactField key={question.fact} {...field} question={question} />;
          }
        })}
      </Fields>
      {ofRecipients && <RecipientAmounts question={ofRecipients} recipients={recipients} />}
    </Record>
  );
}
