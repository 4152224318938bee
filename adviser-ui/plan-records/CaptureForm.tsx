import { useEffect, useEffectEvent, useState } from 'react';
import { Link, useSearchParams } from 'react-router';
import { occupiesApprovedLineage } from '#archive-parser/records/planRecords/planRecordLineage.ts';
import type {
  LivePlanRecord,
  PlanRecordVersions,
} from '#archive-parser/records/planRecords/planRecordTypes.ts';
import type { BaselineSummary } from '#archive-parser/records/plans/baselineRules.ts';
import { cleanRequiredText } from '#archive-parser/records/recordKinds.ts';
import { MAX_PLAN_RECORD_RATIONALE_CHARS } from '#archive-parser/records/recordLimits.ts';
import { SearchSelectField } from '#planner-ui/form/SearchSelectField.tsx';
import { SelectField } from '#planner-ui/form/SelectField.tsx';
import { Button } from '#planner-ui/kit/Button.tsx';
import { Card, CardActions } from '#planner-ui/kit/Card.tsx';
import { FieldShell } from '#planner-ui/kit/FieldShell.tsx';
import { Fields } from '#planner-ui/kit/Fields.tsx';
import { versionStampLine } from '#planner-ui/shell/versionStamps.ts';
import { baselineOptions } from '../library/baselineOptions.ts';
import { clientLibrary } from '../library/clientLibrary.ts';
import { planChoices } from '../library/libraryChoices.ts';
import { useRecordChanges } from '../library/useRecordChanges.ts';
import styles from './CaptureRecordFlow.module.css';
import { planRecordErrorText } from './planRecordErrorCopy.ts';
import { shortRecordId } from './recordPresentation.ts';
import type { RecordLists } from './useRecordLists.ts';

type Capture = ReturnType<typeof useCapture>;

/**
 * The entries of the form for a new record. They are kept while the draft is reviewed, because a
 * discarded draft leads back to the form.
 */
export function useCapture(
  lists: RecordLists,
  tell: (notice: string | null) => void,
  onCaptured: (draft: LivePlanRecord) => void,
) {
  const [query] = useSearchParams();
  const [planId, setPlanId] = useState(query.get('planId') ?? '');
  const [chosenBaselineId, setBaselineId] = useState(query.get('baselineId') ?? '');
  const [kind, setKind] = useState<'plan' | 'baseline'>(
    chosenBaselineId === '' ? 'plan' : 'baseline',
  );
  const [rationale, setRationale] = useState('');
  const { isBusy, change } = useRecordChanges({ tell, textOf: planRecordErrorText });
  const baselines = useBaselinesOf(planId, lists);
  const baselineId =
    baselines.find(({ id }) => id === chosenBaselineId)?.id ?? baselines[0]?.id ?? '';
  const plan = lists.plans.find(({ id }) => id === planId);
  const head = lists.records.find(
    (record) =>
      record.kind === 'live' &&
      record.sourcePlanId === planId &&
      record.clientId === (plan?.clientId ?? record.clientId) &&
      occupiesApprovedLineage(record.lifecycle),
  );

  const create = async () => {
    const reason = cleanRequiredText(rationale, MAX_PLAN_RECORD_RATIONALE_CHARS);
    if (reason === null || planId === '') {
      return tell('A rationale is required (up to 4,000 characters, no control characters).');
    }
    if (kind === 'baseline' && baselineId === '') {
      return tell('Select a locked baseline to capture.');
    }
    await change(
      () =>
        clientLibrary().createPlanRecordDraft({
          source: kind === 'baseline' ? { kind, baselineId } : { kind, planId },
          predecessorRecordId: head?.id ?? null,
          rationale: reason,
        }),
      (created) => {
        if (created.kind === 'live') onCaptured(created);
      },
    );
  };
  return {
    planId,
    setPlanId,
    kind,
    setKind,
    baselines,
    baselineId,
    setBaselineId,
    rationale,
    setRationale,
    head,
    isBusy,
    create,
  };
}

/** The locked baselines of a plan that are not archived, the newest first. */
function useBaselinesOf(planId: string, { plans }: RecordLists): readonly BaselineSummary[] {
  const [found, setFound] = useState<readonly BaselineSummary[]>([]);
  const clientId = plans.find(({ id }) => id === planId)?.clientId;
  useEffect(() => {
    let isLatest = true;
    const take = (baselines: readonly BaselineSummary[]) => {
      if (isLatest) setFound(baselines);
    };
    if (planId === '') take([]);
    else
      clientLibrary()
        .listBaselines(clientId)
        .then(take, () => take([]));
    return () => {
      isLatest = false;
    };
  }, [planId, clientId]);
  return found.filter(({ sourcePlanId, archived }) => sourcePlanId === planId && !archived);
}

interface CaptureFormProps {
  readonly lists: RecordLists;
  readonly capture: Capture;
}

export function CaptureForm({ lists, capture }: CaptureFormProps) {
  const { planId, kind, baselines, baselineId, rationale, head, isBusy } = capture;
  const typed = rationale.trim().length;
  const isReady = planId !== '' && typed > 0 && (kind === 'plan' || baselineId !== '');
  return (
    <Card title="1. Source and predecessor">
      <div className={styles['part']}>
        <Fields>
          <SearchSelectField
            wide
            label="Plan"
            placeholder="Select plan"
            options={planChoices(lists.plans, lists.clients)}
            value={planId}
            onCommit={capture.setPlanId}
          />
          <SelectField
            label="Capture from"
            options={[
              { value: 'plan', label: 'Current plan' },
              { value: 'baseline', label: 'Locked baseline' },
            ]}
            value={kind}
            onCommit={capture.setKind}
          />
          {kind === 'baseline' && (
            <SelectField
              label="Baseline"
              placeholder="No locked baselines for this plan"
              disabled={baselines.length === 0}
              options={baselineOptions(baselines)}
              value={baselineId}
              onCommit={capture.setBaselineId}
            />
          )}
        </Fields>
        <p>
          Current approved predecessor:{' '}
          {head ? (
            <Link to={`/records/${head.id}`}>{shortRecordId(head.id)}</Link>
          ) : (
            <em>none — this will be the initial approved record for the plan</em>
          )}
          {planId !== '' && ` · ${lists.plans.find(({ id }) => id === planId)?.name ?? planId}`}
        </p>
      </div>
      <div className={styles['part']}>
        <h2>2. Rationale</h2>
        <FieldShell label="Why this capture should become the approved record">
          {(control) => (
            <textarea
              {...control}
              rows={4}
              maxLength={MAX_PLAN_RECORD_RATIONALE_CHARS}
              value={rationale}
              onChange={({ target }) => capture.setRationale(target.value)}
            />
          )}
        </FieldShell>
        <p className={styles['note']}>
          {typed} / {MAX_PLAN_RECORD_RATIONALE_CHARS}
        </p>
      </div>
      <div className={styles['part']}>
        <h2>3. Version stamps that will be recorded</h2>
        <HostVersions />
        <p className={styles['note']}>
          Disclosure version is computed at capture from the frozen statements and firm footer.
          Review it on the draft after create.
        </p>
      </div>
      <CardActions>
        <Button
          kind="main"
          working="Creating draft…"
          isWorking={isBusy}
          disabled={!isReady}
          onClick={capture.create}
        >
          Create immutable draft
        </Button>
      </CardActions>
    </Card>
  );
}

function HostVersions() {
  const [host, setHost] = useState<PlanRecordVersions | null>(null);
  const read = useEffectEvent(async () => {
    const versions = await clientLibrary().getPlanRecordHostIdentity();
    if (versions.ok) setHost(versions.value);
  });
  useEffect(() => {
    read();
  }, []);
  return <p>{host ? versionStampLine(host) : 'Loading current host identity…'}</p>;
}
