import { expect, onTestFinished, test } from 'vitest';
import { createEmptyPlan } from '#engine/model/plan.ts';
import { DESKTOP_CHANNELS } from '#window-bridge/desktopApi.ts';
import { openedLibrary, userFolder } from '../library/testing/startedLibrary.ts';
import { readEndpointFile } from '../processes/endpointFile.ts';
import { bearer, loopbackUrl } from '../processes/loopbackRequest.ts';
import { sharedPaths } from '../processes/sharedPaths.ts';
import { runTeardown } from '../teardown.ts';
import { FakeDesktop } from '../testing/fakeDesktop.ts';
import { createAiConnectionsService } from './aiConnectionsService.ts';
import { loadConnectorState } from './connectorState.ts';

async function planner() {
  const folder = userFolder();
  const aiConnections = createAiConnectionsService(new FakeDesktop(folder).platform);
  const program = await openedLibrary(folder, undefined, { aiConnections });
  const isLocked = () => {
    const state = loadConnectorState(folder);
    return state.kind === 'valid' && state.doc.libraryLockActive;
  };
  return { ...program, aiConnections, isLocked };
}

test('what makes a library a firm’s keeps AI applications out until the firm agrees', async () => {
  const { aiConnections, made, isLocked } = await planner();
  expect(isLocked()).toBe(false);
  expect(await aiConnections.performMcpFirmUnlock({ attested: true })).toMatchObject({ ok: false });
  const ann = { displayName: 'Ann', email: 'ann@firm.example' };
  await made(DESKTOP_CHANNELS.adviser.saveIdentity, ann);
  expect(isLocked()).toBe(true);

  expect(await aiConnections.performMcpFirmUnlock({ attested: true })).toMatchObject({
    state: { unlocked: true, unlockedByAccount: 'Ann' },
  });
  expect(isLocked()).toBe(false);
  await aiConnections.resetMcpConnectorState();
  expect(isLocked()).toBe(false);
  await aiConnections.revokeMcpFirmUnlock();
  await aiConnections.resetMcpConnectorState();
  expect(isLocked()).toBe(true);

  const firm = await planner();
  await firm.made(DESKTOP_CHANNELS.library.setFirmProfile, { name: 'Hale & Partners' });
  expect(firm.isLocked()).toBe(true);
});

test('an AI application finds the plan that the window shows, and no planner that has ended', async () => {
  const { aiConnections, folder, store } = await planner();
  const client = store().createClient({ name: 'Lee' });
  if (!client.ok) throw new Error(client.reason);
  const plan = createEmptyPlan({ name: 'Early' });
  store().savePlan({ json: JSON.stringify(plan), clientId: client.value.id });
  aiConnections.setActivePlanRef({ planId: plan.id });

  aiConnections.startActivePlanBridge(() => {}, Promise.resolve());
  onTestFinished(() => runTeardown());
  const endpoint = () => readEndpointFile(sharedPaths(folder).activePlanEndpoint);
  await expect.poll(endpoint).toMatchObject({ kind: 'ok' });
  const read = endpoint();
  if (read.kind !== 'ok') throw new Error(read.kind);
  const { port, token } = read.endpoint;
  const response = await fetch(loopbackUrl(port, '/active-plan?meta=1'), {
    headers: bearer(token),
  });
  expect(await response.json()).toMatchObject({ planId: plan.id, name: 'Early' });

  runTeardown();
  expect(endpoint()).toEqual({ kind: 'absent' });
});
