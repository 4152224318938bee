/*
 * Builds one complete insight card, so that a caller names only the fields that matter to it.
 */
import type { InsightCard } from '#engine/insights/card.ts';

/** Returns a minimal card with these changes. */
export function sampleInsightCard(changes: Partial<InsightCard> = {}): InsightCard {
  // `changes` comes last and replaces whole fields: a given `evidence` list displaces this one.
  return {
    id: 'irmaa-tier-edge',
    category: 'tax-brackets',
    title: 'A Medicare tier is close',
    rationale: 'Income of 2029 ends just above a tier.',
    impact: {},
    exact: false,
    confidence: 'high',
    severity: 'attention',
    evidence: [{ label: 'Income', value: '$218,400', year: 2029 }],
    action: { kind: 'advisory' },
    ...changes,
  };
}
