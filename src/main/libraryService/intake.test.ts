/*
 * Takes a broker's file through the whole intake: mapping, session, decisions, approved plan,
 * completed batch and both saved reports. The requests run over the real channels against an
 * opened library, with file dialogs answered from `desktop.chosenPaths`. A second test sends ids
 * that match nothing and a batch whose stored body is damaged.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { runFileMapper } from '#adviser-ui/intake/fileMapper.ts';
import { buildCandidates } from '#adviser-ui/intake/intakeCandidates.ts';
import { finalPlanOf } from '#archive-parser/records/intake/finalPlan.ts';
import type { IntakeSession } from '#archive-parser/records/intake/intakeSessionBody.ts';
import type { MigrationBatch } from '#archive-parser/records/intake/migrationBatchBody.ts';
import { FIDELITY_FILE } from '#engine/imports/testing/brokerFiles.ts';
import { openedPlan } from '#engine/migration/testing/storedPlan.ts';
import { readCsv } from '#planner-ui/analysis/results/testing/readCsv.ts';
import { DESKTOP_CHANNELS } from '#window-bridge/desktopApi.ts';
import type { IntakeApproval } from '#window-bridge/library/intakeApi.ts';
import { openedLibrary } from '../library/testing/startedLibrary.ts';

const { library: methods, adviser, intake, migrations } = DESKTOP_CHANNELS;

/** What the window sends for a broker's file. */
function requestFor(clientId: string) {
  // Uses the mapper and candidate builder of the window's own code, so the request has the shape
  // that the handlers receive in use.
  const mapped = runFileMapper('broker-csv', FIDELITY_FILE, 'positions.csv');
  if (!mapped.ok) throw new Error(mapped.message);
  const { plan, review } = mapped.draft;
  return {
    clientId,
    sourceType: 'broker-csv',
    sourceName: 'positions.csv',
    sourceSha256: 'f'.repeat(64),
    sourceBytes: FIDELITY_FILE.length,
    parserVersion: '0.13.0',
    asOfIso: new Date().toISOString(),
    draftPlanJson: JSON.stringify(plan),
    ...buildCandidates(review, plan),
  };
}

test('a household comes over from a broker’s file to a plan, and both reports tell of it', async () => {
  const { ask, made, desktop, folder } = await openedLibrary();
  const { id: clientId } = await made<{ id: string }>(methods.createClient, {
    name: '=1+1;@A, Müller',
  });
  const request = requestFor(clientId);
  // Nobody has saved an identity yet, so there is no account to name as reviewer. The same request
  // succeeds below once Ann is known.
  expect(await ask(intake.createSession, request)).toEqual({ ok: false, reason: 'invalid_input' });
  await made(adviser.saveIdentity, { displayName: 'Ann', email: 'ann@firm.test' });
  const session = await made<IntakeSession>(intake.createSession, request);
  expect(session.reviewer).toBe('ann@firm.test');

  const batch = await made<MigrationBatch>(migrations.createBatch, [session.id]);
  await made(migrations.recordApproval, batch.id, batch.entries[0]?.id);
  for (const { id } of session.candidates) {
    await made(intake.setDecision, session.id, id, { state: 'accepted' });
  }
  const decided = await made<IntakeSession>(intake.loadSession, session.id);
  const final = finalPlanOf(decided.draftPlanJson, decided.candidates);
  // Sends the plan computed from the decided session, as the window would. If `final` were not ok,
  // the value sent would be `false` and not a plan.
  const plan = await made<IntakeApproval>(intake.approve, session.id, final.ok && final.json);
  const opened = openedPlan(JSON.parse(await made<string>(methods.loadPlan, plan.id)));
  expect(opened.plan.accounts).toHaveLength(3);

  const save = async (kind: string) => {
    const path = join(folder, kind);
    desktop.chosenPaths.push(path);
    const saved = await ask(migrations.saveReport, batch.id, kind);
    // A refused save may never open the dialog and so leave its path in the list. Emptying it
    // keeps the next save from writing to a stale path.
    desktop.chosenPaths.length = 0;
    return (saved as { ok: boolean }).ok ? readFileSync(path, 'utf8') : saved;
  };
  // The complete record is refused while the batch is open, and is saved after `completeBatch`.
  expect(await save('complete')).toEqual({ ok: false, reason: 'not_allowed' });
  await made(migrations.completeBatch, batch.id);
  const record = (await save('complete')) as string;
  const content: unknown = JSON.parse(record);
  // Pins the exact layout: two-space indentation and one line break at the end.
  expect(record).toBe(`${JSON.stringify(content, null, 2)}\n`);
  expect(content).toMatchObject({
    format: 'corvanta-migration-complete-record',
    summary: { included: 1, excluded: 0, approvedPlans: 1 },
    entries: [{ sessionId: session.id, approvedPlanId: plan.id, outcome: 'completed' }],
  });
  const errors = (await save('errors')) as string;
  const [heads = [], row = [], ...rest] = readCsv(errors.replaceAll('\r\n', '\n'));
  // There are 14 columns and one row for the single entry. The line break at the end of the file
  // reads as one more row with an empty cell, which is what `rest` holds.
  expect([heads.length, rest]).toEqual([14, [['']]]);
  // In the client's name an apostrophe goes before `=` at the start and before `@` after the
  // semicolon, so a spreadsheet that splits at either place does not run a formula. The comma
  // stays inside the one cell.
  expect(Object.fromEntries(heads.map((head, place) => [head, row[place]]))).toMatchObject({
    batch_id: batch.id,
    client_name: "'=1+1;'@A, Müller",
    approved_plan_id: plan.id,
    source_bytes: String(FIDELITY_FILE.length),
    state: 'completed',
    attention: '',
    excluded_reason: '',
  });
});

test('what names nothing is refused, and a damaged batch has no report', async () => {
  const { ask, made, store } = await openedLibrary();
  const refused = (reason: string) => ({ ok: false, reason });
  expect(await ask(intake.loadSession, '')).toEqual(refused('invalid_input'));
  expect(await ask(migrations.loadBatch, '')).toEqual(refused('invalid_input'));
  // The list method answers an argument it cannot use with an empty list, where the load methods
  // refuse.
  expect(await ask(intake.listSessions, 5)).toEqual([]);
  expect(await ask(migrations.saveReport, 'gone', 'errors')).toEqual(refused('not_allowed'));
  expect(await ask(migrations.saveReport, 'gone', 'other')).toEqual(refused('not_allowed'));
  // Written past the store's functions, because the body is a single zero byte that cannot be read
  // as a batch.
  store().db.exec(`INSERT INTO migration_batches VALUES ('damaged', '', '', x'00')`);
  expect(await ask(migrations.saveReport, 'damaged', 'errors')).toEqual(refused('not_allowed'));
  // Deleting must work without reading the body, or a damaged batch could never be removed.
  await made(migrations.deleteBatch, 'damaged');
});
