import { useEffect, useEffectEvent, useState } from 'react';
import type { PlanSummary, PlanVersionSummary } from '#archive-parser/records/plans/planRules.ts';
import { KestrixModal } from '#planner-ui/dialogs/adviserDialogs.tsx';
import { DialogActions } from '#planner-ui/dialogs/Modal.tsx';
import { useDialogs } from '#planner-ui/dialogs/plannerDialogs.tsx';
import { formatUpdated } from '#planner-ui/explain/times.ts';
import { Button } from '#planner-ui/kit/Button.tsx';
import { Notice } from '#planner-ui/kit/Notice.tsx';
import { clientLibrary } from './clientLibrary.ts';
import styles from './PlanHistoryDialog.module.css';

interface PlanHistoryDialogProps {
  readonly plan: PlanSummary;
  readonly onRestored: () => void;
  readonly onClose: () => void;
}

/** Lists the earlier versions of a plan. A version that can be read can become the plan again. */
export function PlanHistoryDialog({ plan, onRestored, onClose }: PlanHistoryDialogProps) {
  /** Null until the versions have been read. */
  const [versions, setVersions] = useState<readonly PlanVersionSummary[] | null>(null);
  const [notice, setNotice] = useState<string | null>(null);
  const { confirm, dialogs } = useDialogs();

  const read = useEffectEvent(async () => {
    try {
      setVersions(await clientLibrary().listPlanVersions(plan.id));
    } catch {
      setVersions([]);
      setNotice('This plan’s version history could not be read.');
    }
  });
  const [restores, setRestores] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each restore adds a version to the list
  useEffect(() => {
    read();
  }, [restores]);

  const restore = async (version: PlanVersionSummary) => {
    const isSure = await confirm({
      title: 'Restore this version?',
      body: `“${plan.name}” becomes what it was on ${formatUpdated(version.savedAtIso)}. What it is now is kept as a version.`,
      confirmLabel: 'Restore version',
    });
    if (!isSure) return;
    const restored = await clientLibrary().restorePlanVersion(plan.id, version.id);
    setNotice(restored.ok ? restoredText(restored.value) : refusalText(restored.reason));
    if (!restored.ok) return;
    setRestores(restores + 1);
    onRestored();
  };

  return (
    <KestrixModal label={`Versions of ${plan.name}`} onClose={onClose}>
      <div className={styles['head']}>
        <h2>Versions of “{plan.name}”</h2>
        <div role="status">{notice && <Notice kind="info">{notice}</Notice>}</div>
      </div>
      {versions === null && <p>Reading the versions…</p>}
      {versions?.length === 0 && notice === null && (
        <p>There is no earlier version yet. One is kept as the plan changes.</p>
      )}
      {versions !== null && versions.length > 0 && (
        <ul className={styles['versions']}>
          {versions.map((version) => (
            <li key={version.id}>
              <span>{formatUpdated(version.savedAtIso)}</span>
              <span className={styles['name']}>{version.name}</span>
              <Button
                small
                kind="quiet"
                aria-label={`Restore the version of ${formatUpdated(version.savedAtIso)}`}
                onClick={() => restore(version)}
              >
                Restore
              </Button>
            </li>
          ))}
        </ul>
      )}
      <DialogActions>
        <Button onClick={onClose}>Close</Button>
      </DialogActions>
      {dialogs}
    </KestrixModal>
  );
}

function restoredText({ name, corrupted }: PlanSummary): string {
  return corrupted
    ? 'Restored the document. Its saved name was unreadable, so it is listed as unreadable until the next save.'
    : `Restored “${name}”. The previous version was saved to history.`;
}

function refusalText(reason: string): string {
  return reason === 'corrupted'
    ? 'Could not restore: that version’s document is unreadable. The current plan was left untouched.'
    : `Could not restore version (${reason}).`;
}
