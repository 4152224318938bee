import { expect, test } from 'vitest';
import type { ReviewQueueItemSummary } from '#archive-parser/records/monitoring/reviewQueueValidity.ts';
import { earlierAnswer, SUPERSEDED_DETAIL } from './earlierAnswer.ts';

/**
 * A finding. If the next scan has found it again, `replacementItemId` is the id of the new item.
 */
const found = (id: string, replacementItemId: string | null, workflow: object = {}) =>
  ({
    id,
    validity: { ...(replacementItemId && { replacementItemId }) },
    activeDismissal: null,
    activeResolution: null,
    ...workflow,
  }) as unknown as ReviewQueueItemSummary;

const dismissed = (reason: string, detail: string | null, dismissedAtIso: string) => ({
  activeDismissal: { reason, detail, dismissedAtIso },
});

test('a client’s answer outlives scans that nobody worked on, until there is another', () => {
  const declined = found('2024', '2025', dismissed('client-declined', 'Too early', '2024-03-01'));
  const tidiedUp = found('2025', '2026', dismissed('other', SUPERSEDED_DETAIL, '2026-02-01'));
  const now = found('2026', null);
  const other = found('else', 'elsewhere', dismissed('not-applicable', null, '2026-01-01'));
  expect(earlierAnswer('2026', [now, other, tidiedUp, declined])).toEqual({
    itemId: '2024',
    atIso: '2024-03-01',
    text: 'The client declined. Too early',
  });
  const resolved = found('2025', '2026', {
    activeResolution: { code: 'plan-updated', detail: null, resolvedAtIso: '2025-04-01' },
  });
  expect(earlierAnswer('2026', [now, resolved, declined])?.text).toBe('The plan was updated');
  expect(earlierAnswer('2024', [now, resolved, declined])).toBeNull();
});
