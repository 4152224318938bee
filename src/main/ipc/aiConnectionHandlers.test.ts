/*
 * Sends raw values through the registered channels and looks at which operation is called, and
 * with what. The operations are a proxy that echoes its calls, so the answer of a handler shows
 * both at once. The handlers do not check their arguments themselves, so what is dropped, replaced
 * or refused here is dealt with before a handler runs.
 */
import { afterEach, expect, test } from 'vitest';
import type { AppWindow } from '#platform/windows.ts';
import { aiConnectionChannels } from '#window-bridge/aiConnectionsApi.ts';
import { FakeDesktop } from '../testing/fakeDesktop.ts';
import { setPrimaryWindow } from '../windows/registry.ts';
import {
  type AiConnectionOperations,
  registerAiConnectionHandlers,
} from './aiConnectionHandlers.ts';

/**
 * An empty object is enough, because windows are told apart by identity: a second empty object
 * counts as another window.
 */
const primary = {} as AppWindow;
afterEach(() => setPrimaryWindow(null));

/** Operations that return their own name and arguments. */
const echoing = new Proxy({} as AiConnectionOperations, {
  // Whatever method is read becomes a function, so calling setMcpConnectorEnabled with false gives
  // ['setMcpConnectorEnabled', false].
  get:
    (_operations, name) =>
    (...values: unknown[]) => [name, ...values],
});

async function ask(
  method: keyof typeof aiConnectionChannels,
  values: readonly unknown[],
  window: AppWindow = primary,
): Promise<unknown> {
  const desktop = new FakeDesktop('/home/alex');
  setPrimaryWindow(primary);
  registerAiConnectionHandlers(desktop.platform.messages, echoing);
  const handler = desktop.handlers.get(aiConnectionChannels[method].channel);
  // Without a registered handler the answer is undefined, which equals none of the expected
  // echoes.
  return handler?.({ window, frameAddress: 'planner://app/' }, ...values);
}

const fingerprint = { mtimeMs: 1.5, size: 2, sha256: 'ab' };

// Consent must be the value true itself: 'yes' becomes false, and a missing fingerprint becomes
// null. Fields that do not belong, such as the path in the fingerprint, are dropped, and so is a
// plan name that is no text. The retry echoes getMcpStatus, because its handler answers with the
// status.
test.each([
  [
    'performConnect',
    ['cursor', { attested: 'yes', expectedFingerprint: { ...fingerprint, path: '/etc/passwd' } }],
    ['performClientConnect', 'cursor', { attested: false, expectedFingerprint: fingerprint }],
  ],
  [
    'performRepair',
    ['c1', { attested: true }],
    ['performClientRepair', 'c1', { attested: true, expectedFingerprint: null }],
  ],
  ['listConnections', ['all'], ['listConnectionDetails', { skipDiagnosis: false }]],
  ['listConnections', [null], ['listConnectionDetails', { skipDiagnosis: false }]],
  [
    'listConnections',
    [{ skipDiagnosis: true }],
    ['listConnectionDetails', { skipDiagnosis: true }],
  ],
  ['disable', [], ['setMcpConnectorEnabled', false]],
  ['retryActivePlanBridge', [], ['getMcpStatus']],
  ['performUnlock', [], ['performMcpFirmUnlock', { attested: false }]],
  ['setActivePlan', [{ planId: 'p1', name: 7 }], ['setActivePlanRef', { planId: 'p1' }]],
] as const)('%s%j is handed on as %j', async (method, values, expected) => {
  expect(await ask(method, values)).toEqual(expected);
});

// For listConnections, options that are no object fall back to the default in the table above, but
// an object with a field of the wrong type is refused.
test.each([
  ['setActivePlan', [{ planId: '  ' }], 'desktop.mcp.setActivePlan: invalid input'],
  ['setPermission', ['c1', 'allowLibraryWrite', true], 'desktop.mcp.setPermission: invalid input'],
  ['setPermission', ['c1', 'allowLibraryRead', 1], 'desktop.mcp.setPermission: invalid input'],
  ['listConnections', [{ skipDiagnosis: 'no' }], 'desktop.mcp.listConnections: invalid input'],
  ['performConnect', ['cursor', null], 'desktop.mcp.performConnect: invalid input'],
  [
    'performRepair',
    ['c1', { expectedFingerprint: { ...fingerprint, size: '2' } }],
    'desktop.mcp.performRepair: malformed expectedFingerprint',
  ],
] as const)('%s%j is refused', async (method, values, message) => {
  await expect(ask(method, values)).rejects.toThrow(message);
});

test.each(['generateManualConnection', 'resetState', 'performUnlock', 'revokeUnlock'] as const)(
  '%s is for the primary window alone',
  async (method) => {
    await expect(ask(method, [], {} as AppWindow)).rejects.toThrow('primary window required');
  },
);
