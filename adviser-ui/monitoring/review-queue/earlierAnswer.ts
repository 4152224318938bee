import type { ReviewQueueItemSummary } from '#archive-parser/records/monitoring/reviewQueueValidity.ts';
import { DISMISS_REASON_LABELS, RESOLUTION_LABELS } from './reviewQueueTexts.ts';

interface EarlierAnswer {
  readonly itemId: string;
  readonly atIso: string;
  readonly text: string;
}

/**
 * The detail of findings that were dismissed together because they are superseded. Such a dismissal
 * says nothing about the client.
 */
export const SUPERSEDED_DETAIL = 'Superseded by a newer scan';

/**
 * Follows a finding back through earlier scans, and returns its last dismissal or resolution there.
 * Null if there is none. Findings that were dismissed as superseded do not count.
 */
export function earlierAnswer(
  itemId: string,
  items: readonly ReviewQueueItemSummary[],
): EarlierAnswer | null {
  const answers = items
    .filter(({ validity }) => validity.replacementItemId === itemId)
    .flatMap((item) => answerTo(item) ?? earlierAnswer(item.id, items) ?? []);
  return answers.sort((a, b) => (a.atIso < b.atIso ? -1 : 1)).at(-1) ?? null;
}

function answerTo({
  id: itemId,
  activeDismissal: dismissal,
  activeResolution: resolution,
}: ReviewQueueItemSummary): EarlierAnswer | null {
  if (dismissal && dismissal.detail !== SUPERSEDED_DETAIL) {
    const { reason, detail, dismissedAtIso: atIso } = dismissal;
    return { itemId, atIso, text: textOf(DISMISS_REASON_LABELS[reason], detail) };
  }
  if (!resolution) return null;
  const { code, detail, resolvedAtIso: atIso } = resolution;
  return { itemId, atIso, text: textOf(RESOLUTION_LABELS[code], detail) };
}

const textOf = (label: string, detail: string | null): string =>
  detail ? `${label}. ${detail}` : label;
