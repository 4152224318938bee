/*
 * Checks how insight cards are ordered and stamped with versions, and that the registry lists its
 * detectors by id. A helper fills in a whole card, so that a test names just the members that
 * matter to it.
 */
import { expect, test } from 'vitest';
import type { InsightCard, InsightImpact } from './card.ts';
import { sortCards } from './ranking.ts';
import { captureCardDetectorVersions, registry } from './registry.ts';

function card(id: string, impact: InsightImpact = {}, changes: Partial<InsightCard> = {}) {
  return {
    id,
    category: 'tax-brackets',
    title: id,
    rationale: '',
    impact,
    exact: false,
    confidence: 'high',
    severity: 'info',
    evidence: [],
    action: { kind: 'advisory' },
    ...changes,
  } satisfies InsightCard;
}

test('the most valuable card stands first, whichever way its money goes', () => {
  // The scores from the top are 100,000, then 120,000 × 0.7 = 84,000 by the editorial weight,
  // 30,000 and 50,000 × 0.4 = 20,000. An estate change of 0 still counts as a figure, so 'nothing'
  // scores 0 and its tax is ignored. The two without dollars score -1, and their categories
  // decide.
  const cards = [
    card('said', { qualitative: 'much' }),
    card('also said', {}, { category: 'accounts-contributions' }),
    card('nothing', { endingAfterTaxEstateDelta: 0, lifetimeTaxDelta: 900_000 }),
    card('tax', { lifetimeTaxDelta: -50_000 }, { confidence: 'low' }),
    card('small', { endingAfterTaxEstateDelta: -30_000 }),
    card('spending-guardrails', { lifetimeTaxDelta: 1 }, { confidence: 'medium' }),
    card('large', { endingAfterTaxEstateDelta: -100_000 }),
  ];
  const given = [...cards];
  expect(sortCards(cards).map(({ id }) => id)).toEqual([
    'large',
    'spending-guardrails',
    'small',
    'tax',
    'nothing',
    'also said',
    'said',
  ]);
  expect(cards).toEqual(given);
});

test('a card keeps the version of the rules that made it', () => {
  const [known] = registry;
  if (known === undefined) throw new Error('there are detectors');
  const versionOf = (detectorVersion: number) => card(known.id, {}, { detectorVersion });
  // A whole number from 1 up is kept. 0, 1.5 and a missing version give way to the registry's.
  const cards = [versionOf(7), versionOf(0), versionOf(1.5), card(known.id), card('unheard-of')];
  const { version } = known;
  expect(captureCardDetectorVersions(cards)).toEqual([7, version, version, version, null]);
});

test('detectors run in the order of their ids', () => {
  const ids = registry.map(({ id }) => id);
  // The set drops repeated ids, so this also fails if two detectors share one.
  expect(ids).toEqual([...new Set(ids)].toSorted());
});
