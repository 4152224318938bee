import { engineRefusalOf } from '#engine/compare/engineRefusal.ts';

export function scenarioOverviewError(error: unknown): string {
  const cause =
    engineRefusalOf(error)?.kind === 'non-finite-figure'
      ? 'one of the figures could not be computed'
      : 'the side-by-side run could not be completed';
  return `The scenarios can't be compared right now: ${cause}. Check each scenario's changes, then open this page again.`;
}

export function scenarioDetailError(error: unknown): string {
  const refusal = engineRefusalOf(error);
  if (refusal?.kind === 'non-finite-figure') {
    return `This scenario can't be compared with your plan: ${UNCOMPUTED[refusal.role]}, then compare again.`;
  }
  return error instanceof Error ? error.message : 'The comparison could not be completed.';
}

const UNCOMPUTED = {
  baseline: "one of your plan's figures could not be computed. Check your plan's Results page",
  proposal: "one of the scenario's figures could not be computed. Check the scenario's changes",
  difference:
    "the difference between their figures could not be computed. Check the scenario's changes",
};
