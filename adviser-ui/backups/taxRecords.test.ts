import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { Answer } from '#archive-parser/records/answers.ts';
import type { TaxChecklistCreateInput } from '#archive-parser/records/taxRecords/taxChecklistInputs.ts';
import {
  part,
  sampleConversion,
  traditionalIraFacts,
} from '#engine/actions/testing/sampleRequests.ts';
import { computeTaxCockpit } from '#engine/compare/taxStrategy/cockpit.ts';
import { migratePlanToCurrent } from '#engine/migration/migratePlan.ts';
import type { Plan } from '#engine/model/plan.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { createOsKeyProtection } from '#main/keys/osKeyProtection.ts';
import { FakeKeyStore } from '#main/keys/testing/fakeKeyStore.ts';
import type { LibraryStore } from '#main/library/libraryStore.ts';
import { createLibraryService } from '#main/libraryService/libraryBridge.ts';
import { FakeDesktop } from '#main/testing/fakeDesktop.ts';
import { FakeWindow } from '#main/testing/fakeWindow.ts';
import { EXAMPLE_PLANS } from '#planner-ui/examples/examplePlans.ts';
import { inItsYear } from '#planner-ui/examples/testing/inItsYear.ts';
import { DESKTOP_CHANNELS } from '#window-bridge/desktopApi.ts';
import { clientLibrary } from '../library/clientLibrary.ts';
import { assembleLibraryBackup } from './libraryBackup.ts';
import { restoreLibraryBackup } from './restoreLibraryBackup.ts';
import { libraryRestoredText } from './restoreTexts.ts';

/** Starts the program with an empty library. This test acts as its window. */
async function openMachine(): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), 'tax-records-'));
  const desktop = new FakeDesktop(folder);
  const keyStore = new FakeKeyStore();
  const service = createLibraryService(
    { ...desktop.platform, keyStore },
    {
      keyProtection: createOsKeyProtection(keyStore, 'linux'),
      startBackups: () => null,
      aiConnections: null,
      integrations: null,
    },
  );
  await service.registerLibraryBridge({ file: '', log: () => {} });
  onTestFinished(() => {
    (service.liveLibraryExportSourceHandle() as LibraryStore).close();
    rmSync(folder, { recursive: true });
  });
  const window = new FakeWindow({ bounds: {} } as never);
  const methods = Object.entries(DESKTOP_CHANNELS.library).map(([name, row]) => [
    name,
    async (...values: unknown[]) => structuredClone(await desktop.ask(window, row, ...values)),
  ]);
  vi.stubGlobal('window', { desktop: { library: Object.fromEntries(methods) } });
}

async function made<Value>(asked: Promise<Answer<Value>>): Promise<Value> {
  const answer = await asked;
  if (!answer.ok) throw new Error(`refused: ${answer.reason}`);
  return answer.value;
}

async function storedPlan(id: string): Promise<Plan> {
  const migration = migratePlanToCurrent(JSON.parse(await made(clientLibrary().loadPlan(id))));
  if (!migration.ok) throw new Error(`no plan: ${id}`);
  return migration.plan;
}

/**
 * Compares a plan of the library with its baseline. Returns the input for a tax record, as a screen
 * would send it.
 */
async function weigh(
  baselinePlan: Plan,
  clientId: string,
  baselineId: string,
  objectivePolicyId: TaxChecklistCreateInput['objectivePolicyId'],
) {
  const proposalPlan = await storedPlan(baselinePlan.id);
  const {
    comparison: _c,
    evaluation: _e,
    view: _v,
    tradeoffs: _t,
    ...documents
  } = computeTaxCockpit({
    baselinePlan,
    proposalPlan,
    startYear: EXAMPLE_FIXED_YEAR,
    objectivePolicyId,
  });
  const locked = await made(clientLibrary().lockBaseline(proposalPlan.id, 'As weighed'));
  const { documentSha256: planDocumentSha256 } = locked;
  const planId = proposalPlan.id;
  return { clientId, planId, baselineId, planDocumentSha256, objectivePolicyId, ...documents };
}

/**
 * Adds a Roth conversion to an example plan, and creates its tax records: a checklist, a final
 * memo, a draft memo and a rollover review.
 */
async function advise(exampleId: string, ira: string, roth: string): Promise<void> {
  const library = clientLibrary();
  const example = inItsYear(EXAMPLE_PLANS.find(({ id }) => id === exampleId)?.build() as Plan);
  const { id: clientId } = await made(library.createClient({ name: exampleId }));
  await made(library.savePlan({ json: JSON.stringify(example), clientId }));
  const baselinePlan = await storedPlan(example.id);
  const { id: baselineId } = await made(library.lockBaseline(example.id, 'Today'));

  const conversion = sampleConversion({
    personId: example.household.people[0]?.id,
    executionDate: '2026-12-30',
    requestedAmount: 1_000_000,
    allocations: [part('a', `${exampleId}--${ira}`, 1_000_000)],
    destinationRothAccountId: `${exampleId}--${roth}`,
  });
  const proposal = {
    ...example,
    strategies: { ...example.strategies, retirementActions: [conversion] },
    retirementActionEligibilityFacts: traditionalIraFacts(
      example.accounts.filter(({ type }) => type === 'traditional').map(({ id }) => id),
    ),
  };
  await made(library.savePlan({ json: JSON.stringify(proposal) }));

  const run = await weigh(baselinePlan, clientId, baselineId, 'max-after-tax-estate');
  const actionIds = ['conversion'];
  const checklist = await made(library.createTaxChecklist({ ...run, actionIds }));
  const memo = {
    clientId,
    planId: example.id,
    checklistId: checklist.id,
    title: 'For 2026',
    questionsForCpa: ['Does the state tax it?'],
    annotation: '',
    advisorContact: { name: 'Ann', firmName: '', email: '', phone: '' },
  };
  const { id: memoId } = await made(library.createCpaMemo(memo));
  await made(library.finalizeCpaMemo(memoId, { expectedRevision: 1 }));
  await made(library.createCpaMemo({ ...memo, title: 'A draft' }));

  const later = await weigh(baselinePlan, clientId, baselineId, 'max-spending-durability');
  await made(
    library.createRolloverReview({
      ...later,
      priorChecklistId: checklist.id,
      coveredMemoIds: [memoId],
    }),
  );
}

/**
 * The tax records without the fields that a restore changes: their provenance, and the checksums of
 * draft memos.
 */
async function taxRecords() {
  const library = clientLibrary();
  const memos = await made(library.exportCpaMemos());
  const lists: readonly (readonly object[])[] = [
    await made(library.exportTaxChecklists()),
    memos.map((memo) =>
      memo.status === 'draft' ? { ...memo, planDocumentSha256: '', sealedSha256: '' } : memo,
    ),
    await made(library.exportRolloverReviews()),
  ];
  return lists.map((list) => list.map((record) => ({ ...record, provenance: '' })));
}

test('what an adviser proves about examples comes back on an empty machine', async () => {
  await openMachine();
  await advise('early-retiree-aca', 'ira', 'roth');
  await advise('bracket-fill-roth', 'ira-m', 'roth');
  const records = await taxRecords();
  expect(records.map(({ length }) => length)).toEqual([2, 4, 2]);
  const { text } = await assembleLibraryBackup();

  await openMachine();
  const first = await restoreLibraryBackup(text);
  if (!first.ok) throw new Error(first.reason);
  expect(libraryRestoredText(first.value, 'b.json')).toContain(
    ' and 2 tax checklist(s) and 4 CPA discussion memo(s) and 2 annual rollover review(s) from b.json.',
  );
  expect(await taxRecords()).toEqual(records);
  const again = await restoreLibraryBackup(text);
  const known = (duplicates: number) => ({ inserted: 0, duplicates, conflicts: 0, invalid: 0 });
  expect(again).toMatchObject({
    value: {
      records: { taxChecklists: known(2), cpaMemos: known(4), rolloverReviews: known(2) },
    },
  });
});
