/*
 * Holds the checklists and reviews of a proposal in state, starting from what was read with the
 * page, and reads the memos of the active checklist. Operations elsewhere report their results
 * through the functions returned here, which replace a record or put a new one in front.
 */
import { useState } from 'react';
import type { RolloverReviewSummary } from '#archive-parser/records/taxRecords/rolloverReviewBody.ts';
import type { TaxChecklistRecord } from '#archive-parser/records/taxRecords/taxChecklistBody.ts';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { useReadFor } from '../library/useReadFor.ts';
import type { MemoList } from './checklistInput.ts';
import type { CockpitData } from './readCockpit.ts';

/** The checklists and rollover reviews of a proposal, and the checklist that is active. */
export function useTaxChecklists(library: LibraryApi, { baselineId, ...read }: CockpitData) {
  // Also keeps checklists of other baselines, so that they can be counted: of five read, with
  // three for this baseline, the count is two.
  const [all, setAll] = useState(read.checklists);
  const checklists = all.filter((checklist) => checklist.baselineId === baselineId);
  // Chosen once, at the first render: the first checklist that is not superseded, else the first
  // one, else null.
  const [activeId, setActiveId] = useState(
    () => (checklists.find(({ superseded }) => !superseded) ?? checklists[0])?.id ?? null,
  );
  const active = checklists.find(({ id }) => id === activeId) ?? null;
  const [reviews, setReviews] = useState(read.reviews);
  return {
    checklists,
    otherBaselineChecklistCount: all.length - checklists.length,
    active,
    setActiveId,
    memos: useReadFor(active?.id ?? '', () => readMemos(library, active)) ?? PENDING,
    // Keeps the position in the list. A record whose id is not in the list is not added.
    replaceChecklist: (stored: TaxChecklistRecord) =>
      setAll((last) => last.map((one) => (one.id === stored.id ? stored : one))),
    addChecklist: (created: TaxChecklistRecord) => setAll((last) => [created, ...last]),
    reviews,
    addReview: (review: RolloverReviewSummary) => setReviews((last) => [review, ...last]),
  };
}

const PENDING: MemoList = { state: 'pending' };

/** Reads all memos of a checklist. Returns an error if the list could be incomplete. */
async function readMemos(
  library: LibraryApi,
  checklist: TaxChecklistRecord | null,
): Promise<MemoList> {
  if (!checklist) return { state: 'idle' };
  const { id: checklistId, clientId, planId } = checklist;
  // A rejected call becomes null and so ends in the same error as an answer that is not `ok`.
  const memos = await library.listCpaMemos({ clientId, planId, checklistId }).catch(() => null);
  if (!memos?.ok) {
    return {
      state: 'error',
      text: 'Could not load finalized memos for the prior checklist. Create annual rollover review is blocked until the memo list loads successfully.',
    };
  }
  // One unreadable memo fails the whole list. With two good memos and a corrupted one, returning
  // the two would let a review leave out the third unnoticed.
  if (memos.value.some(({ corrupted }) => corrupted)) {
    return {
      state: 'error',
      text: 'Some CPA memo records for the prior checklist could not be read. Create annual rollover review is blocked until the memo list is complete.',
    };
  }
  return { state: 'ok', memos: memos.value };
}
