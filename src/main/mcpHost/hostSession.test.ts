import { existsSync, mkdtempSync, readdirSync, rmSync, statSync, utimesSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { writeConnectorState } from '../aiConnections/connectorState.ts';
import { listSessions } from '../aiConnections/toolHostSessions.ts';
import { sharedPaths } from '../processes/sharedPaths.ts';
import { SESSION_CONNECTED_MS } from '../processes/toolHostSession.ts';
import { startHostSession } from './hostSession.ts';
import { connectionState } from './testing/connectionState.ts';

const CLIENT = { clientName: 'Cursor', clientVersion: '3', protocolEra: 'modern' } as const;

test('a session counts as connected until its file is removed, which ends it', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const userDataFolder = mkdtempSync(join(tmpdir(), 'session-'));
  onTestFinished(() => rmSync(userDataFolder, { recursive: true }));
  const end = vi.fn();
  startHostSession({ userDataFolder, credential: 'c.refused' }, CLIENT, end);

  const { sessions } = sharedPaths(userDataFolder);
  const file = join(sessions, readdirSync(sessions)[0] ?? '');
  expect(statSync(file).mode & 0o077).toBe(0);
  utimesSync(file, 0, 0);
  vi.advanceTimersByTime(SESSION_CONNECTED_MS);
  const record = { ...CLIENT, connectionId: null, credentialPresented: true };
  expect(listSessions(userDataFolder, Date.now())).toMatchObject([{ connected: true, record }]);
  expect(end).not.toHaveBeenCalled();
  rmSync(file);
  vi.advanceTimersByTime(SESSION_CONNECTED_MS);
  expect(end).toHaveBeenCalled();
});

test('where the planner has never been, nothing is made', () => {
  const userDataFolder = join(tmpdir(), 'no-planner');
  startHostSession({ userDataFolder, credential: undefined }, CLIENT, () => {});
  expect(existsSync(userDataFolder)).toBe(false);
});

test('a session that begins while AI access is off is still its connection’s', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const userDataFolder = mkdtempSync(join(tmpdir(), 'session-'));
  onTestFinished(() => rmSync(userDataFolder, { recursive: true }));
  const { credential, state } = connectionState({});
  writeConnectorState(userDataFolder, { ...state, enabled: false });
  startHostSession({ userDataFolder, credential }, CLIENT, () => {});
  expect(listSessions(userDataFolder, Date.now())).toMatchObject([
    { record: { connectionId: 'c' } },
  ]);
});
