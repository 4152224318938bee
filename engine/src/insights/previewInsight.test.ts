/*
 * Runs real detectors through `previewInsight` on whole projections. A detector's `screen` yields
 * the card, and the preview then evaluates that card's detector again on its own projection. One
 * case ends in a comparison, the other in a refusal with diagnostics.
 */
import { expect, test } from 'vitest';
import { projectPlan } from '../projection/projectPlan.ts';
import { ANN } from '../projection/simulate/testing/projected.ts';
import { applyScenarioPatch } from '../scenarios/applyScenario.ts';
import type { DetectorContext, InsightDetector } from './card.ts';
import { qcdEfficiency } from './detectors/qcdEfficiency.ts';
import { rothBridge } from './detectors/rothBridge.ts';
import { previewInsight } from './previewInsight.ts';
import { screened } from './testing/screened.ts';

const ira = {
  id: 'ira',
  type: 'traditional',
  kind: 'ira',
  balance: 600_000,
  annualContribution: 0,
};
const cash = { id: 'cash', type: 'cash', balance: 200_000, annualContribution: 0 };

/**
 * Only the plan, the start year and the card are handed on; `previewInsight` projects the plan
 * anew.
 */
function previewOf({ screen }: InsightDetector, { plan, projection }: DetectorContext) {
  const card = screen({ plan, projection } as DetectorContext);
  if (card === null) throw new Error('no card');
  return previewInsight({ plan, startYear: projection.startYear, card });
}

test('conversions by a rule are compared, though they name no accounts yet', () => {
  const ctx = screened({ accounts: [ira, cash], expenses: { baseAnnual: 10_000 } });
  const preview = previewOf(rothBridge, ctx);
  if (preview.status !== 'compared') throw new Error(preview.status);
  // Takes the patch from the preview, not from the card, since the evaluated action can differ
  // from the card's. Projecting it separately gives figures that the reported impact has to equal.
  const changed = applyScenarioPatch(ctx.plan, preview.action.patch);
  if (!changed.ok) throw new Error(changed.issues.join());
  const { summary } = projectPlan(changed.plan, { startYear: 2026 });
  const { summary: before } = ctx.projection;
  // Without this, a patch that changes nothing would pass, with both differences at 0.
  expect(preview.impact.lifetimeTaxDelta).not.toBe(0);
  expect(preview.impact).toMatchObject({
    endingAfterTaxEstateDelta: summary.endingAfterTaxEstate - before.endingAfterTaxEstate,
    lifetimeTaxDelta: summary.lifetimeTaxesAndPenalties - before.lifetimeTaxesAndPenalties,
  });
});

test('what a detector itself calls exploratory is refused with its reason', () => {
  const ctx = screened({
    household: { people: [{ ...ANN, dob: '1950-05-10' }] },
    accounts: [{ ...ira, balance: 1_500_000 }, cash],
    expenses: { baseAnnual: 30_000 },
    strategies: {
      qcdAnnual: 2_000,
      itemizedDeductions: { stateAndLocalTaxes: 900, mortgageInterest: 0, charitable: 5_000 },
    },
  });
  // `not-comparable` is returned when the evaluation's state is `diagnostic`, and its diagnostics
  // are passed on.
  expect(previewOf(qcdEfficiency, ctx)).toMatchObject({
    status: 'not-comparable',
    diagnostics: [expect.stringContaining('exploratory')],
  });
});
