/*
 * Defines the stored form of a review queue item as zod schemas and derives the types from them,
 * so that check and type cannot drift apart. An item combines a pointer to a finding in a scan,
 * the current workflow, the notes, and a history of how it got there. createInitialReviewQueueBody
 * makes the first body, and the apply functions in reviewQueueChanges.ts make each later one.
 * isReviewQueueBody tells whether a value read from storage has this form.
 */
import * as z from 'zod';
import { isIsoCivilDate } from '../recordKinds.ts';
import {
  MAX_REVIEW_QUEUE_ASSIGNEE_CHARS,
  MAX_REVIEW_QUEUE_DETAIL_CHARS,
  MAX_REVIEW_QUEUE_HISTORY,
  MAX_REVIEW_QUEUE_NOTE_CHARS,
  MAX_REVIEW_QUEUE_NOTES,
} from '../recordLimits.ts';
import { recordId, sha256, storedText } from '../taxRecords/taxRecordFields.ts';
import {
  REVIEW_DISMISS_REASONS,
  REVIEW_QUEUE_STATUSES,
  REVIEW_RESOLUTION_CODES,
} from './reviewQueueChoices.ts';
import { civilDateFromIso } from './reviewQueueDates.ts';

/** The card index of an item that stands for a household whose cards could not be used. */
export const SENTINEL_CARD_INDEX = -1;

const status = z.enum(REVIEW_QUEUE_STATUSES);
const civilDate = z.custom<string>(isIsoCivilDate);
const assignee = storedText(MAX_REVIEW_QUEUE_ASSIGNEE_CHARS).nullable();
const filledText = (maxChars: number) => storedText(maxChars).refine((text) => text !== '');
/**
 * Only has to be non-empty. Whether the text is a real point in time is not checked.
 */
const instant = z.string().min(1);
/**
 * Spread into each record that says who made it. The actor is null where no person did, as in the
 * discovery entry.
 */
const made = { actor: z.string().nullable() };

const detail = storedText(MAX_REVIEW_QUEUE_DETAIL_CHARS).nullable();
/**
 * The reason 'other' says nothing by itself, so it needs a detail that is neither null nor empty.
 * applyDismiss enforces the same rule before an item is changed.
 */
const dismissal = z
  .object({ reason: z.enum(REVIEW_DISMISS_REASONS), detail, ...made, dismissedAtIso: instant })
  .refine(({ reason, detail: told }) => reason !== 'other' || Boolean(told));
const resolution = z
  .object({ code: z.enum(REVIEW_RESOLUTION_CODES), detail, ...made, resolvedAtIso: instant })
  .refine(({ code, detail: told }) => code !== 'other' || Boolean(told));

/** The plan, meeting or decision that resulted from a finding. */
export const reviewQueueLink = z.discriminatedUnion('kind', [
  z.object({
    kind: z.literal('meeting-workspace'),
    clientId: recordId,
    planId: recordId.nullable(),
  }),
  z.object({ kind: z.literal('meeting-decision'), decisionId: recordId }),
  z.object({ kind: z.literal('plan'), planId: recordId }),
  z.object({ kind: z.literal('plan-version'), planId: recordId, versionId: recordId }),
]);
const link = reviewQueueLink.nullable();

const note = z.object({
  id: recordId,
  text: filledText(MAX_REVIEW_QUEUE_NOTE_CHARS),
  ...made,
  createdAtIso: instant,
});

const historyFact = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('discovered') }),
  z.object({ kind: z.literal('status-changed'), from: status, to: status }),
  z.object({ kind: z.literal('assigned'), from: assignee, to: assignee }),
  z.object({ kind: z.literal('review-date-changed'), from: civilDate, to: civilDate }),
  z.object({ kind: z.literal('snoozed'), from: civilDate.nullable(), to: civilDate }),
  z.object({ kind: z.literal('snooze-cleared'), from: civilDate }),
  z.object({ kind: z.literal('note-added'), noteId: recordId }),
  z.object({ kind: z.literal('dismissed'), dismissal }),
  z.object({ kind: z.literal('resolved'), resolution, link }),
  z.object({ kind: z.literal('reopened'), from: z.enum(['resolved', 'dismissed']) }),
  z.object({ kind: z.literal('resolution-link-changed'), from: link, to: link }),
]);
/**
 * An intersection, so an entry must pass both sides. This works because z.object ignores members
 * it does not know: strict objects would each refuse the members of the other side.
 */
const historyEntry = z
  .object({ sequence: z.int().min(0), atIso: instant, ...made })
  .and(historyFact);

/**
 * The fields are checked one by one, not against each other. Keeping the status in step with the
 * active resolution or dismissal is up to the functions that change an item.
 */
const workflow = z.object({
  status,
  assignee,
  reviewDate: civilDate,
  snoozedUntil: civilDate.nullable(),
  activeResolution: resolution.nullable(),
  activeDismissal: dismissal.nullable(),
  resolutionLink: link,
});

/**
 * The history is never empty, because it starts with the discovery. In bodies built by this code
 * the last sequence equals the revision, as both start at 0 and grow by one with each change.
 */
const itemBody = z.object({
  formatVersion: z.literal(1),
  itemId: recordId,
  /**
   * Where the scan contains the finding. The item has no copy of it, so that it is always read from
   * the scan.
   */
  source: z.object({
    sessionId: recordId,
    clientId: recordId,
    cardIndex: z.int().min(SENTINEL_CARD_INDEX),
    cardSha256: sha256,
  }),
  workflow,
  notes: z.array(note).max(MAX_REVIEW_QUEUE_NOTES),
  history: z.array(historyEntry).min(1).max(MAX_REVIEW_QUEUE_HISTORY),
  /** Counts the changes, from 0. */
  revision: z.int().min(0),
});

/**
 * Readonly covers only the outermost members, so arrays inside stay mutable in the type. That is
 * why ReviewQueueItemBody declares three members again.
 */
type Stored<Schema extends z.ZodType> = Readonly<z.output<Schema>>;

export type ReviewQueueLink = Stored<typeof reviewQueueLink>;
export type ReviewDismissal = Stored<typeof dismissal>;
export type ReviewResolution = Stored<typeof resolution>;
export type ReviewQueueNote = Stored<typeof note>;
export type ReviewQueueHistoryFact = Stored<typeof historyFact>;
export type ReviewQueueHistoryEntry = Stored<typeof historyEntry>;
export type ReviewQueueWorkflow = Stored<typeof workflow>;

/** What advisers have done about one finding of a fleet scan. */
export interface ReviewQueueItemBody
  extends Omit<Stored<typeof itemBody>, 'workflow' | 'notes' | 'history'> {
  readonly workflow: ReviewQueueWorkflow;
  readonly notes: readonly ReviewQueueNote[];
  readonly history: readonly ReviewQueueHistoryEntry[];
}

/**
 * Answers yes or no and leaves the value as it is. Unknown members neither fail the check nor get
 * removed.
 */
export function isReviewQueueBody(value: unknown): value is ReviewQueueItemBody {
  return itemBody.safeParse(value).success;
}

/**
 * `screenedAtIso` may be anything, since civilDateFromIso falls back to the day of `now`. `atIso`
 * is the time written into the history.
 */
interface Discovery {
  readonly itemId: string;
  readonly source: ReviewQueueItemBody['source'];
  readonly screenedAtIso: unknown;
  readonly now: Date;
  readonly atIso: string;
}

export function createInitialReviewQueueBody({
  itemId,
  source,
  screenedAtIso,
  now,
  atIso,
}: Discovery): ReviewQueueItemBody {
  // The id and source are taken over without a check, so the body fits the schema only if they do.
  return {
    formatVersion: 1,
    itemId,
    source,
    workflow: {
      status: 'open',
      assignee: null,
      reviewDate: civilDateFromIso(screenedAtIso, now),
      snoozedUntil: null,
      activeResolution: null,
      activeDismissal: null,
      resolutionLink: null,
    },
    notes: [],
    history: [{ sequence: 0, atIso, actor: null, kind: 'discovered' }],
    revision: 0,
  };
}
