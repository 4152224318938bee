/*
 * Asks for four Social Security and railroad amounts for each person of the household, inside a
 * fold. The fields show the entries held by `recipients`, not the recorded row, so a partly filled
 * set stays visible while the row still lacks it or keeps its former amounts.
 */
import type { RecipientAmountsQuestion } from '#engine/tax/stateTax/worksheet/question.ts';
import { usePlan } from '../../form/planContext.ts';
import { Fields } from '../../kit/Fields.tsx';
import { Fold } from '../../kit/Fold.tsx';
import { NamedFields } from './NamedFields.tsx';
import { OptionalMoneyField } from './OptionalNumberFields.tsx';
import {
  RECIPIENT_SOCIAL_SECURITY_KEYS,
  type RecipientAmountKey,
  type RecipientEntries,
  type RecipientEntry,
} from './recipientEntries.ts';
import styles from './YearRowEditor.module.css';

interface RecipientAmountsProps {
  readonly question: RecipientAmountsQuestion;
  readonly recipients: RecipientEntries;
}

/**
 * The status paragraph stays on the page while it is empty, because screen readers announce a live
 * region reliably only if it was there before its text changed.
 */
export function RecipientAmounts({ question, recipients }: RecipientAmountsProps) {
  const { people } = usePlan().plan.household;
  const { entryOf, isIncomplete, setRecipientField } = recipients;
  return (
    <Fold title={question.label} isSet={people.some(({ id }) => isStarted(entryOf(id)))}>
      <p className={styles['hint']}>{question.help}</p>
      {people.map(({ id, name }) => (
        <NamedFields key={id} name={name}>
          <p role="status" className={styles['status']}>
            {isIncomplete(id) &&
              'Complete all four recipient amounts to record this row. Existing recorded amounts remain preserved while a field is blank.'}
          </p>
          <Fields>
            {RECIPIENT_SOCIAL_SECURITY_KEYS.map((key) => (
              <OptionalMoneyField
                key={key}
                label={LABELS[key]}
                value={entryOf(id)[key]}
                onCommit={(amount) => setRecipientField(id, key, amount)}
              />
            ))}
          </Fields>
        </NamedFields>
      ))}
    </Fold>
  );
}

/**
 * The `Record` type makes a key without a label a compile error.
 */
const LABELS: Readonly<Record<RecipientAmountKey, string>> = {
  grossSocialSecurity: 'Gross Social Security',
  federallyIncludedSocialSecurity: 'Federally included Social Security',
  grossRailroadTier1: 'Gross Railroad Tier I',
  federallyIncludedRailroadTier1: 'Federally included Railroad Tier I',
};

function isStarted(entry: RecipientEntry): boolean {
  // Compares with undefined, so that an entered 0 counts as a start.
  return RECIPIENT_SOCIAL_SECURITY_KEYS.some((key) => entry[key] !== undefined);
}
