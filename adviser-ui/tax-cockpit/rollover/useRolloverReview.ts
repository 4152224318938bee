/*
 * Loads one rollover review with the memos it covers, and saves changes to it, for a React page.
 * Loading fills in the review and its note first and the memos later, so the page can show the
 * review while `covered` is still null. Both ways of saving go through `update`, which sends the
 * last known revision and then keeps the stored record, so that the next change carries the new
 * revision. A refused load ends in `loadError`, while `notice` carries the messages about changes.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import type { CpaMemoRecord } from '#archive-parser/records/taxRecords/cpaMemoBody.ts';
import type { RolloverReviewRecord } from '#archive-parser/records/taxRecords/rolloverReviewBody.ts';
import { useLatestRequest } from '#planner-ui/kit/useLatestRequest.ts';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { useRecordChanges } from '../../library/useRecordChanges.ts';
import { rolloverErrorText } from './rolloverErrorText.ts';

/**
 * The memos that a review covers, in the order of its `coveredMemoIds`, and the ids of those that
 * cannot be read.
 */
export interface CoveredMemos {
  readonly memos: readonly CpaMemoRecord[];
  readonly unavailable: readonly string[];
}

/** A rollover review with its note. The page needs another `key` for another review. */
export function useRolloverReview(library: LibraryApi, reviewId: string) {
  const [review, setReview] = useState<RolloverReviewRecord | null>(null);
  const [loadError, setLoadError] = useState<string | null>(null);
  /** Null until the memos have been read. */
  const [covered, setCovered] = useState<CoveredMemos | null>(null);
  const [note, setNote] = useState('');
  // Set by `acknowledge` on this page only. A review that was already discussed when it was loaded
  // leaves it false.
  const [isJustAcknowledged, setJustAcknowledged] = useState(false);
  const [notice, setNotice] = useState<string | null>(null);
  const { isBusy, change } = useRecordChanges({ tell: setNotice, textOf: rolloverErrorText });
  const { begin } = useLatestRequest();

  const load = useEffectEvent(async () => {
    const isWanted = begin();
    const loaded = await library.loadRolloverReview(reviewId);
    // Asked again after each wait, so that an answer that is no longer wanted changes no state.
    if (!isWanted()) return;
    if (!loaded.ok) {
      setLoadError(rolloverErrorText(loaded.reason));
      return;
    }
    setReview(loaded.value);
    setNote(loaded.value.note);
    const memos = await readCoveredMemos(library, loaded.value.coveredMemoIds);
    if (isWanted()) setCovered(memos);
  });
  useEffect(() => {
    load();
  }, []);

  // Does nothing until the review has loaded. The note goes along with each change, so
  // `acknowledge` also stores text that was typed but not yet saved.
  const update = (
    acknowledgedAtIso: string | null,
    onDone: (stored: RolloverReviewRecord) => void,
  ) => {
    if (!review) return;
    setNotice(null);
    const { id, revision: expectedRevision } = review;
    change(
      () => library.updateRolloverReview(id, { expectedRevision, note, acknowledgedAtIso }),
      (stored) => {
        setReview(stored);
        onDone(stored);
      },
    );
  };
  return {
    review,
    loadError,
    covered,
    note,
    setNote,
    notice,
    setNotice,
    isBusy,
    saveNote: () =>
      // A discussed review keeps its date, because the library refuses to change it.
      update(review?.acknowledgedAtIso ?? null, (stored) => {
        setNote(stored.note);
        setNotice('Note saved.');
      }),
    acknowledge: () =>
      update(new Date().toISOString(), () => {
        setJustAcknowledged(true);
        setNotice('Marked as discussed.');
      }),
    isJustAcknowledged,
  };
}

async function readCoveredMemos(
  library: LibraryApi,
  memoIds: readonly string[],
): Promise<CoveredMemos> {
  // The answers keep the order of the ids, so both lists below can match them by place. If b is
  // refused among a, b and c, `memos` holds a and c, and `unavailable` holds b.
  const loaded = await Promise.all(memoIds.map((id) => library.loadCpaMemo(id)));
  return {
    memos: loaded.flatMap((memo) => (memo.ok ? [memo.value] : [])),
    unavailable: memoIds.filter((_id, place) => !loaded[place]?.ok),
  };
}
