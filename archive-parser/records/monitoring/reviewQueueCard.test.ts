/*
 * Checks that a stored card is either read into a card for the queue or refused with the first
 * thing wrong with it, and that its digest survives JSON. The cases spread their changes over one
 * sample card, so the sample itself stays as it was. The parse helper adds a fixed index and
 * digest, which a refusal must hand back unchanged.
 */
import { expect, test } from 'vitest';
import { MAX_ACTION_CHARS, MAX_CARD_CHARS } from '../recordLimits.ts';
import { sampleInsightCard } from '../testing/sampleInsightCard.ts';
import { parseReviewQueueCard } from './reviewQueueCard.ts';
import { cardSha256Of } from './scannedCards.ts';

const card = sampleInsightCard();
const parse = (stored: unknown, detectorVersion: number | null = null) =>
  parseReviewQueueCard({ card: stored, cardIndex: 2, cardSha256: 'sha256:x', detectorVersion });

test('a card shows what a screening found, and which years it speaks of', () => {
  // Without a year, the spread of undefined adds no member at all. The evidence schema needs this,
  // because it refuses a `year` that is present but undefined.
  const fact = (year?: number) => ({ label: 'Income', value: '$1', ...(year && { year }) });
  const evidence = [fact(2031), fact(2029), fact(2031), fact()];
  const read = parse({ ...card, evidence }, 4);
  expect(read).toMatchObject({ state: 'valid', detectorId: 'irmaa-tier-edge', evidence });
  expect(read).toMatchObject({ affectedYears: [2029, 2031], detectorVersion: 4 });
  expect(parse({ ...card, detectorVersion: 7 }, 4)).toMatchObject({ detectorVersion: 7 });
  expect(parse(card)).toMatchObject({ detectorVersion: null });
});

const withAction = (action: object) => ({ ...card, action });
/**
 * Level 0 is an empty object. The action counts as level 0 and its patch as level 1, so 29 puts
 * the innermost object at level 30, the last one allowed, and 30 puts it at 31.
 */
const patchOfLevels = (levels: number): object =>
  levels === 0 ? {} : { inner: patchOfLevels(levels - 1) };
const change = (patch: object) => withAction({ kind: 'apply-toggle', patch });

test('a change may be thirty levels deep', () => {
  expect(parse(change(patchOfLevels(29)))).toMatchObject({ state: 'valid' });
});

// Some rows have two faults and so depend on the order of the checks: 'qcd--x' comes with a wrong
// severity too, yet the id is reported.
test.each<[string, unknown, string]>([
  ['nothing', undefined, 'unsupported-engine-card'],
  ['no object', null, 'unsupported-engine-card'],
  ['an unknown member', { ...card, id: 'Bad', extra: 1 }, 'unsupported-engine-card'],
  ['an impossible version', { ...card, detectorVersion: 0 }, 'unsupported-engine-card'],
  ['too much', { ...card, extra: 'x'.repeat(MAX_CARD_CHARS) }, 'card-too-large'],
  ['an id in capitals', { ...card, id: 'Irmaa' }, 'invalid-detector-id'],
  ['an id with a hyphen too many', { ...card, id: 'qcd--x', severity: 1 }, 'invalid-detector-id'],
  ['no severity', { ...card, severity: undefined }, 'invalid-severity'],
  ['an unknown confidence', { ...card, confidence: 'sure' }, 'invalid-confidence'],
  ['no evidence', { ...card, evidence: [], action: 1 }, 'invalid-evidence'],
  ['no action', { ...card, action: undefined }, 'invalid-action'],
  ['an advice with more', withAction({ kind: 'advisory', patch: {} }), 'invalid-action'],
  ['a change too deep', change(patchOfLevels(30)), 'invalid-action'],
  ['a change too large', change({ text: 'x'.repeat(MAX_ACTION_CHARS) }), 'invalid-action'],
])('a card with %s says what is wrong first', (_, stored, code) => {
  expect(parse(stored)).toEqual({ state: 'invalid', code, cardIndex: 2, cardSha256: 'sha256:x' });
});

test('a card has one digest, in memory and read back', () => {
  // JSON drops an undefined member and writes -0 as 0, so neither may affect the digest.
  const inMemory = { ...card, learnSlug: undefined, impact: { lifetimeTaxDelta: -0 } };
  expect(cardSha256Of(inMemory)).toBe(cardSha256Of(JSON.parse(JSON.stringify(inMemory))));
  expect(cardSha256Of(inMemory)).not.toBe(cardSha256Of(card));
});
