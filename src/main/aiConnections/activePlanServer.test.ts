import { existsSync, mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { readEndpointFile } from '../processes/endpointFile.ts';
import { sharedPaths } from '../processes/sharedPaths.ts';
import type { ServedPlanner } from './activePlanRoutes.ts';
import { startActivePlanIpcHost } from './activePlanServer.ts';

const report = { onRuntimeError: () => {}, onEndpointWriteFallback: () => {} };
const PLAN = { json: '{"name":"Retire at 65"}', name: 'Retire at 65' };

/** A planner with a plan open, and a tool host that has found it. */
async function servedPlanner(change: Partial<ServedPlanner> = {}) {
  const saveLibraryPlan = vi.fn<ServedPlanner['saveLibraryPlan']>(({ name }) => ({
    ok: true,
    planId: 'plan-2',
    name,
    clientId: 'lee',
    created: true,
  }));
  const requestConsent = vi.fn(async () => ({ allow: true, remembered: false }));
  const planner: ServedPlanner = {
    activePlan: () => ({ planId: 'plan-1', name: 'As the window calls it' }),
    hasLibraryStarted: async () => true,
    loadLibraryPlan: () => PLAN,
    saveLibraryPlan,
    isFirmLocked: () => false,
    requestConsent,
    ...change,
  };
  const folder = mkdtempSync(join(tmpdir(), 'active-plan-'));
  const host = await startActivePlanIpcHost(folder, planner, report);
  onTestFinished(host.close);
  const read = readEndpointFile(sharedPaths(folder).activePlanEndpoint);
  if (read.kind !== 'ok') throw new Error(`The endpoint is ${read.kind}`);
  const { port, token, instanceId } = read.endpoint;
  const ask = async (path: string, { body, ...init }: RequestInit = {}) => {
    const response = await fetch(`http://127.0.0.1:${port}${path}`, {
      headers: { authorization: `Bearer ${token}` },
      ...(body !== undefined && { method: 'POST', body }),
      ...init,
    });
    return [response.status, await response.json()];
  };
  return { folder, host, saveLibraryPlan, requestConsent, token, instanceId, ask };
}

const unanswered = new Promise<never>(() => {});
const YEAR = new Date().getFullYear();
const UNAUTHORIZED = [401, { ok: false, reason: 'unauthorized' }];
const NOT_FOUND = [404, { ok: false, reason: 'not_found' }];

test('answers nobody without its token, and only what it knows', async () => {
  const { ask, token, instanceId } = await servedPlanner();
  expect(await ask('/health')).toEqual([200, { ok: true, instanceId, pid: process.pid }]);
  for (const authorization of ['', `bearer ${token}`, `Bearer ${token}x`]) {
    expect(await ask('/health', { headers: { authorization } })).toEqual(UNAUTHORIZED);
  }
  const headers = { origin: 'https://elsewhere.example' };
  expect(await ask('/save-plan', { method: 'OPTIONS', headers })).toEqual(UNAUTHORIZED);
  expect(await ask('/active-plan/')).toEqual(NOT_FOUND);
  expect(await ask('/active-plan', { body: '' })).toEqual(NOT_FOUND);
});

test('hands out the plan that is open, or only which one it is', async () => {
  const { ask } = await servedPlanner();
  const meta = { ok: true, planId: 'plan-1', name: PLAN.name, updatedAtIso: expect.any(String) };
  const whole = { ...meta, json: PLAN.json, projectionStartYear: YEAR };
  expect(await ask('/active-plan')).toEqual([200, whole]);
  expect(await ask('/active-plan?meta=10&xmeta=1')).toEqual([200, whole]);
  expect(await ask('/active-plan?x=2&meta=1')).toEqual([200, meta]);

  const unnamed = await servedPlanner({ loadLibraryPlan: () => ({ ...PLAN, name: '' }) });
  expect(await unnamed.ask('/active-plan')).toMatchObject([
    200,
    { name: 'As the window calls it' },
  ]);
});

test.each<[string, Partial<ServedPlanner>, string]>([
  [
    'no plan is open',
    { activePlan: () => null, hasLibraryStarted: () => unanswered },
    'No plan is open',
  ],
  ['the plan is gone', { loadLibraryPlan: () => null }, 'The open plan could not be read'],
  [
    'the library is not open yet',
    { loadLibraryPlan: () => null, hasLibraryStarted: async () => false },
    'Corvanta Kestrix is still opening its library.',
  ],
])('says so when %s', async (_case, change, message) => {
  const { ask } = await servedPlanner(change);
  expect(await ask('/active-plan')).toEqual([
    200,
    { ok: false, reason: expect.any(String), message: expect.stringContaining(message) },
  ]);
});

const INVALID = { ok: false, reason: 'invalid_input' };

test('saves what an AI application sends, and takes nothing for what it is not', async () => {
  const { ask, saveLibraryPlan } = await servedPlanner();
  const sent = { json: PLAN.json, name: 'Retire at 62', clientId: 7, overwrite: 'true' };
  const saved = { planId: 'plan-2', name: 'Retire at 62', clientId: 'lee', created: true };
  expect(await ask('/save-plan', { body: JSON.stringify(sent) })).toEqual([
    200,
    { ok: true, ...saved, projectionStartYear: YEAR },
  ]);
  const { json, name } = sent;
  expect(saveLibraryPlan.mock.lastCall).toEqual([{ json, name, overwrite: false }]);

  const unreadable = { ...INVALID, message: 'Could not read the save-plan request body.' };
  const incomplete = { ...INVALID, message: 'save-plan requires string `json` and `name`.' };
  expect(await ask('/save-plan', { body: '' })).toEqual([400, unreadable]);
  expect(await ask('/save-plan', { body: '{' })).toEqual([400, unreadable]);
  expect(await ask('/save-plan', { body: 'null' })).toEqual([400, incomplete]);

  const limit = 16 * 1024 * 1024;
  const frame = JSON.stringify({ json: '', name: 'Long' });
  const long = frame.replace('""', `"${'x'.repeat(limit - frame.length)}"`);
  expect(await ask('/save-plan', { body: long })).toMatchObject([200, { ok: true }]);
  expect(await ask('/save-plan', { body: `${long} ` })).toEqual([
    413,
    { ...INVALID, message: 'The plan is too large to save.' },
  ]);
});

test('a firm that has not agreed, or no longer does, keeps its library as it is', async () => {
  const locked = { ok: false, reason: 'firm_locked', message: expect.stringContaining('unlock') };
  const { ask } = await servedPlanner({ isFirmLocked: () => true });
  expect(await ask('/save-plan', { body: '{' })).toEqual([200, locked]);

  const isFirmLocked = vi.fn().mockReturnValueOnce(false).mockReturnValue(true);
  const withdrawn = await servedPlanner({ isFirmLocked });
  const body = JSON.stringify(PLAN);
  expect(await withdrawn.ask('/save-plan', { body })).toEqual([200, locked]);
  expect(withdrawn.saveLibraryPlan).not.toHaveBeenCalled();

  // While the library opens, the firm's consent is unknown.
  const starting = await servedPlanner({
    isFirmLocked: () => true,
    hasLibraryStarted: async () => false,
  });
  expect(await starting.ask('/save-plan', { body })).toMatchObject([
    200,
    { reason: 'library_starting' },
  ]);
});

const QUESTION = {
  connectionId: 'cursor',
  label: 'Cursor',
  permissionKey: 'allowLibraryRead',
  toolName: 'list_library_clients',
};

test('only an answer of the person allows anything', async () => {
  const { ask, requestConsent } = await servedPlanner();
  const consent = (change: object = {}) =>
    ask('/consent', { body: JSON.stringify({ ...QUESTION, ...change }) });
  expect(await consent()).toEqual([200, { ok: true, allow: true, remembered: false }]);
  expect(requestConsent).toHaveBeenCalledWith(QUESTION, expect.any(AbortSignal));
  expect(await consent({ permissionKey: 'allowCalculations' })).toEqual([400, INVALID]);
  expect(await consent({ label: 7 })).toEqual([400, INVALID]);
  expect(await consent({ toolName: 'x'.repeat(20_000) })).toEqual([413, INVALID]);

  requestConsent.mockRejectedValueOnce(new Error('No display'));
  expect(await consent()).toEqual([200, { ok: false, reason: 'prompt_failed', allow: false }]);
});

test('a question goes with the application that asked it', async () => {
  const asked = Promise.withResolvers<AbortSignal>();
  const requestConsent: ServedPlanner['requestConsent'] = (_request, signal) => {
    asked.resolve(signal);
    return unanswered;
  };
  const { ask } = await servedPlanner({ requestConsent });
  const application = new AbortController();
  const answer = ask('/consent', { body: JSON.stringify(QUESTION), signal: application.signal });
  const signal = await asked.promise;
  expect(signal.aborted).toBe(false);
  application.abort();
  await expect(answer).rejects.toThrow();
  await expect.poll(() => signal.aborted).toBe(true);
});

test('takes its record along when it closes, and no other one', async () => {
  const { folder, host } = await servedPlanner();
  const file = sharedPaths(folder).activePlanEndpoint;
  const later = await startActivePlanIpcHost(folder, {} as ServedPlanner, report);
  host.close();
  expect(existsSync(file)).toBe(true);
  later.close();
  later.close();
  expect(existsSync(file)).toBe(false);

  // The host does not start if it cannot publish its port.
  writeFileSync(join(folder, 'no-folder'), '');
  const start = startActivePlanIpcHost(join(folder, 'no-folder'), {} as ServedPlanner, report);
  await expect(start).rejects.toThrow('ENOTDIR');
});
