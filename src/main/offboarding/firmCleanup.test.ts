import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { listConnectorConfigBackups } from '../aiConnections/configBackups.ts';
import { mintCredential } from '../aiConnections/connectionCredential.ts';
import { newConnection, persistConnection } from '../aiConnections/connections.ts';
import { loadConnectorState } from '../aiConnections/connectorState.ts';
import { openedLibrary } from '../library/testing/startedLibrary.ts';
import { sharedPaths } from '../processes/sharedPaths.ts';
import type { DeletionIntentJournal } from './deletionJournal.ts';
import { wholeFirmCleanup } from './firmCleanup.ts';
import { offboardingServices } from './offboardingServices.ts';

test('with a firm go its AI connections, and the copies of AI applications’ settings', async () => {
  const { library, folder } = await openedLibrary();
  const { verifier: credentialVerifier } = mintCredential('cursor');
  const cursor = { id: 'cursor', label: 'Cursor', credentialVerifier, configWrittenTo: null };
  persistConnection(folder, newConnection({ ...cursor, now: new Date() }));
  const { clientBackups } = sharedPaths(folder);
  mkdirSync(join(clientBackups, 'cursor'), { recursive: true });
  writeFileSync(join(clientBackups, 'cursor/cursor-2026-01-01.bak.json'), '{}');

  const cleaned = wholeFirmCleanup(offboardingServices(library), {} as DeletionIntentJournal);
  expect(cleaned[0]).toEqual({
    kind: 'mcp-client-backups',
    ok: true,
    detail: '1 removed, 0 failed',
  });
  expect(cleaned.filter(({ ok }) => !ok)).toEqual([]);
  expect(listConnectorConfigBackups(clientBackups)).toEqual([]);
  expect(loadConnectorState(folder)).toMatchObject({ doc: { enabled: false, connections: [] } });
});
