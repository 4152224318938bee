import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { PlanSummary } from '#archive-parser/records/plans/planRules.ts';
import { sha256Prefixed } from '#archive-parser/records/recordDigests.ts';
import { proposedActions } from '#engine/compare/taxStrategy/testing/proposedActions.ts';
import { documentsOf } from '#main/library/testing/adoptedRun.ts';
import { newMachines } from './newMachines.ts';
import { enter, press, see, takeSteps, type WindowStep } from './windowSteps.ts';

const machines = newMachines();
const backup = join(machines.folder, 'backup.json');

const workAs = (name: string, email: string): WindowStep[] => [
  ...press('Settings'),
  enter(name, 'Name'),
  enter(email, 'E-mail'),
  ...press('Add adviser'),
  see(email),
];

/**
 * Waits for the records page, because the page before it may also show the plan's name and a button
 * "Capture record".
 */
const openRecords = [...press('Records'), see('Frozen plan results')];
const openRecord = [...openRecords, ...press('Retire early')];

test("an adviser's day goes from the first start to a backup that another machine takes", async () => {
  const program = await machines.start('first', backup);
  await takeSteps(program, [
    ...workAs('Ann Lee', 'ann@firm.test'),
    ...press('Library', 'New client'),
    enter('Miller family', 'Name'),
    ...press('Create client'),
    see('No plans yet'),
    ...press('New plan'),
    see('Getting started'),
    ...press('Library'),
    see('Last changed'),
  ]);
  const [plan] = (await program.evaluate('desktop.library.listPlans()')) as [PlanSummary];
  expect(await program.evaluate(adoptTaxAction(plan))).toMatchObject({ ok: true });

  await takeSteps(program, [
    ...openRecords,
    ...press('Capture record'),
    enter('miller early', 'Plan'),
    ...press('Miller family'),
    enter('First advice', 'Why this capture should become the approved record'),
    ...press('Create immutable draft', 'Submit for approval'),
    see('Submitted by Ann Lee'),
    ...workAs('Bob Hill', 'bob@firm.test'),
    ...press('Bob Hill'),
    ...openRecord,
    ...press('Approve'),
    see('Approved by Bob Hill'),

    ...press('Scan'),
    see('1 of 1 household chosen'),
    ...press('Start scan', 'Open the review queue', 'Preview dynamic spending guardrails'),
    see('Projected depletion year'),

    ...press('Annual reviews', 'Make a template', 'Add annual-review template'),
    enter('Yearly', 'Template name'),
    enter('spending-guardrails', 'Detector'),
    ...press('Save template'),
    see('selected set'),
    ...press('Annual reviews'),
    enter('miller', 'Client'),
    ...press('Miller family', 'Start review'),
    enter('Satisfied', 'Outcome'),
    see('1 of 1 checks done'),
    ...press('Finalize…'),
    see('Finalize this review?'),
    ...press('Finalize'),
    see('✓ Finalized'),

    ...press('Library', 'Back up library', 'Save backup'),
  ]);
  await program.saveAs(backup);
  await takeSteps(program, [see('Library backed up to backup.json.')]);
  await program.kill();

  const other = await machines.start('second', backup);
  await takeSteps(other, [
    ...workAs('Ann Lee', 'ann@firm.test'),
    ...press('Library', 'Restore a backup'),
    see('was saved today'),
    ...press('Restore'),
    see('1 locked baseline(s) and 1 tax checklist(s) and 1 plan record(s) from backup.json.'),
    ...openRecord,
    see('Approved by Bob Hill'),
    ...press('Library'),
    see('Last changed'),
    ...press('Retire early'),
    see('Ending net worth'),
  ]);
}, 120_000);

/**
 * Returns a script for the page. It locks the plan as a baseline, saves a changed version and
 * adopts one tax action from it.
 */
function adoptTaxAction({ id, clientId }: PlanSummary): string {
  const { baselinePlan, proposalPlan, ...request } = proposedActions();
  const named = { id, name: 'Retire early' };
  const before = { ...baselinePlan, ...named };
  const proposal = { ...proposalPlan, ...named };
  const json = JSON.stringify(proposal);
  const adopted = {
    ...documentsOf({ ...request, baselinePlan: before, proposalPlan: proposal }),
    ...{ clientId, planId: id, planDocumentSha256: sha256Prefixed(json), actionIds: ['gift'] },
  };
  return `(async () => {
    const { library } = desktop;
    await library.savePlan({ json: ${JSON.stringify(JSON.stringify(before))} });
    const { value: baseline } = await library.lockBaseline('${id}', 'Before');
    await library.savePlan({ json: ${JSON.stringify(json)} });
    return library.createTaxChecklist({ ...${JSON.stringify(adopted)}, baselineId: baseline.id });
  })()`;
}
