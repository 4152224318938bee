import { afterEach, expect, test } from 'vitest';
import type { AppWindow } from '#platform/windows.ts';
import { DESKTOP_CHANNELS } from '#window-bridge/channels.ts';
import { FakeDesktop } from '../testing/fakeDesktop.ts';
import { setPrimaryWindow } from '../windows/registry.ts';
import {
  type AiConnectionOperations,
  registerAiConnectionHandlers,
} from './aiConnectionHandlers.ts';

const primary = {} as AppWindow;
afterEach(() => setPrimaryWindow(null));

/** Operations that answer with how they were called. */
const echoing = new Proxy({} as AiConnectionOperations, {
  get:
    (_operations, name) =>
    (...values: unknown[]) => [name, ...values],
});

async function ask(
  key: keyof typeof DESKTOP_CHANNELS,
  values: readonly unknown[],
  window: AppWindow = primary,
): Promise<unknown> {
  const desktop = new FakeDesktop('/home/alex');
  setPrimaryWindow(primary);
  registerAiConnectionHandlers(desktop.platform.messages, echoing);
  const handler = desktop.handlers.get(DESKTOP_CHANNELS[key]);
  return handler?.({ window, frameAddress: 'planner://app/' }, ...values);
}

const fingerprint = { mtimeMs: 1.5, size: 2, sha256: 'ab' };

test.each([
  [
    'mcpPerformConnect',
    ['cursor', { attested: 'yes', expectedFingerprint: { ...fingerprint, path: '/etc/passwd' } }],
    ['performClientConnect', 'cursor', { attested: false, expectedFingerprint: fingerprint }],
  ],
  [
    'mcpPerformRepair',
    ['c1', { attested: true }],
    ['performClientRepair', 'c1', { attested: true, expectedFingerprint: null }],
  ],
  ['mcpListConnections', ['all'], ['listConnectionDetails', { skipDiagnosis: false }]],
  [
    'mcpListConnections',
    [{ skipDiagnosis: true }],
    ['listConnectionDetails', { skipDiagnosis: true }],
  ],
  ['mcpDisable', [], ['setMcpConnectorEnabled', false]],
  ['mcpRetryActivePlanBridge', [], ['getMcpStatus']],
  ['mcpPerformUnlock', [], ['performMcpFirmUnlock', { attested: false }]],
  ['mcpSetActivePlan', [{ planId: 'p1', name: 7 }], undefined],
] as const)('%s%j is handed on as %j', async (key, values, expected) => {
  expect(await ask(key, values)).toEqual(expected);
});

test.each([
  ['mcpSetActivePlan', [{ planId: '  ' }], 'desktop.mcp.setActivePlan: invalid input'],
  [
    'mcpSetPermission',
    ['c1', 'allowLibraryWrite', true],
    'desktop.mcp.setPermission: invalid input',
  ],
  ['mcpSetPermission', ['c1', 'allowLibraryRead', 1], 'desktop.mcp.setPermission: invalid input'],
  ['mcpListConnections', [{ skipDiagnosis: 'no' }], 'desktop.mcp.listConnections: invalid input'],
  ['mcpPerformConnect', ['cursor', null], 'desktop.mcp.performConnect: invalid input'],
  [
    'mcpPerformRepair',
    ['c1', { expectedFingerprint: { ...fingerprint, size: '2' } }],
    'desktop.mcp.performRepair: malformed expectedFingerprint',
  ],
] as const)('%s%j is refused', async (key, values, message) => {
  await expect(ask(key, values)).rejects.toThrow(message);
});

test.each([
  'mcpGenerateManualConnection',
  'mcpResetState',
  'mcpPerformUnlock',
  'mcpRevokeUnlock',
] as const)('%s is for the primary window alone', async (key) => {
  await expect(ask(key, [], {} as AppWindow)).rejects.toThrow('primary window required');
});
