import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { AiConnectionsService } from './optionalServices.ts';
import { startInRole } from './roles.ts';
import { FakeDesktop } from './testing/fakeDesktop.ts';

let written: string;
beforeEach(() => {
  written = '';
  vi.spyOn(process.stderr, 'write').mockImplementation((text) => {
    written += text;
    return true;
  });
});
afterEach(() => vi.restoreAllMocks());

async function startFor(differences: Partial<AiConnectionsService>): Promise<FakeDesktop> {
  const desktop = new FakeDesktop('/home/alex/.config/planner');
  // Another planner may well be running: neither of these roles asks.
  desktop.application.claimSingleInstance = () => Promise.reject(new Error('asked'));
  const aiConnections: Partial<AiConnectionsService> = {
    isMcpBackendMode: () => false,
    isLegacyMcpMode: () => false,
    installBackendKeyCustody: ({ setUserDataPath }) => setUserDataPath('/tmp/backend'),
    ...differences,
  };
  await startInRole(desktop.platform, aiConnections as AiConnectionsService, () =>
    Promise.reject(new Error('loaded')),
  );
  expect(desktop.openWindows).toEqual([]);
  return desktop;
}

test('the backend runs once its key custody has chosen the folder', async () => {
  const runBackend = vi.fn(async () => {});
  const desktop = await startFor({
    isMcpBackendMode: () => true,
    loadMcpBackend: async () => ({ runMcpBackend: runBackend }),
  });
  expect(desktop.application.userDataFolder).toBe('/tmp/backend');
  expect(runBackend).toHaveBeenCalledOnce();
});

test('a backend that cannot be loaded says so and ends', async () => {
  const desktop = await startFor({
    isMcpBackendMode: () => true,
    loadMcpBackend: () => Promise.reject(new Error('missing')),
  });
  expect(desktop.application.ended).toBe(1);
  expect(written).toBe('{"event":"mcp-backend.start-failed","fields":{}}\n');
});

test('an AI application with the old configuration is told how to renew it', async () => {
  const desktop = await startFor({ isLegacyMcpMode: () => true });
  expect(desktop.application.ended).toBe(1);
  expect(written).toBe(
    '{"event":"mcp-legacy-mode-rejected","fields":{}}\nOpen Settings -> Connect your AI, then reconnect this AI app to replace the legacy MCP configuration.\n',
  );
});
