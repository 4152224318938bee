import { useMemo, useRef, useState } from 'react';
import type { RefreshManualMapping, RefreshSnapshot } from '#engine/imports/balanceHistory.ts';
import { BROKER_LABEL } from '#engine/imports/brokerAccounts.ts';
import type { Plan } from '#engine/model/plan.ts';
import { usePlan } from '../../form/planContext.ts';
import { useLatestRequest } from '../../kit/useLatestRequest.ts';
import { useRefreshProtection } from '../refreshProtection.tsx';
import { mappingKeysOf, refreshableAccounts } from './accountMatching.ts';
import { applyRefresh, type BalanceUpdate, type RefreshRow } from './balanceRefreshDelta.ts';
import { captureRefreshSnapshot, restoredAccounts, revertAccounts } from './balanceSnapshots.ts';
import { type BrokerFile, readBrokerFile } from './readBrokerFile.ts';
import { appliedMessage, restoredMessage } from './refreshMessages.ts';
import { refreshPreview } from './refreshPreview.ts';
import { useRefreshHistory } from './useRefreshHistory.ts';

export type BalanceRefresh = ReturnType<typeof useBalanceRefresh>;

/** Updates the balances of the open plan from brokers' files, and can restore the previous ones. */
export function useBalanceRefresh() {
  const { plan, update } = usePlan();
  const protection = useRefreshProtection();
  const { history, snapshots, keepSnapshot } = useRefreshHistory(plan.id);
  const { begin, invalidate } = useLatestRequest();
  const isWriting = useRef(false);
  const [file, setFile] = useState<BrokerFile | null>(null);
  const [message, tell] = useState<string | null>(null);
  /** Whether the user has chosen a file in this panel. */
  const [isInUse, setInUse] = useState(false);
  const protectedIds = useMemo(
    () => new Set(protection.map(({ accountId }) => accountId)),
    [protection],
  );
  const preview = useMemo(
    () => file && refreshPreview(plan, file, protectedIds),
    [plan, file, protectedIds],
  );

  /** Closes the file and shows `news`, if any. */
  const close = (news: string | null = null) => {
    invalidate();
    setFile(null);
    tell(news);
  };
  const read = async (chosen: File) => {
    close();
    setInUse(true);
    const isWanted = begin();
    const answer = await readBrokerFile(chosen, plan, history);
    if (!isWanted()) return;
    if (answer.ok) setFile(answer.file);
    else tell(answer.message);
  };

  const changeRow = (place: number, change: Partial<RefreshRow>) => {
    invalidate();
    const rows = file?.rows.map((row, index) => (index === place ? { ...row, ...change } : row));
    if (file && rows) setFile({ ...file, rows });
  };
  const changeTarget = (place: number, accountId: string | null) =>
    changeRow(place, { accountId, isManual: true, isReleased: false });
  const allowRefresh = (place: number) => changeRow(place, { isReleased: true });

  /** Runs one change at a time. Another press meanwhile does nothing. */
  const write = async (change: () => Promise<void>) => {
    if (isWriting.current) return;
    isWriting.current = true;
    await change().finally(() => {
      isWriting.current = false;
    });
  };
  const changePlan = (change: (draft: Plan) => void) =>
    update((draft) => {
      // Another plan may have been opened meanwhile.
      if (draft.id === plan.id) change(draft);
    });

  const apply = () =>
    write(async () => {
      if (!file || !preview || preview.duplicateAccountIds.length > 0) return;
      const { updates, heldBack } = preview;
      const held = new Set(heldBack.map(({ accountId }) => accountId)).size;
      const outcome = { brokerName: BROKER_LABEL[file.broker], applied: updates.length, held };
      if (updates.length === 0) {
        const news = appliedMessage({ ...outcome, hasUndo: true });
        // If all chosen accounts were held back, the file stays open: the user may still allow
        // their update.
        if (held > 0) tell(news);
        else close(news);
        return;
      }
      const snapshot = captureRefreshSnapshot(plan.id, updates, file);
      const hasUndo = await keepSnapshot(snapshot, begin());
      if (hasUndo === null) return;
      changePlan((draft) => applyRefresh(draft, preview));
      for (const mapping of chosenMappings(plan.id, file, updates)) {
        history.saveRefreshManualMapping(mapping).catch(() => {});
      }
      close(appliedMessage({ ...outcome, hasUndo }));
    });

  const restore = (snapshot: RefreshSnapshot) =>
    write(async () => {
      const restored = restoredAccounts(plan, snapshot, protectedIds);
      const present = new Set(refreshableAccounts(plan).map(({ account }) => account.id));
      const gone = snapshot.changes.filter(({ accountId }) => !present.has(accountId)).length;
      const held = snapshot.changes.length - gone - restored.length;
      const { sourceLabel } = snapshot;
      const outcome = { sourceLabel, restored: restored.length, gone, held };
      if (restored.length === 0) return close(restoredMessage({ ...outcome, hasUndo: true }));
      const undo = captureRefreshSnapshot(plan.id, restored, {
        ...snapshot,
        sourceLabel: `Restore previous balances (${sourceLabel})`,
      });
      const hasUndo = await keepSnapshot(undo, begin());
      if (hasUndo === null) return;
      changePlan((draft) => revertAccounts(draft, restored));
      close(restoredMessage({ ...outcome, hasUndo }));
    });

  return {
    file,
    preview,
    protectedIds,
    message,
    isInUse,
    snapshots,
    read,
    changeTarget,
    allowRefresh,
    apply,
    restore,
    close,
  };
}

/**
 * The user's choices that led to an update, to be remembered for later files. Leaves out accounts
 * without a key of their own.
 */
function chosenMappings(
  planId: string,
  { broker, rows }: BrokerFile,
  updates: readonly BalanceUpdate[],
): readonly RefreshManualMapping[] {
  const assignedAtIso = new Date().toISOString();
  const keys = mappingKeysOf(
    broker,
    rows.map(({ source }) => source),
  );
  return rows.flatMap(({ source, isManual }, index) => {
    const normalizedBrokerLabel = keys[index] ?? null;
    const update = updates.find((one) => one.source === source);
    return isManual && normalizedBrokerLabel !== null && update
      ? [{ planId, normalizedBrokerLabel, accountId: update.accountId, assignedAtIso }]
      : [];
  });
}
