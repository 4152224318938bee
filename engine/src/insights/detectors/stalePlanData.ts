/*
 * Compares the year of the plan's last save with the planning year and, if the save is older,
 * returns an informational card that asks for a review and offers no scenario.
 */
import type { DetectorContext } from '../card.ts';
import { advisoryDetector, type Finding } from '../detector.ts';
import { savedOn } from './saveStamp.ts';

/** Asks for fresh balances and incomes if the plan was last saved in an earlier year. */
export const stalePlanData = advisoryDetector({
  id: 'stale-plan-data',
  category: 'accounts-contributions',
  version: 1,
  find: findOldSave,
});

function findOldSave(ctx: DetectorContext): Finding | null {
  const saved = savedOn(ctx);
  // The later year decides: with parameters for 2026 and a projection from 2027, a plan saved in
  // 2026 is one year old.
  const planningYear = Math.max(ctx.params.year, ctx.projection.startYear);
  // Without a known save date there is no card. Past this line the gap is at least 1.
  if (saved === null || saved.year >= planningYear) return null;
  const { year, month } = saved;
  const gap = planningYear - year;
  return {
    title: `Plan last saved in ${year}`,
    rationale: `This plan has not been saved since ${year}. Facts entered then may no longer reflect reality; review balances and incomes before relying on projections.`,
    impact: {
      qualitative:
        "Refresh balances and income amounts so the projection reflects the household's current facts.",
    },
    confidence: 'high',
    severity: 'info',
    evidence: [
      { label: 'Plan last updated', value: `${year}-${month}`, year },
      { label: 'Current planning year', value: String(planningYear), year: planningYear },
      { label: 'Data gap', value: `${gap} ${gap === 1 ? 'year' : 'years'}` },
    ],
    action: { kind: 'advisory' },
  };
}
