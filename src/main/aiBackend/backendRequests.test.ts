import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { createEmptyPlan } from '#engine/model/plan.ts';
import {
  defaultConnectorState,
  type McpConnection,
  PERMISSION_KEYS,
  writeConnectorState,
} from '../aiConnections/connectorState.ts';
import { ADVISERS_FILENAME } from '../auditLedger/libraryKind.ts';
import type { RecordCodec } from '../keys/sealedDocument.ts';
import { LIBRARY_DB_FILENAME } from '../library/database/libraryCore.ts';
import { made } from '../library/testing/adoptedRun.ts';
import { openedLibrary } from '../library/testing/startedLibrary.ts';
import { createNodeRestoreFileAccess } from '../restore/restoreFiles.ts';
import { readingBackend, TOKEN } from './testing/readingBackend.ts';

/** A backend beside a planner that has its library open. */
async function backend(changeCodec: (codec: RecordCodec) => RecordCodec = (codec) => codec) {
  const planner = await openedLibrary();
  const { library, store } = planner;
  const reading = await readingBackend({ ...library, codec: changeCodec(library.codec) });

  function addHousehold(name: string): { readonly clientId: string; readonly planId: string } {
    const { id: clientId } = made(store().createClient({ name }));
    const json = JSON.stringify({ ...createEmptyPlan(), name: `Plan of ${name}` });
    const { id: planId } = made(store().savePlan({ json, clientId }));
    return { clientId, planId };
  }
  return { ...planner, ...reading, addHousehold };
}

test('lists households and their plans, and hands out each plan as it is stored', async () => {
  const { ask, addHousehold, store } = await backend();
  const lee = addHousehold('Lee');
  const hale = addHousehold('Hale');
  const [first] = store().listClients();
  expect(await ask('/library/clients')).toEqual({
    status: 200,
    body: {
      ok: true,
      clients: [
        {
          id: lee.clientId,
          name: 'Lee',
          archived: false,
          tags: [],
          updatedAtIso: first?.updatedAtIso,
        },
        expect.objectContaining({ name: 'Hale' }),
      ],
    },
  });
  const idsOf = async (path: string) => (await ask(path)).body.plans?.map(({ id }) => id);
  expect(await idsOf('/library/plans?clientId=')).toHaveLength(2);
  expect(await idsOf(`/library/plans?clientId=${hale.clientId}`)).toEqual([hale.planId]);
  const text = store().loadPlan(lee.planId);
  expect((await ask(`/library/plans/${lee.planId}`)).body).toEqual({
    ok: true,
    planId: lee.planId,
    name: 'Plan of Lee',
    json: text.ok && text.value,
    projectionStartYear: new Date().getFullYear(),
  });
  expect(await ask('/library/plans/a%2Fb')).toEqual({
    status: 200,
    body: { ok: false, error: 'NOT_FOUND', message: 'No library plan with id a/b.' },
  });
});

test('answers nobody without the token, and nothing that it does not know', async () => {
  const { ask, post, errorOf, requests } = await backend();
  for (const authorization of ['', TOKEN, `bearer ${TOKEN}`, `Bearer ${TOKEN}x`]) {
    const { status, body } = await ask('/health', { headers: { authorization } });
    expect([status, body]).toEqual([401, { ok: false, error: 'UNAUTHORIZED' }]);
  }
  expect(requests()).toBe(0);
  expect((await ask('/health?now')).body).toEqual({ ok: true, instanceId: 'a', pid: process.pid });
  const unknown = [
    ask('/control/quiesce'),
    ask('/library'),
    ask('/library/plans/'),
    ask('/library/plans/a/b'),
    post('/health'),
    post('/library/clients'),
  ];
  for (const { status } of await Promise.all(unknown)) expect(status).toBe(404);
  expect(await errorOf('/library/plans/%E0%A4')).toBe('LIBRARY_UNAVAILABLE');
});

test('a pause closes the library, also where its key is only being read', async () => {
  const reading = Promise.withResolvers<void>();
  const { ask, post, errorOf, folder, end } = await backend((codec) => ({
    ...codec,
    async ensureOsKeyProtection() {
      await reading.promise;
      return codec.ensureOsKeyProtection();
    },
  }));
  const early = errorOf('/library/clients');
  await ask('/health');
  expect((await post('/control/quiesce')).body).toEqual({ ok: true, quiesced: true });
  reading.resolve();
  expect(await early).toBe('BACKEND_QUIESCED');
  expect(await errorOf('/library/unknown')).toBe('BACKEND_QUIESCED');

  await post('/control/resume');
  expect((await ask('/library/clients')).body.clients).toEqual([]);
  await post('/control/quiesce');
  end();
  // Throws if the database is still open somewhere.
  createNodeRestoreFileAccess().settleDatabase(join(folder, LIBRARY_DB_FILENAME));
});

test.each([
  ['restore-activation.json', 'ACTIVATION_RECOVERY_BLOCKED'],
  ['offboarding-deletion.json', 'OFFBOARDING_RECOVERY_BLOCKED'],
])('while %s lies there, nobody reads', async (journal, error) => {
  const { errorOf, folder } = await backend();
  writeFileSync(join(folder, journal), '');
  expect(await errorOf('/library/clients')).toBe(error);
});

test('a firm agrees first, and then can tell who has seen whom', async () => {
  const { ask, errorOf, addHousehold, folder, library } = await backend();
  const lee = addHousehold('Lee');
  addHousehold('Hale');
  writeFileSync(join(folder, ADVISERS_FILENAME), '');
  expect(await errorOf('/library/unknown')).toBe('ADVISOR_LIBRARY_LOCKED');

  const ledger = library.auditLedger.getOrMakeAuditLedger();
  const consent = { unlockedAtIso: '2026-01-01T00:00:00.000Z', account: 'Ann', revoked: false };
  expect((await ask('/library/unknown')).status).toBe(404);
  expect(await errorOf('/library/clients')).toBe('ADVISOR_LIBRARY_LOCKED');
  ledger?.setUnlockRecord(consent);

  const permissions = Object.fromEntries(PERMISSION_KEYS.map((key) => [key, true]));
  writeConnectorState(folder, {
    ...defaultConnectorState(),
    connections: [{ id: 'c', label: 'Cursor', kind: 'issued', permissions } as McpConnection],
  });
  await ask('/library/clients');
  await ask('/library/plans', { headers: { 'x-zq-connection': 'gone' } });
  await ask(`/library/plans/${lee.planId}`, { headers: { 'x-zq-connection': 'c' } });
  await ask('/library/plans/none');
  ledger?.setUnlockRecord({ ...consent, revoked: true });
  expect(await errorOf('/library/clients')).toBe('ADVISOR_LIBRARY_LOCKED');
  expect(
    ledger
      ?.list()
      .map(({ toolName, connectionLabel, householdNames }) => [
        toolName,
        connectionLabel,
        ...householdNames,
      ]),
  ).toEqual([
    ['list_library_clients', null, 'Lee', 'Hale'],
    ['list_library_plans', null, 'Hale', 'Lee'],
    ['load_library_plan', 'Cursor', 'Lee'],
  ]);
});
