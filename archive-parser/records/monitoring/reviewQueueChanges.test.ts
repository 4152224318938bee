/*
 * Takes one item through the whole workflow, then tries the changes that must be refused, and
 * finally checks when a snooze ends. The apply functions return a new body or a refusal reason and
 * leave their input alone, so one item can serve all cases. In the long test each step must start
 * from the body that the step before returned, because its revision is compared.
 */
import { expect, test } from 'vitest';
import { MAX_REVIEW_QUEUE_HISTORY, MAX_REVIEW_QUEUE_NOTES } from '../recordLimits.ts';
import {
  applyAddNote,
  applyAssign,
  applyDismiss,
  applyReopen,
  applyResolve,
  applySetReviewDate,
  applySetStatus,
  applySnooze,
  type ChangedReviewQueueItem,
} from './reviewQueueChanges.ts';
import { isEffectivelySnoozed } from './reviewQueueDates.ts';
import {
  createInitialReviewQueueBody,
  isReviewQueueBody,
  type ReviewQueueItemBody,
} from './reviewQueueItem.ts';

const atIso = '2026-03-02T10:00:00.000Z';
const made = { actor: 'ann@firm.test', atIso };
/**
 * The screening day is already a plain date, so it becomes the review date in every time zone. The
 * refusal for 'the same day' below relies on this.
 */
const item = createInitialReviewQueueBody({
  itemId: 'item',
  source: {
    sessionId: 'scan',
    clientId: 'lee',
    cardIndex: 0,
    cardSha256: `sha256:${'0'.repeat(64)}`,
  },
  screenedAtIso: '2026-03-01',
  now: new Date(atIso),
  atIso,
});

/**
 * Unwraps a successful change. A refusal fails the test with its reason as the message, and an
 * accepted body must still fit the stored schema after a round trip through JSON.
 */
function done(change: ChangedReviewQueueItem): ReviewQueueItemBody {
  if (typeof change === 'string') throw new Error(change);
  expect(isReviewQueueBody(JSON.parse(JSON.stringify(change)))).toBe(true);
  return change;
}

const seen = ({ revision }: ReviewQueueItemBody) => ({ expectedRevision: revision });
const link = { kind: 'plan', planId: 'plan' } as const;

test('an item keeps every step of its way', () => {
  expect(isReviewQueueBody(item)).toBe(true);
  let body = done(applySetStatus(item, { ...seen(item), status: 'in-review' }, made));
  body = done(applyAssign(body, { ...seen(body), assignee: ' Ben ' }, made));
  body = done(applySetReviewDate(body, { ...seen(body), reviewDate: '2026-04-01' }, made));
  body = done(applySnooze(body, { ...seen(body), until: '2026-03-20' }, made));
  body = done(applyAddNote(body, { ...seen(body), text: ' Called ', noteId: 'note' }, made));
  body = done(applyResolve(body, { ...seen(body), resolution: 'plan-updated', link }, made));
  // Six changes since revision 0 give revision 6. Resolving has also ended the snooze set three
  // steps earlier, and the names and texts are stored trimmed.
  expect(body).toMatchObject({
    workflow: {
      status: 'resolved',
      assignee: 'Ben',
      reviewDate: '2026-04-01',
      snoozedUntil: null,
      activeResolution: { code: 'plan-updated', detail: null, actor: made.actor },
      resolutionLink: link,
    },
    notes: [{ id: 'note', text: 'Called', actor: made.actor, createdAtIso: atIso }],
    revision: 6,
  });
  body = done(applyReopen(body, seen(body), made));
  expect(body.workflow).toMatchObject({ status: 'open', activeResolution: null });
  body = done(applyDismiss(body, { ...seen(body), reason: 'other', detail: 'Moved' }, made));
  // Neither reopening nor dismissing touches the link, so the one from the first resolution is
  // still there.
  expect(body.workflow).toMatchObject({ status: 'dismissed', resolutionLink: link });
  body = done(applyReopen(body, seen(body), made));
  // An explicit null removes the link. Leaving the member out would keep it.
  const withoutLink = { ...seen(body), resolution: 'reviewed-no-change', link: null } as const;
  body = done(applyResolve(body, withoutLink, made));
  expect(body.workflow.resolutionLink).toBeNull();
  // The discovery has sequence 0 and each of the ten changes adds one entry, so nothing is lost
  // when an item is reopened.
  expect(body.history.map(({ sequence, kind }) => `${sequence} ${kind}`)).toEqual([
    '0 discovered',
    '1 status-changed',
    '2 assigned',
    '3 review-date-changed',
    '4 snoozed',
    '5 note-added',
    '6 resolved',
    '7 reopened',
    '8 dismissed',
    '9 reopened',
    '10 resolved',
  ]);
});

const now = { expectedRevision: 0 };
const note = { id: 'n', text: 'x', actor: null, createdAtIso: atIso };
/**
 * Only the number of notes matters here, so the same note is repeated. The case that uses it sends
 * an empty text as well, which shows that the cap is checked before the text.
 */
const full = { ...item, notes: Array.from({ length: MAX_REVIEW_QUEUE_NOTES }, () => note) };
const [discovery] = item.history as [ReviewQueueItemBody['history'][number]];
const old = { ...item, history: Array(MAX_REVIEW_QUEUE_HISTORY).fill(discovery) };
/**
 * Only the status is changed. That is enough, because the rules decide by the status and not by
 * `activeDismissal`.
 */
const dismissed = { ...item, workflow: { ...item.workflow, status: 'dismissed' as const } };
const sentinel = { ...item, source: { ...item.source, cardIndex: -1 } };
const resolution = 'reviewed-no-change';

// The changes are made while this table is built, and the test only compares the results. The
// first row would also be refused for clearing a snooze that does not exist, so it shows that the
// revision is checked first.
test.each<[string, ChangedReviewQueueItem, string]>([
  [
    'an older revision',
    applySnooze(item, { expectedRevision: 1, until: null }, made),
    'revision_conflict',
  ],
  ['the same status', applySetStatus(item, { ...now, status: 'open' }, made), 'invalid_input'],
  [
    'a settled one',
    applySetStatus(dismissed, { ...now, status: 'open' }, made),
    'invalid_transition',
  ],
  ['nobody again', applyAssign(item, { ...now, assignee: null }, made), 'invalid_input'],
  ['a blank name', applyAssign(item, { ...now, assignee: ' ' }, made), 'invalid_input'],
  ['an empty name', applyAssign(item, { ...now, assignee: '' }, made), 'invalid_input'],
  [
    'the same day',
    applySetReviewDate(item, { ...now, reviewDate: '2026-03-01' }, made),
    'invalid_input',
  ],
  ['no snooze to end', applySnooze(item, { ...now, until: null }, made), 'invalid_input'],
  ['a blank note', applyAddNote(item, { ...now, text: ' ', noteId: 'n' }, made), 'invalid_input'],
  ['a note too many', applyAddNote(full, { ...now, text: '', noteId: 'n' }, made), 'cap_reached'],
  ['a full history', applyAssign(old, { ...now, assignee: 'Ben' }, made), 'cap_reached'],
  [
    'no reason told',
    applyDismiss(item, { ...now, reason: 'other', detail: ' ' }, made),
    'invalid_input',
  ],
  ['a dismissed one', applyResolve(dismissed, { ...now, resolution }, made), 'invalid_transition'],
  ['no card', applyResolve(sentinel, { ...now, resolution }, made), 'invalid_transition'],
  ['an open one', applyReopen(item, now, made), 'invalid_transition'],
])('a change is refused for %s', (_, change, reason) => {
  expect(change).toBe(reason);
});

test('a snoozed finding comes back on its day', () => {
  // The Date constructor counts months from 0 and uses local time, so these are 23:00 on 19 March
  // and midnight on 20 March on any machine.
  expect(isEffectivelySnoozed('2026-03-20', new Date(2026, 2, 19, 23))).toBe(true);
  expect(isEffectivelySnoozed('2026-03-20', new Date(2026, 2, 20))).toBe(false);
});
