/*
 * Applies an adviser's changes to a review queue item. Each exported function passes a small rule
 * to `changed`, which compares the revision, runs the rule on the current workflow and then builds
 * the new body with one more history entry. A rule returns either a refusal reason or a step: the
 * workflow fields to replace, perhaps a note, and the fact for the history. Nothing is modified in
 * place or saved here, so the caller has to store the returned body.
 */
import * as z from 'zod';
import type { RefusalReason } from '../answers.ts';
import { type ChangeStamp, cleanRequiredText, cleanText, isIsoCivilDate } from '../recordKinds.ts';
import {
  MAX_REVIEW_QUEUE_ASSIGNEE_CHARS,
  MAX_REVIEW_QUEUE_DETAIL_CHARS,
  MAX_REVIEW_QUEUE_HISTORY,
  MAX_REVIEW_QUEUE_NOTE_CHARS,
  MAX_REVIEW_QUEUE_NOTES,
} from '../recordLimits.ts';
import { REVIEW_DISMISS_REASONS, REVIEW_RESOLUTION_CODES } from './reviewQueueChoices.ts';
import {
  type ReviewQueueHistoryFact,
  type ReviewQueueItemBody,
  type ReviewQueueNote,
  type ReviewQueueWorkflow,
  reviewQueueLink,
  SENTINEL_CARD_INDEX,
} from './reviewQueueItem.ts';

const expectedRevision = z.int().min(0);
/**
 * Takes its check from isIsoCivilDate, the same one that the stored item uses, so a date accepted
 * here also fits the item.
 */
const civilDate = z.custom<string>(isIsoCivilDate);

/** The window's input for each change. An unknown member makes it invalid, except in `link`. */
export const REVIEW_QUEUE_INPUTS = {
  setStatus: z.strictObject({ expectedRevision, status: z.enum(['open', 'in-review']) }),
  assign: z.strictObject({ expectedRevision, assignee: z.string().nullable() }),
  setReviewDate: z.strictObject({ expectedRevision, reviewDate: civilDate }),
  snooze: z.strictObject({ expectedRevision, until: civilDate.nullable() }),
  addNote: z.strictObject({ expectedRevision, text: z.string() }),
  dismiss: z.strictObject({
    expectedRevision,
    reason: z.enum(REVIEW_DISMISS_REASONS),
    detail: z.string().optional(),
  }),
  resolve: z.strictObject({
    expectedRevision,
    resolution: z.enum(REVIEW_RESOLUTION_CODES),
    detail: z.string().optional(),
    /** Null removes the item's link, undefined keeps it. */
    link: reviewQueueLink.nullable().optional(),
  }),
  reopen: z.strictObject({ expectedRevision }),
};

/**
 * The type of an input after parsing. The functions below rely on it and do not run the schemas
 * themselves.
 */
export type ReviewQueueInput<Change extends keyof typeof REVIEW_QUEUE_INPUTS> = Readonly<
  z.output<(typeof REVIEW_QUEUE_INPUTS)[Change]>
>;

/** The changed item, or the reason why it was not changed. */
export type ChangedReviewQueueItem = ReviewQueueItemBody | RefusalReason;

export function applySetStatus(
  body: ReviewQueueItemBody,
  input: ReviewQueueInput<'setStatus'>,
  made: ChangeStamp,
): ChangedReviewQueueItem {
  return changed(body, input, made, ({ status: from }) => {
    const { status: to } = input;
    // A settled item leaves its status only through applyReopen, which also clears the active
    // resolution or dismissal. This is tested first, so a settled item never gets as far as the
    // comparison.
    if (isSettled(from)) return 'invalid_transition';
    if (to === from) return 'invalid_input';
    return { workflow: { status: to }, fact: { kind: 'status-changed', from, to } };
  });
}

export function applyAssign(
  body: ReviewQueueItemBody,
  input: ReviewQueueInput<'assign'>,
  made: ChangeStamp,
): ChangedReviewQueueItem {
  return changed(body, input, made, ({ assignee: from }) => {
    const { assignee } = input;
    // Null and the empty string skip the cleaning. Null means that nobody is assigned, while '' is
    // refused on the next line.
    const to = assignee && cleanRequiredText(assignee, MAX_REVIEW_QUEUE_ASSIGNEE_CHARS);
    // Compared after cleaning, so ' Ben ' is no change for an item of 'Ben'. The second test
    // catches a blank name, which is cleaned to null: without it, ' ' would silently remove Ben.
    if (to === from || (!to && assignee !== null)) return 'invalid_input';
    return { workflow: { assignee: to }, fact: { kind: 'assigned', from, to } };
  });
}

export function applySetReviewDate(
  body: ReviewQueueItemBody,
  input: ReviewQueueInput<'setReviewDate'>,
  made: ChangeStamp,
): ChangedReviewQueueItem {
  // The status is not consulted, so the review date of a settled item can be moved too.
  return changed(body, input, made, ({ reviewDate: from }) => {
    const { reviewDate: to } = input;
    if (to === from) return 'invalid_input';
    return { workflow: { reviewDate: to }, fact: { kind: 'review-date-changed', from, to } };
  });
}

export function applySnooze(
  body: ReviewQueueItemBody,
  input: ReviewQueueInput<'snooze'>,
  made: ChangeStamp,
): ChangedReviewQueueItem {
  return changed(body, input, made, ({ snoozedUntil: from }) => {
    const { until: to } = input;
    if (to === from) return 'invalid_input';
    const workflow = { snoozedUntil: to };
    if (to !== null) return { workflow, fact: { kind: 'snoozed', from, to } };
    // `from` cannot be null here, because `to` is null and differs from it. The compiler does not
    // see this, hence the cast.
    return { workflow, fact: { kind: 'snooze-cleared', from: from as string } };
  });
}

export function applyAddNote(
  body: ReviewQueueItemBody,
  input: ReviewQueueInput<'addNote'> & { readonly noteId: string },
  made: ChangeStamp,
): ChangedReviewQueueItem {
  return changed(body, input, made, () => {
    // Checked before the text, so a full item answers 'cap_reached' whatever the note says.
    if (body.notes.length >= MAX_REVIEW_QUEUE_NOTES) return 'cap_reached';
    const text = cleanRequiredText(input.text, MAX_REVIEW_QUEUE_NOTE_CHARS);
    if (text === null) return 'invalid_input';
    const { noteId } = input;
    const note = { id: noteId, text, actor: made.actor, createdAtIso: made.atIso };
    // The history refers to the note by its id and does not repeat the text.
    return { note, fact: { kind: 'note-added', noteId } };
  });
}

export function applyDismiss(
  body: ReviewQueueItemBody,
  input: ReviewQueueInput<'dismiss'>,
  made: ChangeStamp,
): ChangedReviewQueueItem {
  return changed(body, input, made, ({ status }) => {
    if (isSettled(status)) return 'invalid_transition';
    const { reason } = input;
    const detail = cleanDetail(input.detail, reason === 'other');
    // Only undefined is an error. Null is a valid result and means that no detail was given.
    if (detail === undefined) return 'invalid_input';
    const dismissal = { reason, detail, actor: made.actor, dismissedAtIso: made.atIso };
    // At most one of the two active records is set after this. The link is not named here, so it
    // stays as it was.
    return {
      workflow: {
        status: 'dismissed',
        snoozedUntil: null,
        activeDismissal: dismissal,
        activeResolution: null,
      },
      fact: { kind: 'dismissed', dismissal },
    };
  });
}

export function applyResolve(
  body: ReviewQueueItemBody,
  input: ReviewQueueInput<'resolve'>,
  made: ChangeStamp,
): ChangedReviewQueueItem {
  return changed(body, input, made, ({ status, resolutionLink }) => {
    // An item without a usable card has no finding to resolve. It can still be dismissed, as
    // applyDismiss does not look at the index.
    if (isSettled(status) || body.source.cardIndex === SENTINEL_CARD_INDEX) {
      return 'invalid_transition';
    }
    // The default applies to undefined only, so an explicit null gets through and removes the
    // link. The history entry records the link that results, even if it was merely kept.
    const { resolution: code, link = resolutionLink } = input;
    const detail = cleanDetail(input.detail, code === 'other');
    if (detail === undefined) return 'invalid_input';
    const resolution = { code, detail, actor: made.actor, resolvedAtIso: made.atIso };
    return {
      workflow: {
        status: 'resolved',
        snoozedUntil: null,
        activeResolution: resolution,
        activeDismissal: null,
        resolutionLink: link,
      },
      fact: { kind: 'resolved', resolution, link },
    };
  });
}

export function applyReopen(
  body: ReviewQueueItemBody,
  input: ReviewQueueInput<'reopen'>,
  made: ChangeStamp,
): ChangedReviewQueueItem {
  return changed(body, input, made, ({ status: from }) => {
    if (!isSettled(from)) return 'invalid_transition';
    // Goes back to 'open' even if the item was 'in-review' before it was settled. The cleared
    // resolution or dismissal remains in the history.
    return {
      workflow: { status: 'open', activeResolution: null, activeDismissal: null },
      fact: { kind: 'reopened', from },
    };
  });
}

/**
 * What a rule wants to change. Workflow fields that are left out keep their values, but one given
 * as null is cleared.
 */
interface Step {
  readonly workflow?: Partial<ReviewQueueWorkflow>;
  readonly note?: ReviewQueueNote;
  readonly fact: ReviewQueueHistoryFact;
}

/** Applies a change. An outdated `expectedRevision` is refused before `rule` checks anything. */
function changed(
  body: ReviewQueueItemBody,
  input: { readonly expectedRevision: number },
  { actor, atIso }: ChangeStamp,
  rule: (workflow: ReviewQueueWorkflow) => Step | RefusalReason,
): ChangedReviewQueueItem {
  const { workflow, notes, history, revision } = body;
  // Protects against lost updates: if two windows have read revision 4 and one saves, the item is
  // at 5 and the other window's change is refused.
  if (input.expectedRevision !== revision) return 'revision_conflict';
  const step = rule(workflow);
  if (typeof step === 'string') return step;
  // A full history refuses further changes. Old entries cannot be dropped, because they are
  // evidence.
  if (history.length >= MAX_REVIEW_QUEUE_HISTORY) return 'cap_reached';
  // Continues from the last entry instead of counting the entries. After the discovery with
  // sequence 0 comes 1, and an empty history would start at 0.
  const sequence = (history.at(-1)?.sequence ?? -1) + 1;
  return {
    ...body,
    workflow: { ...workflow, ...step.workflow },
    notes: step.note ? [...notes, step.note] : notes,
    history: [...history, { sequence, atIso, actor, ...step.fact }],
    revision: revision + 1,
  };
}

/**
 * The type guard lets applyReopen use the status as `from`, which the history allows to be only
 * one of these two.
 */
function isSettled(status: ReviewQueueWorkflow['status']): status is 'resolved' | 'dismissed' {
  return status === 'resolved' || status === 'dismissed';
}

/** Null if no detail is given. Undefined if it is invalid, or missing although it is needed. */
function cleanDetail(detail: string | undefined, isNeeded: boolean): string | null | undefined {
  const text = cleanText(detail ?? '', MAX_REVIEW_QUEUE_DETAIL_CHARS);
  if (text === null || (isNeeded && text === '')) return undefined;
  // An empty detail is stored as null, so that there is a single form for "none".
  return text || null;
}
