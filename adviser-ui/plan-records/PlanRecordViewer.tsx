/*
 * Loads one plan record and shows it in two panes, one for the stored report and one for its
 * facts, history and possible decisions. The record is read on mount, followed by the versions of
 * the running program, which are set beside the recorded ones. Decisions are passed down as a
 * function that runs a library call through the shared change hook and puts the returned record
 * into state, which redraws both panes. A live record carries its payload while a purged one has a
 * tombstone instead, so the parts that read content branch on the kind.
 */
import { useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import type { Answer } from '#archive-parser/records/answers.ts';
import type {
  LivePlanRecord,
  PlanRecordHistoryEntry,
  PlanRecordVersions,
  PurgedPlanRecord,
  StoredPlanRecord,
} from '#archive-parser/records/planRecords/planRecordTypes.ts';
import { dateLabel, formatUpdated } from '#planner-ui/explain/times.ts';
import { Button } from '#planner-ui/kit/Button.tsx';
import { EmptyState } from '#planner-ui/kit/EmptyState.tsx';
import { NoticeBar } from '#planner-ui/kit/NoticeBar.tsx';
import { PaneFoot } from '#planner-ui/kit/PaneFoot.tsx';
import { useLatestRequest } from '#planner-ui/kit/useLatestRequest.ts';
import { Pane, Workbench } from '#planner-ui/kit/Workbench.tsx';
import { lawStamp } from '#planner-ui/shell/versionStamps.ts';
import { PlanLine } from '#planner-ui/workspace/PlanLine.tsx';
import { clientAddress } from '../library/clientAddress.ts';
import { clientLibrary } from '../library/clientLibrary.ts';
import { useRecordChanges } from '../library/useRecordChanges.ts';
import { exportPlanRecords } from './exportPlanRecords.ts';
import styles from './PlanRecordViewer.module.css';
import { planRecordErrorText } from './planRecordErrorCopy.ts';
import { RecordDecision } from './RecordDecision.tsx';
import {
  ChainCell,
  RecordFacts,
  RecordPart,
  RecordStateBadge,
  StoredDiffReview,
  versionRow,
} from './RecordPieces.tsx';
import { capturedAtIso, recordStartYearLine } from './recordPresentation.ts';
import { StoredResultsDocument } from './StoredResultsDocument.tsx';
import { parseStoredReport } from './storedReport.ts';
import { clientNameOf, type RecordLists } from './useRecordLists.ts';

interface PlanRecordViewerProps {
  readonly recordId: string;
  readonly lists: RecordLists;
}

/**
 * Shows a plan record: the report as it was stored, why it was captured, and what has happened to
 * the record since. No figure is calculated again.
 */
export function PlanRecordViewer({ recordId, lists }: PlanRecordViewerProps) {
  // Null until a read succeeds; until then the record pane is absent and the export button is
  // disabled. A later read that fails leaves the last good record on screen.
  const [record, setRecord] = useState<StoredPlanRecord | null>(null);
  /** Why the record could not be read. */
  const [refusal, setRefusal] = useState<string | null>(null);
  // Stays null if the versions cannot be read; the version rows then get undefined to compare
  // with, and the rest of the page is unaffected.
  const [host, setHost] = useState<PlanRecordVersions | null>(null);
  const [notice, setNotice] = useState<string | null>(null);
  const { begin } = useLatestRequest();
  const details = useRef<HTMLDivElement>(null);

  // Also handed to the change hook as its reload, so two reads can overlap. The check from begin()
  // is asked after the await, and an answer that is no longer wanted is dropped before it can
  // overwrite a newer one.
  const load = async () => {
    const isWanted = begin();
    const loaded = await clientLibrary().loadPlanRecord(recordId);
    if (!isWanted()) return;
    if (loaded.ok) setRecord(loaded.value);
    else setRefusal(planRecordErrorText(loaded.reason));
  };
  // An effect event, so the mount effect can call the current load without naming it as a
  // dependency; load is a new function on each render and would otherwise start the effect again
  // each time. The record is awaited first, so the versions never delay it.
  const open = useEffectEvent(async () => {
    await load();
    const versions = await clientLibrary().getPlanRecordHostIdentity();
    if (versions.ok) setHost(versions.value);
  });
  // Runs once per mount: recordId is taken as fixed for the life of this viewer.
  useEffect(() => {
    open();
  }, []);

  const { isBusy, change } = useRecordChanges({
    tell: setNotice,
    textOf: planRecordErrorText,
    reload: load,
  });
  // Wraps change so that the answer lands in state before the caller's onDone runs. A call may
  // answer null, as a discard can, since then no record is left to show; the old one stays in
  // place while onDone leads elsewhere.
  const mutate = (run: () => Promise<Answer<StoredPlanRecord | null>>, onDone?: () => void) =>
    change(run, (changed) => {
      if (changed) setRecord(changed);
      // The pressed button disappears together with the state that it ended, so the card takes the
      // focus.
      details.current?.closest<HTMLElement>('[data-card="true"]')?.focus();
      onDone?.();
    });
  // Writes a file with this single record. An empty result from the export leaves the present
  // notice alone.
  const exportRecord = async () => {
    const text = await exportPlanRecords([recordId], (name) => `Exported this record to ${name}.`);
    if (text) setNotice(text);
  };

  // The list entry stands in for the owner until the full record has arrived, so the line above
  // can name the plan and client early.
  const listed = lists.records.find(({ id }) => id === recordId);
  // Held back until the lists are read, because the client's name is looked up in them.
  const owner = lists.isRead ? (record ?? listed) : undefined;
  return (
    <Workbench
      left="sheet"
      above={
        <PlanLine
          planId={owner?.sourcePlanId ?? null}
          client={
            owner && {
              name: clientNameOf(lists, owner.clientId),
              address: clientAddress(owner.clientId),
            }
          }
        />
      }
    >
      <Pane
        label="Report"
        head={
          <div className={styles['head']}>
            <h1>Plan record</h1>
            <Button small disabled={!record} onClick={exportRecord}>
              Export record
            </Button>
          </div>
        }
      >
        {refusal && <EmptyState>{refusal}</EmptyState>}
        {record?.kind === 'live' && <FrozenReport record={record} />}
        {record?.kind === 'purged' && <RemovedContent record={record} />}
      </Pane>
      {record && (
        <Pane
          label="Record"
          isCard
          foot={
            <PaneFoot>
              <NoticeBar notice={notice} onDismiss={() => setNotice(null)} />
              <RecordDecision record={record} lists={lists} isBusy={isBusy} mutate={mutate} />
            </PaneFoot>
          }
        >
          <div ref={details}>
            <RecordDetails record={record} host={host} />
          </div>
        </Pane>
      )}
    </Workbench>
  );
}

/**
 * The parsed report is kept while json and version stay equal, so a decision that changes only the
 * lifecycle does not parse the stored text again.
 */
function FrozenReport({ record }: { readonly record: LivePlanRecord }) {
  const { json, version } = record.body.payload.results;
  const report = useMemo(() => parseStoredReport(json, version), [json, version]);
  return <StoredResultsDocument report={report} record={record} />;
}

function RemovedContent({ record: { tombstone } }: { readonly record: PurgedPlanRecord }) {
  return (
    <EmptyState>
      The plan and its report were removed on {dateLabel(tombstone.purgedAtIso)}, under revision{' '}
      {tombstone.retentionSettingsRevision} of the firm’s retention rule. What proves that they were
      there stays. Older backups and exports may still hold them.
    </EmptyState>
  );
}

interface RecordDetailsProps {
  readonly record: StoredPlanRecord;
  /** The versions of this program. Null until they are known. */
  readonly host: PlanRecordVersions | null;
}

function RecordDetails({ record, host }: RecordDetailsProps) {
  // Null for a purged record, which hides the rationale, the diff, the start year and the
  // disclosure.
  const payload = record.kind === 'live' ? record.body.payload : null;
  // Both kinds keep their versions, in the payload or in the tombstone, so the version rows are
  // shown either way.
  const versions =
    record.kind === 'live' ? record.body.payload.versions : record.tombstone.versions;
  // The empty string is met only when there is no payload, and then the row that would cut it to
  // 19 characters is left out.
  const disclosure = payload?.disclosure.version ?? '';
  return (
    <div className={styles['details']}>
      <div className={styles['state']}>
        <RecordStateBadge record={record} />
        <ChainCell record={record} />
      </div>
      <h2>Captured on {dateLabel(capturedAtIso(record))}</h2>
      {payload && <p className={styles['rationale']}>{payload.rationale}</p>}
      {payload && <StoredDiffReview diff={payload.scenarioDiff} />}
      <RecordPart title="Versions">
        <RecordFacts
          items={[
            versionRow('Engine', versions.engineVersion, host?.engineVersion),
            versionRow('App', versions.appVersion, host?.appVersion),
            versionRow('Planner UI', versions.plannerUiVersion, host?.plannerUiVersion),
            versionRow('Law', lawStamp(versions), host ? lawStamp(host) : undefined),
            ...(payload
              ? ([
                  ['Start year', recordStartYearLine(payload.results)],
                  ['Disclosure', <code key="disclosure">{disclosure.slice(0, 19)}…</code>],
                ] as const)
              : []),
          ]}
        />
      </RecordPart>
      <RecordPart title="History">
        <ol className={styles['history']}>
          {record.lifecycle.history.map((entry, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the history only grows
            <li key={place}>
              <span>
                {stepName(entry)} by {entry.actor.displayName}
              </span>
              <time dateTime={entry.atIso}>{formatUpdated(entry.atIso)}</time>
              {entry.kind === 'approved' && entry.attestedSelfApproval && (
                <p>
                  Approved as their own record, while the firm’s directory named no second active
                  adviser.
                </p>
              )}
            </li>
          ))}
        </ol>
        {record.lifecycle.approval?.approvalNote && <p>{record.lifecycle.approval.approvalNote}</p>}
      </RecordPart>
    </div>
  );
}

/**
 * A resolved fork needs its resolution to be named, so it cannot be looked up by kind alone:
 * 'supersede' gives 'Made the approved record', and the other outcome gives 'Kept aside for good'.
 * An entry of kind 'withdrawn' goes straight to the table and gives 'Withdrawn'.
 */
function stepName(entry: PlanRecordHistoryEntry): string {
  if (entry.kind !== 'fork-resolved') return STEPS[entry.kind];
  return entry.resolution === 'supersede' ? 'Made the approved record' : 'Kept aside for good';
}

/**
 * Typed over every history kind but 'fork-resolved', so a kind added to the type fails to compile
 * until it has a name here.
 */
const STEPS: Readonly<Record<Exclude<PlanRecordHistoryEntry['kind'], 'fork-resolved'>, string>> = {
  created: 'Created',
  submitted: 'Submitted',
  withdrawn: 'Withdrawn',
  approved: 'Approved',
  superseded: 'Superseded',
  'superseded-by-competitor': 'Another record approved',
  'fork-quarantined': 'Set aside on import',
};
