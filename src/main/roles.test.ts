/*
 * Starts the program with one argument at a time and checks which role it takes. The desktop is a
 * fake, the backend a mock, and what goes to stderr is collected in `written`, so the tests can
 * compare the exact diagnostics and the exit code.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { runMcpBackend } from './aiBackend/runMcpBackend.ts';
import { BACKEND_ARGUMENT } from './processes/backendRole.ts';
import { startInRole } from './roles.ts';
import { FakeDesktop } from './testing/fakeDesktop.ts';

// Vitest moves this above the imports, and it also applies to the dynamic import in `runBackend`.
vi.mock('./aiBackend/runMcpBackend.ts', () => ({ runMcpBackend: vi.fn(async () => {}) }));

let written: string;
// The collected text is shared by all tests, so it has to be emptied before each one.
beforeEach(() => {
  written = '';
  vi.spyOn(process.stderr, 'write').mockImplementation((text) => {
    written += text;
    return true;
  });
});
afterEach(() => vi.restoreAllMocks());

async function startWith(argument: string): Promise<FakeDesktop> {
  const desktop = new FakeDesktop('/home/alex/.config/planner', [argument]);
  // A planner may be running beside these roles, so they must not claim the single instance.
  desktop.application.claimSingleInstance = () => Promise.reject(new Error('asked'));
  // Loading the optional services rejects, because only the planner's path is given this function.
  await startInRole(desktop.platform, () => Promise.reject(new Error('loaded')));
  expect(desktop.openWindows).toEqual([]);
  return desktop;
}

test('the backend runs beside the planner', async () => {
  const { application } = await startWith(BACKEND_ARGUMENT);
  expect(runMcpBackend).toHaveBeenCalledExactlyOnceWith(application);
  // A running backend must not end the application. `startInRole` returning is not an exit.
  expect(application.ended).toBeNull();
});

test('a backend that cannot start says so and ends', async () => {
  // Rejects only the next call, so the mock then succeeds again.
  vi.mocked(runMcpBackend).mockRejectedValueOnce(new Error('no port'));
  const { application } = await startWith(BACKEND_ARGUMENT);
  expect(application.ended).toBe(1);
  // The message `no port` is missing here, because `runBackend` reports the event without the
  // error.
  expect(written).toBe('{"event":"mcp-backend.start-failed","fields":{}}\n');
});

test('an AI application with the old configuration is told how to renew it', async () => {
  const { application } = await startWith('--mcp');
  expect(application.ended).toBe(1);
  // Two writes in a row: the diagnostic as a line of JSON, then the instruction as plain text.
  expect(written).toBe(
    '{"event":"mcp-legacy-mode-rejected","fields":{}}\nOpen Settings -> Connect your AI, then reconnect this AI app to replace the legacy MCP configuration.\n',
  );
});
