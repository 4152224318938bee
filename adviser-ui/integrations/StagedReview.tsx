import { useMemo, useRef, useState } from 'react';
import { countOf } from '#planner-ui/explain/countOf.ts';
import { Fold } from '#planner-ui/kit/Fold.tsx';
import { SearchField } from '#planner-ui/kit/SearchField.tsx';
import type { StagedChange } from '#window-bridge/integrationsApi.ts';
import styles from './ConnectionDetails.module.css';
import { CrmRecordTable } from './CrmRecordTable.tsx';
import { type CrmRecord, familyNameIn, recordsWith } from './crmRecords.ts';
import { connectorReviewCopy } from './reviewTexts.ts';
import type { StagedDecision } from './useConnectorOperations.ts';

interface StagedReviewProps {
  readonly clientName: string;
  readonly crm: string;
  readonly records: readonly CrmRecord[];
  readonly onDecide: (pending: readonly StagedChange[], decision: StagedDecision) => Promise<void>;
}

/** Lets the user find the client among the households and people that were read from the CRM. */
export function StagedReview({ clientName, crm, records, onDecide }: StagedReviewProps) {
  const linked = records.filter(({ isLinked }) => isLinked);
  const others = useMemo(
    () => records.filter(({ isLinked, pending }) => !isLinked && pending.length > 0),
    [records],
  );
  // Keeps its first value. Otherwise the list would fold away as soon as the household is accepted,
  // while its people are still to be accepted.
  const [wasLinked] = useState(linked.length > 0);
  const familyName = familyNameIn(clientName);
  const [typed, setTyped] = useState<string | null>(null);
  const sought = typed ?? (recordsWith(familyName, records).length > 0 ? familyName : '');
  const search = useRef<HTMLInputElement>(null);
  const found = useMemo(() => recordsWith(sought, others), [sought, others]);

  const choice = (
    <>
      <div className={styles['search']}>
        <SearchField
          ref={search}
          small
          label={`Find a household or a person of ${crm}`}
          hint="Find a name or an id"
          text={sought}
          onChange={(text) => setTyped(text)}
        />
        <span role="status">
          {found.length.toLocaleString('en-US')} of {countOf(others.length, 'CRM record')}
        </span>
      </div>
      <CrmRecordTable
        records={found}
        onDecide={onDecide}
        onEmptied={() => search.current?.focus()}
      />
    </>
  );
  return (
    <section aria-label={connectorReviewCopy('heading')}>
      <h3>{connectorReviewCopy('heading')}</h3>
      <p role="status" className={styles['who']} data-first={!wasLinked}>
        {[
          linked.length > 0 && `Linked to ${LIST.format(linked.map(({ name }) => name))}.`,
          linked.length === 0 &&
            others.length > 0 &&
            `Who is this client in ${crm}? Accept the household and its people. Tasks and notes go to the activity anchor.`,
          others.length === 0 && connectorReviewCopy('nonePending'),
        ]
          .filter(Boolean)
          .join(' ')}
      </p>
      {others.length > 0 &&
        (wasLinked ? (
          <Fold title={countOf(others.length, 'other CRM record')}>{choice}</Fold>
        ) : (
          choice
        ))}
    </section>
  );
}

/** Writes no comma before "and", because the names have commas of their own. */
const LIST = new Intl.ListFormat('en-GB');
