import { expect, test } from 'vitest';
import type { ReviewQueueItemSummary } from '#archive-parser/records/monitoring/reviewQueueValidity.ts';
import {
  matchesReviewQueueFilters,
  NO_FILTERS,
  nextReviewQueueSort,
  type ReviewQueueFilters,
  sortCompare,
} from './reviewQueueFilters.ts';

function item(id: string, severity: string, changes: object = {}): ReviewQueueItemSummary {
  return {
    id,
    clientId: `client-${id}`,
    clientName: 'Marsh, Lydia',
    detectorId: 'irmaa-tier-edge',
    status: 'open',
    isSnoozed: false,
    reviewDate: '2026-06-10',
    screenedAtIso: '2026-06-01T10:00:00.000Z',
    validity: { state: 'current' },
    card: { state: 'valid', severity, confidence: 'high' },
    ...changes,
  } as ReviewQueueItemSummary;
}

test('work comes first, and a column turns round without turning its ties', () => {
  const items = [
    item('done', 'urgent', { status: 'resolved' }),
    item('info', 'info'),
    item('later', 'attention', { reviewDate: '2026-07-01' }),
    item('snoozed', 'urgent', { isSnoozed: true }),
    item('soon', 'attention'),
    item('unread', '', { card: { state: 'invalid' }, detectorId: null }),
  ];
  const order = (...sort: [Parameters<typeof sortCompare>[0], Parameters<typeof sortCompare>[1]]) =>
    items.toSorted((a, b) => sortCompare(...sort, a, b)).map(({ id }) => id);
  expect(order(null, 'ascending')).toEqual(['soon', 'later', 'info', 'unread', 'done', 'snoozed']);
  expect(order('urgency', 'descending')).toEqual([
    'done',
    'snoozed',
    'soon',
    'later',
    'info',
    'unread',
  ]);
  expect(order('urgency', 'ascending')).toEqual([
    'unread',
    'info',
    'soon',
    'later',
    'done',
    'snoozed',
  ]);
});

test('urgency starts with the most, other columns with the first', () => {
  expect(nextReviewQueueSort(null, 'ascending', 'urgency').direction).toBe('descending');
  expect(nextReviewQueueSort('urgency', 'descending', 'urgency').direction).toBe('ascending');
  expect(nextReviewQueueSort('urgency', 'descending', 'client').direction).toBe('ascending');
});

test.each<[Partial<ReviewQueueFilters>, boolean]>([
  [{ clientText: '  MARSH ' }, true],
  [{ clientText: 'client-a' }, true],
  [{ clientText: 'meyer' }, false],
  [{ urgency: 'urgent' }, false],
  [{ snoozed: 'snoozed' }, false],
  [{ validity: 'superseded' }, false],
  [{ reviewDate: 'overdue' }, false],
  [{ reviewDate: 'today' }, true],
  [{ reviewDate: 'range' }, true],
  [{ reviewDate: 'range', reviewDateEnd: '2026-06-10' }, true],
  [{ reviewDate: 'range', reviewDateStart: '2026-06-11' }, false],
])('with %o, an item is listed: %s', (filters, isListed) => {
  const listed = matchesReviewQueueFilters(
    item('a', 'attention'),
    { ...NO_FILTERS, ...filters },
    '2026-06-10',
  );
  expect(listed).toBe(isListed);
});
