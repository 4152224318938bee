/*
 * Keeps the state of one migration batch for a screen and offers the actions that change it.
 * Loaded and changed batches both go through `take`, which compares the id with the route before
 * it shows anything and settles the order of the rows. Refusals become text in `notice`. The batch
 * is read once on mount, so a component that stays mounted while `batchId` changes does not load
 * the other batch.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { type Answer, refuse } from '#archive-parser/records/answers.ts';
import type {
  MigrationBatch,
  MigrationBatchEntryView,
} from '#archive-parser/records/intake/migrationBatchBody.ts';
import type { PlanSummary } from '#archive-parser/records/plans/planRules.ts';
import { useLatestRequest } from '#planner-ui/kit/useLatestRequest.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { useRecordChanges } from '../../library/useRecordChanges.ts';
import { migrationErrorNotice, STATE_LABELS } from './migrationTexts.ts';

/** The open batch. A change is shown once it is stored. */
export function useMigrationBatch(batchId: string, { migrations, library }: DesktopApi) {
  const [batch, setBatch] = useState<MigrationBatch | null>(null);
  /** Whether the batch exists but cannot be read, so that it can only be deleted. */
  const [isUnreadable, setUnreadable] = useState(false);
  /** The plans of the library, for their names. */
  const [plans, setPlans] = useState<readonly PlanSummary[]>([]);
  const [notice, tell] = useState<string | null>(null);
  const { begin } = useLatestRequest();
  const { isBusy, change } = useRecordChanges({
    tell,
    textOf: (reason) => migrationErrorNotice(reason, 'change the migration batch'),
  });

  const take = (answered: MigrationBatch, mismatch: string) => {
    const isThisOne = answered.id === batchId;
    // A batch with another id clears the screen, so that later actions are not aimed at rows of
    // the wrong batch. The updater form gives `inOrder` the batch that is shown at that moment,
    // whose order must be kept.
    setBatch((shown) => (isThisOne ? inOrder(answered, shown) : null));
    if (!isThisOne) tell(mismatch);
  };
  const load = useEffectEvent(async () => {
    const isWanted = begin();
    // Not awaited, so a slow plan list does not delay the batch. If it fails, the names are
    // missing but no notice appears.
    library.listPlans().then(
      (listed) => isWanted() && setPlans(listed),
      () => {},
    );
    const loaded = await migrations.loadBatch(batchId).catch(() => refuse('storage_error'));
    if (!isWanted()) return;
    if (loaded.ok) {
      take(loaded.value, 'The loaded batch did not match this route. Reload and try again.');
      return;
    }
    tell(migrationErrorNotice(loaded.reason, 'load the migration batch'));
    // Other reasons, such as a storage error, say nothing about the record itself. Even here the
    // list is asked as well, and the batch counts as unreadable only if its own entry there is
    // marked corrupted.
    if (loaded.reason !== 'corrupted') return;
    const listed = await migrations.listBatches().catch(() => []);
    if (isWanted()) setUnreadable(listed.some(({ id, corrupted }) => id === batchId && corrupted));
  });
  useEffect(() => {
    load();
  }, []);

  return {
    batch,
    isUnreadable,
    plans,
    notice,
    tell,
    isBusy,

    /** `doing` names the change in the notice that says why it was refused. */
    mutate: (send: () => Promise<Answer<MigrationBatch>>, doing: string) =>
      change(
        send,
        (changed) =>
          take(changed, 'The updated batch did not match this route. Reload and try again.'),
        { textOf: (reason) => migrationErrorNotice(reason, doing) },
      ),

    remove: (onDone: () => void) =>
      change(() => migrations.deleteBatch(batchId), onDone, {
        textOf: (reason) => migrationErrorNotice(reason, 'delete the migration batch'),
      }),

    async saveReport(kind: 'complete' | 'errors'): Promise<void> {
      // A rejected call becomes null, whose reason is undefined rather than "canceled", so it
      // still produces the failure notice. Only a cancellation stays silent.
      const saved = await migrations.saveReport(batchId, kind).catch(() => null);
      if (saved?.ok) tell(`Saved as ${saved.name}.`);
      else if (saved?.reason !== 'canceled') tell('The report could not be saved.');
    },
  };
}

/**
 * At first, households that need work come first. Later changes keep the order, so that no row
 * moves.
 */
function inOrder(batch: MigrationBatch, shown: MigrationBatch | null): MigrationBatch {
  // An entry that was not shown before gets place -1 and so comes first: with A, B shown and B, C,
  // A answered, the places are 1, -1 and 0, which gives C, A, B. Entries with equal places keep
  // the order of the answer.
  const placeOf = ({ id, state }: MigrationBatchEntryView) =>
    shown ? shown.entries.findIndex((entry) => entry.id === id) : STATES.indexOf(state);
  return { ...batch, entries: batch.entries.toSorted((a, b) => placeOf(a) - placeOf(b)) };
}

/**
 * The order of the keys in `STATE_LABELS` is the initial order of the rows, so moving a label
 * there also moves households here.
 */
const STATES = Object.keys(STATE_LABELS);

export type OpenBatch = ReturnType<typeof useMigrationBatch>;
