import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import type { JsonRecord } from '#engine/foundation/jsonValues.ts';
import {
  ADVISOR_LIBRARY_LOCKED,
  BACKEND_QUIESCED,
  LIBRARY_UNAVAILABLE,
} from '../aiBackend/backendRefusals.ts';
import { probeBackendHealth } from '../processes/backendHealth.ts';
import { BACKEND_ARGUMENT, BACKEND_EXIT_ALREADY_RUNNING } from '../processes/backendRole.ts';
import { sharedPaths } from '../processes/sharedPaths.ts';
import { askPublishedServer } from './publishedServer.ts';
import type { ToolCall } from './tool.ts';
import { refused, type ToolRefusal } from './toolAnswer.ts';

/** Asks about the client library, whether or not the planner is open. */
export async function askLibrary(
  path: string,
  call: ToolCall,
): Promise<{ readonly ok: true; readonly value: JsonRecord } | ToolRefusal> {
  const answer = await askBackend(path, call);
  if (answer['ok'] === true) return { ok: true, value: answer };
  switch (answer['error']) {
    case LIBRARY_UNAVAILABLE.error:
      return refused(await whyUnavailable(call.userDataFolder));
    case ADVISOR_LIBRARY_LOCKED.error:
      // The backend also answers `ADVISOR_LIBRARY_LOCKED` if it cannot read the firm's consent,
      // although that is in force.
      return refused((call.isLibraryLocked ? ADVISOR_LIBRARY_LOCKED : LIBRARY_UNAVAILABLE).message);
    default:
      return refused(String(answer['message'] ?? answer['error']));
  }
}

async function whyUnavailable(userDataFolder: string): Promise<string> {
  // Loaded only when needed, because it brings in the database, which nothing else here uses.
  const { LIBRARY_DB_FILENAME } = await import('../library/database/libraryCore.ts');
  const hasLibrary = existsSync(join(userDataFolder, LIBRARY_DB_FILENAME));
  return hasLibrary ? LIBRARY_UNAVAILABLE.message : NO_LIBRARY;
}

const NO_LIBRARY =
  'This computer has no client library that could be read. You can calculate all the same: build a plan with build_plan.';

/**
 * Less than the minute after which the protocol's TypeScript client gives up by default. The user
 * may have to unlock the keyring meanwhile.
 */
const TIMEOUT_MS = 55_000;
const MOST_STARTS = 4;
/**
 * How long to wait while another process holds the backend's lock, because it may be a backend that
 * is just starting. If it holds the lock for longer, it is taken for the planner during a restore
 * or a removal.
 */
const HELD_MS = 1_500;

/** Sends a request to the backend, and starts one if none answers. */
async function askBackend(
  path: string,
  { userDataFolder, connection, signal }: ToolCall,
): Promise<JsonRecord> {
  const { backendEndpoint } = sharedPaths(userDataFolder);
  const headers = { 'x-zq-connection': connection.id };
  let starts = 0;
  let heldSince: number | null = null;
  for (;;) {
    const request = { headers, timeoutMs: TIMEOUT_MS, signal };
    const answer = await askPublishedServer(backendEndpoint, path, request);
    if (answer) return answer;
    signal.throwIfAborted();
    if ((await startBackend(userDataFolder, signal)) === BACKEND_EXIT_ALREADY_RUNNING) {
      heldSince ??= performance.now();
      if (performance.now() - heldSince > HELD_MS) return BACKEND_QUIESCED;
      await wait(100);
    } else {
      starts += 1;
      if (starts === MOST_STARTS) return LIBRARY_UNAVAILABLE;
    }
  }
}

const PROGRAM = join(import.meta.dirname, '../entry.ts');

/**
 * Starts a backend. Returns null once a backend serves, or the exit code of the one that was
 * started.
 */
async function startBackend(userDataFolder: string, signal: AbortSignal): Promise<number | null> {
  let exitCode: number | null = null;
  const backend = spawn(process.execPath, [PROGRAM, BACKEND_ARGUMENT], {
    // The backend outlives this process, and would keep inherited streams open.
    detached: true,
    stdio: 'ignore',
    cwd: import.meta.dirname,
    windowsHide: true,
    env: backendEnvironment(),
  });
  backend.once('exit', (code) => {
    exitCode = code ?? 1;
  });
  backend.once('error', () => {
    exitCode = 1;
  });
  backend.unref();
  while (exitCode === null && (await probeBackendHealth(userDataFolder)) !== 'healthy') {
    await wait(25, undefined, { signal });
  }
  return exitCode;
}

/**
 * Adds `XDG_RUNTIME_DIR` if the AI application has not passed it on, because the keyring is found
 * through it.
 */
function backendEnvironment(): NodeJS.ProcessEnv {
  const { env } = process;
  const runtimeFolder = `/run/user/${process.getuid?.()}`;
  const isMissing = !env['XDG_RUNTIME_DIR'] && existsSync(runtimeFolder);
  return isMissing ? { ...env, XDG_RUNTIME_DIR: runtimeFolder } : env;
}
