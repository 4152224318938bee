/*
 * Turns an adviser's actions on one checklist into library calls: it asks what has to be asked
 * first, sends the change and passes the returned record on to the page's state. Changes go
 * through a wrapper around the shared `changes.change`, which clears the old message before it
 * sends. Item edits, status changes and superseding send the revision seen at render and end in
 * `replaceChecklist`, so that the next render has the new revision to send. A memo or a rollover
 * review is a separate record, and its success leads to a page of its own. A cancelled question
 * ends the operation silently, a failed check ends it with a message.
 */
import { useNavigate } from 'react-router';
import type { RefusalReason } from '#archive-parser/records/answers.ts';
import type { TaxChecklistRecord } from '#archive-parser/records/taxRecords/taxChecklistBody.ts';
import type { TaxChecklistItem } from '#archive-parser/records/taxRecords/taxChecklistItems.ts';
import {
  isLegalTaxChecklistTransition,
  type TaxChecklistStatus,
  taxYearEnded,
} from '#archive-parser/records/taxRecords/taxChecklistStatus.ts';
import type { ChecklistInput } from './checklistInput.ts';
import { cockpitYearStaleText, taxChecklistErrorText, taxYearEndedText } from './checklistTexts.ts';
import { storedRun } from './cockpitRun.ts';

/**
 * What an adviser can do with the active checklist. Changes replace it by the version that the
 * library returns.
 */
export function useChecklistOperations(input: ChecklistInput, checklist: TaxChecklistRecord) {
  const { desktop, proposal, build, objectivePolicyId, planSha, memos } = input;
  const { clock, clockYear, liveStartYear, replaceChecklist, addReview } = input;
  const { tell, questions } = input;
  const { library, adviser } = desktop;
  const navigate = useNavigate();
  // The revision is that of the checklist in this render. A handler made at revision 4 still sends
  // 4 after a dialog has been open for a while, so the library can compare it with the revision it
  // holds by then.
  const { id: checklistId, revision: expectedRevision, clientId, planId, baselineId } = checklist;

  // Shadows the shared `change`, so that the message of an earlier action is gone before the next
  // one is sent. A success text told in `onDone` comes later and therefore stays.
  const change: typeof input.changes.change = (send, onDone, own) => {
    tell(null);
    return input.changes.change(send, onDone, own);
  };

  // The fields are picked one by one, which keeps the item's `status` out of this call. In this
  // hook a status changes through `transitionItem`, where the checks and questions are.
  async function saveItemWorkflow({
    actionId,
    plannedAmountCents,
    plannedAmountRangeCents,
    deadlineIso,
    responsibleParty,
    verification,
    followUp,
    note,
  }: TaxChecklistItem) {
    await change(
      () =>
        library.updateTaxChecklistItem(checklistId, {
          expectedRevision,
          actionId,
          plannedAmountCents,
          plannedAmountRangeCents,
          deadlineIso,
          responsibleParty,
          verification,
          followUp,
          note,
        }),
      replaceChecklist,
      { textOf: (reason) => taxChecklistErrorText(reason, 'checklist item') },
    );
  }

  async function transitionItem(
    { actionId, status: from, year, verification }: TaxChecklistItem,
    status: TaxChecklistStatus,
  ) {
    // Serves the refusals decided here as well as those from the library, so one reason reads the
    // same either way. It is built per call because the text for an ended tax year needs the year
    // of this item.
    const textOf = (reason: RefusalReason) =>
      reason === 'tax_year_ended'
        ? taxYearEndedText(year)
        : taxChecklistErrorText(reason, 'checklist item');
    // An illegal move ends before a dialog opens, so nobody confirms or types evidence for a
    // change that cannot happen.
    if (!isLegalTaxChecklistTransition(from, status)) return tell(textOf('invalid_transition'));
    if (status === 'approved') {
      // This check uses the year known at render, the one after the dialog reads the clock again.
      // For an item of 2025 confirmed just after midnight, the first compares 2025 with 2025 and
      // the second 2025 with 2026.
      if (taxYearEnded(year, clockYear)) return tell(textOf('tax_year_ended'));
      const isAgreed = await questions.confirm({
        title: 'Mark this item approved',
        body: 'This records that the plan of record has signed off on this action.',
        confirmLabel: 'Mark approved',
      });
      if (!isAgreed) return;
      // The dialog may have stayed open over New Year.
      if (taxYearEnded(year, clock().getFullYear())) return tell(textOf('tax_year_ended'));
    }
    // Null has two meanings here: the new status needs no evidence, or the user cancelled the
    // question. Only together with `executed` does it mean cancelled, which is why the next check
    // tests both. A move to `approved` has null evidence and must go on.
    const evidence =
      status === 'executed'
        ? await questions.askText({
            title: 'Mark this item executed',
            description: 'Executed status is sealed with the evidence you record here.',
            fieldLabel: 'Verification evidence (required)',
            confirmLabel: 'Mark executed',
            initialValue: verification,
          })
        : null;
    if (status === 'executed' && evidence === null) return;
    // Spreading `false` adds nothing, so without evidence the request has no `verification` key at
    // all, instead of one that is null.
    await change(
      () =>
        library.transitionTaxChecklistItem(checklistId, {
          expectedRevision,
          actionId,
          status,
          ...(evidence !== null && { verification: evidence }),
        }),
      replaceChecklist,
      { textOf },
    );
  }

  async function supersedeActive() {
    const reason = await questions.askText({
      title: 'Supersede this checklist',
      description: 'The sealed record is unchanged. Superseding retires it as the plan of record.',
      fieldLabel: 'Supersede reason (required)',
      confirmLabel: 'Supersede checklist',
      danger: true,
    });
    // Null means cancelled. An empty reason cannot arrive here, because `askText` returns trimmed
    // text that is never empty.
    if (reason === null) return;
    // The record stays in the list and can stay active. Once it is marked superseded,
    // `useOpportunityAdoption` passes over it, so the next adoption creates a new checklist unless
    // another one matches the build.
    await change(
      () => library.supersedeTaxChecklist(checklistId, { expectedRevision, reason }),
      (superseded) => {
        replaceChecklist(superseded);
        tell('Checklist superseded. Run a fresh cockpit build to adopt a new plan of record.');
      },
      { textOf: taxChecklistErrorText },
    );
  }

  async function draftCpaMemo() {
    await change(
      async () => {
        // Both reads happen when the memo is sent, side by side. An answer that is not `ok` does
        // not stop the memo: the contact fields that depend on it become empty strings. For the
        // name, `||` also skips an empty display name and takes the email instead, which `??`
        // would not do.
        const [firm, state] = await Promise.all([library.getFirmProfile(), adviser.getState()]);
        const acting = state.ok ? state.value.acting : null;
        return library.createCpaMemo({
          clientId,
          planId,
          checklistId,
          title: `CPA discussion memo — ${proposal.name} ${checklist.lawYearProvenance.startYear}`,
          questionsForCpa: [],
          annotation: '',
          advisorContact: {
            name: acting?.displayName || acting?.email || '',
            firmName: (firm.ok && firm.value?.name) || '',
            email: acting?.email ?? '',
            phone: '',
          },
        });
      },
      ({ id }) => navigate(`/memo/${id}`),
      {
        // `invalid_state` has its own text because for a memo it concerns the state of the
        // checklist and its plan. Other reasons use the shared wording.
        textOf: (reason) =>
          reason === 'invalid_state'
            ? 'Cannot draft a memo: the checklist is superseded or the plan no longer matches the sealed snapshot.'
            : taxChecklistErrorText(reason, 'CPA memo'),
      },
    );
  }

  /** Null while a part of the input for a review is missing. */
  const createAnnualRolloverReview =
    build && objectivePolicyId && planSha && memos.state === 'ok'
      ? async () => {
          const isAgreed = await questions.confirm({
            title: 'Create an annual rollover review',
            body: 'This compares the prior checklist to the current modeled opportunities under the installed law packs. Prior records never recompute; the review appends a new comparison only.',
            confirmLabel: 'Create review',
          });
          if (!isAgreed) return;
          const { result, startYear } = build;
          // The result holds for the start year it was computed with, and the dialog may have been
          // open when that year changed. A build for 2025 with a live year of 2026 ends here with
          // a message, and nothing is sent.
          const liveYear = liveStartYear();
          if (startYear !== liveYear) return tell(cockpitYearStaleText(startYear, liveYear));
          const run = { clientId, planId, baselineId, planSha, result, objectivePolicyId };
          // Covers the memos that are finalized and readable. Of three memos, one finalized, one
          // in another status and one corrupted, a single id would be sent. The list itself is
          // complete, since this function exists only while `memos.state` is `ok`.
          await change(
            () =>
              library.createRolloverReview({
                priorChecklistId: checklistId,
                coveredMemoIds: memos.memos
                  .filter(({ status, corrupted }) => status === 'finalized' && !corrupted)
                  .map(({ id }) => id),
                ...storedRun(run),
              }),
            (review) => {
              // The prior checklist is not replaced, as the review is a new record. It joins the
              // list of reviews before the page changes.
              addReview(review);
              navigate(`/rollover/${review.id}`);
            },
            { textOf: newReviewErrorText },
          );
        }
      : null;

  return {
    saveItemWorkflow,
    transitionItem,
    supersedeActive,
    draftCpaMemo,
    createAnnualRolloverReview,
  };
}

/**
 * Words the refusals of a new review. A reason without a case of its own still gives a message,
 * which then contains the bare reason.
 */
function newReviewErrorText(reason: RefusalReason): string {
  switch (reason) {
    case 'invalid_state':
      return 'Cannot create a rollover review: nothing changed under the prior hashes, or a covered memo is not finalized.';
    case 'start_year_changed':
      return 'The year the plans start in changed after this cockpit was built. Build the cockpit again before creating a rollover review.';
    default:
      return `The rollover review operation failed (${reason}).`;
  }
}
