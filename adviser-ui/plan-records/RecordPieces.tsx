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
  /** In a list that is one stop of the Tab key. */
  readonly isInList?: boolean;
}

/** The record between the one that it was built on and the one that took its place. */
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

/** What the record changed against the one before it, as it was sealed. */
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

/** One of the things that a record tells. */
export function RecordPart({ title, children }: RecordPartProps) {
  return (
    <section className={styles['part']} aria-label={title}>
      <h3>{title}</h3>
      {children}
    </section>
  );
}

/** Terms at the left, and what may take several lines beside them. */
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

/** What a record was made with, and what this program has where that differs. */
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
