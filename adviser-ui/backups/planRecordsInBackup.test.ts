import { expect, test, vi } from 'vitest';
import type { Answer } from '#archive-parser/records/answers.ts';
import type { AuditLedger } from '#main/auditLedger/auditLedger.ts';
import type { LibraryStore } from '#main/library/libraryStore.ts';
import { fillLibrary } from '#main/library/testing/fullLibrary.ts';
import { papersOfMiller, reusePlanIds } from '#main/library/testing/reusedPlanIds.ts';
import { startedLibrary, userFolder } from '#main/library/testing/startedLibrary.ts';
import { EXAMPLE_PLANS } from '#planner-ui/examples/examplePlans.ts';
import { DESKTOP_CHANNELS, type DesktopApi } from '#window-bridge/desktopApi.ts';
import { clientLibrary } from '../library/clientLibrary.ts';
import { assembleLibraryBackup } from './libraryBackup.ts';
import { restoreLibraryBackup } from './restoreLibraryBackup.ts';
import { libraryRestoredText } from './restoreTexts.ts';

/** Starts the program with an empty library. This test acts as its window. */
function openMachine() {
  const machine = startedLibrary(userFolder());
  const methods = (rows: object) =>
    Object.fromEntries(
      Object.entries(rows).map(([name, row]) => [
        name,
        (...values: unknown[]) => machine.ask(row, ...values),
      ]),
    );
  const desktop = {
    library: methods(DESKTOP_CHANNELS.library),
    adviser: methods(DESKTOP_CHANNELS.adviser),
  } as unknown as DesktopApi;
  vi.stubGlobal('window', { desktop });
  const beAnn = () => desktop.adviser.saveIdentity({ displayName: 'Ann', email: 'ann@firm.test' });
  return { ...machine, beAnn };
}

async function made<Value>(asked: Promise<Answer<Value>>): Promise<Value> {
  const answer = await asked;
  if (!answer.ok) throw new Error(`refused: ${answer.reason}`);
  return answer.value;
}

async function restored(text: string): Promise<string> {
  const answer = await restoreLibraryBackup(text);
  return answer.ok ? libraryRestoredText(answer.value, 'b.json') : answer.reason;
}

test('records come back whole, once somebody answers for them', async () => {
  await openMachine().beAnn();
  const library = clientLibrary();
  const plan = EXAMPLE_PLANS[0]?.build();
  const { id: clientId } = await made(library.createClient({ name: 'Lee' }));
  await made(library.savePlan({ json: JSON.stringify(plan), clientId }));
  const approved = async (predecessorRecordId: string | null) => {
    const source = { kind: 'plan', planId: plan?.id ?? '' } as const;
    const rationale = 'So.';
    const { id } = await made(
      library.createPlanRecordDraft({ source, predecessorRecordId, rationale }),
    );
    await made(library.submitPlanRecord(id, 1));
    const approval = { expectedRevision: 2, attestedSelfApproval: true, approvalNote: '' };
    return made(library.approvePlanRecord(id, approval));
  };
  const first = await approved(null);
  const second = await approved(first.id);
  const { text } = await assembleLibraryBackup();

  const { beAnn, store } = openMachine();
  expect(await restored(text)).toBe(
    'Restored 1 client(s) and 1 plan(s); plan records were not imported after other library data was restored (enter who you are under Settings, then restore this file again) from b.json.',
  );
  await beAnn();
  expect(await restored(text)).toBe(
    'Restored 1 client(s) and 1 plan(s) and 2 plan record(s) from b.json.',
  );
  expect(await made(clientLibrary().loadPlanRecord(second.id))).toMatchObject({
    body: 'body' in second && second.body,
    lifecycle: { status: 'approved', trust: 'imported-unverified' },
  });
  expect(await made(clientLibrary().getRecordGovernanceSettings())).toMatchObject({
    advisorIdentities: [{ displayName: 'Ann', active: true }],
    restoredFromBackup: true,
  });
  expect(await restored(text)).toContain('; 2 plan record(s) already present from');

  store()?.db.exec("UPDATE meta SET value = x'00' WHERE key = 'record_governance_settings'");
  expect(await restored(text)).toBe('records_evidence_omitted');
  await expect(assembleLibraryBackup()).rejects.toThrow('Not every plan record could be read.');
});

test('a client keeps the papers of deleted plans whose ids are those of another client’s plans now', async () => {
  const old = openMachine();
  await old.beAnn();
  await clientLibrary().listClients();
  const library = old.store() as LibraryStore;
  fillLibrary(library, old.library.auditLedger.getOrMakeAuditLedger() as AuditLedger);
  reusePlanIds(library);
  const papers = papersOfMiller(library);
  expect(papers.every(({ length }) => length > 0)).toBe(true);
  const { text } = await assembleLibraryBackup();

  const { beAnn, store } = openMachine();
  await beAnn();
  expect(await restored(text)).not.toMatch(/invalid|conflict|refused/);
  expect(papersOfMiller(store() as LibraryStore)).toEqual(papers);
  expect(store()?.listPlans('miller')).toEqual([]);
  expect(await restored(text)).not.toMatch(/invalid|conflict|refused/);

  // Checklists that name the wrong client are refused, because their baseline belongs to another
  // client.
  const strayed = text.replaceAll('"clientId": "miller"', '"clientId": "smith"');
  expect(strayed).not.toBe(text);
  await restored(strayed);
  expect(await made(clientLibrary().listTaxChecklists({ clientId: 'smith' }))).toEqual([]);
});
