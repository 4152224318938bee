import { jsonDigest, sha256Prefixed } from '../recordDigests.ts';
import { parseReviewQueueCard } from './reviewQueueCard.ts';
import type { ScannedHousehold } from './reviewQueueValidity.ts';
import type { ScanEntry } from './scanRecords.ts';

/** The digest of a card. Storing the card and reading it again does not change the digest. */
export const cardSha256Of = jsonDigest;

/** The digest in the item for a household whose cards could not be used. */
export function sentinelCardSha256(sessionId: string, clientId: string): string {
  return sha256Prefixed(JSON.stringify(['no-card', sessionId, clientId]));
}

export function scannedHousehold(entry: ScanEntry): ScannedHousehold {
  const { planId, screenedAtIso, planDocumentSha256, engineVersion, projectionStartYear } = entry;
  const plan = { planId, screenedAtIso, planDocumentSha256, engineVersion, projectionStartYear };
  if (entry.status !== 'ok') return { ...plan, cards: null };
  const cards = entry.cards.map((card, cardIndex) => {
    const cardSha256 = cardSha256Of(card);
    const detectorVersion = entry.cardDetectorVersions?.[cardIndex] ?? null;
    return {
      cardSha256,
      card: parseReviewQueueCard({ card, cardIndex, cardSha256, detectorVersion }),
    };
  });
  return { ...plan, cards };
}
