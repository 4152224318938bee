import { expect, test } from 'vitest';
import type { HouseholdMapStencil } from '#archive-parser/records/householdMaps/stencilRules.ts';
import type { HouseholdMapStencilRun } from '#archive-parser/records/householdMaps/stencilRunRules.ts';
import type { MeetingDecisionRecord } from '#archive-parser/records/meetings/meetingDecisionRules.ts';
import type {
  BaselineSummary,
  LoadedBaseline,
} from '#archive-parser/records/plans/baselineRules.ts';
import type { Plan } from '#engine/model/plan.ts';
import { createScenarioPatch } from '#engine/scenarios/patch.ts';
import { EXAMPLE_PLANS } from '#planner-ui/examples/examplePlans.ts';
import { DESKTOP_CHANNELS } from '#window-bridge/desktopApi.ts';
import { startedLibrary, userFolder } from '../library/testing/startedLibrary.ts';

const { library: methods, adviser } = DESKTOP_CHANNELS;

/**
 * A possible result of a meeting: the plan with lower inflation, and the patch that leads to it.
 */
function lowerInflation(plan: Plan) {
  const { assumptions } = plan;
  const inflationPct = assumptions.inflationPct - 0.5;
  const selected = { ...plan, assumptions: { ...assumptions, inflationPct } };
  const made = createScenarioPatch(plan, selected, {
    title: 'Lower inflation',
    createdAtIso: '2026-01-01T00:00:00.000Z',
    actor: { kind: 'advisor' },
  });
  if (!made.ok) throw new Error(made.issues.join());
  return { selected, patch: made.patch };
}

test('what was decided about each example is there after a crash, and becomes a baseline', async () => {
  const folder = userFolder();
  const first = startedLibrary(folder);
  await first.made(adviser.saveIdentity, { displayName: 'Ann', email: 'ann@firm.test' });
  const captured: MeetingDecisionRecord[] = [];
  for (const { id: name, build } of EXAMPLE_PLANS) {
    const plan = build();
    const { id: clientId } = await first.made<{ id: string }>(methods.createClient, { name });
    await first.made(methods.savePlan, { json: JSON.stringify(plan), clientId });
    const baseline = await first.made<BaselineSummary>(methods.lockBaseline, plan.id, 'Today');
    const { selected, patch } = lowerInflation(plan);
    const decision = await first.made<MeetingDecisionRecord>(methods.captureMeetingDecision, {
      baselineId: baseline.id,
      proposalPlanId: plan.id,
      scenarioId: 'lower-inflation',
      scenarioLabel: 'Lower inflation',
      selection: { kind: 'patch', patch },
      selectedPlanJson: JSON.stringify(selected),
      status: 'accepted',
      rationale: 'They believe in it',
      advisorAnnotation: '',
      nextAction: '',
    });
    captured.push(decision);
  }
  first.end();

  const { made } = startedLibrary(folder);
  for (const { id, actor, selectedPlanJson } of captured) {
    expect(actor).toBe('ann@firm.test');
    const { baseline } = await made<{ baseline: BaselineSummary }>(
      methods.promoteMeetingDecision,
      id,
      { expectedRevision: 2, baselineName: 'Agreed' },
    );
    const { json } = await made<LoadedBaseline>(methods.loadBaseline, baseline.id);
    expect(json).toBe(selectedPlanJson);
  }
});

test('a household is asked what the program suggests, and an answer can become an action', async () => {
  const { ask, made } = startedLibrary(userFolder());
  const { id: clientId } = await made<{ id: string }>(methods.createClient, { name: 'Lee' });
  const stencils = await made<HouseholdMapStencil[]>(methods.listBuiltInHouseholdMapStencils);
  for (const { id: stencilId, name, prompts } of stencils) {
    const run = await made<HouseholdMapStencilRun>(methods.createHouseholdMapStencilRun, {
      clientId,
      stencilId,
    });
    for (const [index, { id: promptId, label: title }] of prompts.entries()) {
      await made(
        methods.createHouseholdMapActionForStencilPrompt,
        run.id,
        promptId,
        { nodeKey: `stencil:${promptId}`, title, sourceLabel: name },
        index + 1,
      );
    }
  }
  expect(await made(methods.listHouseholdMapActions, clientId)).toHaveLength(32);
  expect(await ask(methods.listHouseholdMapActions, 7)).toEqual({
    ok: false,
    reason: 'invalid_input',
  });
});
