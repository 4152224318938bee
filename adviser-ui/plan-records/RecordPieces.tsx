import { Fragment, type ReactNode } from 'react';
import { Link } from 'react-router';
import type {
  ListedPlanRecord,
  PlanRecordOutline,
} from '#archive-parser/records/planRecords/planRecordTypes.ts';
import { StatusPill } from '#planner-ui/kit/StatusPill.tsx';
import styles from './RecordPieces.module.css';
import {
  recordVisualKind,
  recordVisualLabel,
  recordVisualTone,
  shortRecordId,
  successorRecordId,
} from './recordPresentation.ts';

export function RecordStateBadge({ record }: { readonly record: ListedPlanRecord }) {
  const kind = recordVisualKind(record);
  return <StatusPill tone={recordVisualTone(kind)}>{recordVisualLabel(kind)}</StatusPill>;
}

interface ChainCellProps {
  readonly record: ListedPlanRecord;
  /** Whether the cell is in `RecordsTable`, where the Tab key skips the links. */
  readonly isInList?: boolean;
}

/** Links a record to its predecessor and to the record that replaced it. */
export function ChainCell({ record, isInList = false }: ChainCellProps) {
  const successor = successorRecordId(record);
  const { predecessorRecordId: predecessor } = record;
  const linkTo = (id: string, label: string) => (
    <Link to={`/records/${id}`} tabIndex={isInList ? -1 : undefined}>
      {label}
    </Link>
  );
  return (
    <span className={styles['chain']}>
      {predecessor === null ? 'Initial' : linkTo(predecessor, `← ${shortRecordId(predecessor)}`)} ·
      this
      {successor !== null && <> · {linkTo(successor, `${shortRecordId(successor)} →`)}</>}
    </span>
  );
}

type StoredDiff = PlanRecordOutline['payload']['scenarioDiff'];

/** Shows the stored list of the inputs in which a record differs from its predecessor. */
export function StoredDiffReview({ diff }: { readonly diff: StoredDiff }) {
  return (
    <RecordPart title="Stored scenario diff">
      {diff.basis === 'initial' ? (
        <p>Initial record in this plan lineage — no predecessor patch was stored.</p>
      ) : (
        <>
          <p>
            Compared to predecessor <code>{diff.predecessorRecordId}</code>. This is the patch
            sealed at capture; it is not regenerated under the current engine.
          </p>
          {diff.predecessorLoadRepairs.length > 0 && (
            <p data-tone="warn">
              Predecessor needed read-time migration repairs:{' '}
              {diff.predecessorLoadRepairs.join('; ')}
            </p>
          )}
          {diff.changedPaths.length === 0 ? (
            <p>No structural scenario paths changed.</p>
          ) : (
            <ul className={styles['paths']}>
              {diff.changedPaths.map((path) => (
                <li key={path}>
                  <code>{path}</code>
                </li>
              ))}
            </ul>
          )}
        </>
      )}
    </RecordPart>
  );
}

interface RecordPartProps {
  readonly title: string;
  readonly children: ReactNode;
}

/** A section of a record's details, with a title. */
export function RecordPart({ title, children }: RecordPartProps) {
  return (
    <section className={styles['part']} aria-label={title}>
      <h3>{title}</h3>
      {children}
    </section>
  );
}

/** A list with the terms at the left, and values of any number of lines beside them. */
export function RecordFacts({
  items,
}: {
  readonly items: readonly (readonly [term: string, value: ReactNode])[];
}) {
  return (
    <dl className={styles['facts']}>
      {items.map(([term, value]) => (
        <Fragment key={term}>
          <dt>{term}</dt>
          <dd>{value}</dd>
        </Fragment>
      ))}
    </dl>
  );
}

/**
 * A row with the version that a record was made with, and this program's version if that differs.
 */
export function versionRow(
  label: string,
  recorded: string,
  current: string | undefined,
): readonly [string, ReactNode] {
  return [
    label,
    <Fragment key={label}>
      Recorded {recorded}
      {current !== undefined && current !== recorded && (
        <>
          {' '}
          · <strong>current {current}</strong>
        </>
      )}
    </Fragment>,
  ];
}
