import { randomUUID } from 'node:crypto';
import { existsSync, mkdirSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { ENGINE_VERSION } from '#engine/version.ts';
import manifest from '../../../package.json' with { type: 'json' };
import { verifyCredential } from '../aiConnections/connectionCredential.ts';
import { loadConnectorState } from '../aiConnections/connectorState.ts';
import { errorCodeOf } from '../files/errorCode.ts';
import { SHARED_FILE_MODE, SHARED_FOLDER_MODE, sharedPaths } from '../processes/sharedPaths.ts';
import { type McpSession, SESSION_TOUCH_MS } from '../processes/toolHostSession.ts';
import type { HostIdentity } from './connectionAccess.ts';

/** The AI application, as it names itself. */
export type HostClient = Pick<McpSession, 'clientName' | 'clientVersion' | 'protocolEra'>;

/**
 * Shows the planner that an AI application is running, in a session file that is updated as long as
 * this process lives. Calls `end` if somebody deletes the file.
 */
export function startHostSession(host: HostIdentity, client: HostClient, end: () => void): void {
  // Without this folder, the planner has never run or keeps its data in another place, so nobody
  // would read the session file.
  if (!existsSync(host.userDataFolder)) return;
  const session: McpSession = {
    instanceId: randomUUID(),
    pid: process.pid,
    connectionId: connectionIdOf(host),
    credentialPresented: host.credential !== undefined,
    startedAtIso: new Date().toISOString(),
    transport: 'stdio',
    hostVersion: manifest.version,
    mcpVersion: manifest.version,
    engineVersion: ENGINE_VERSION,
    ...client,
  };
  const { sessions } = sharedPaths(host.userDataFolder);
  const file = join(sessions, `${session.instanceId}.json`);
  try {
    mkdirSync(sessions, { recursive: true, mode: SHARED_FOLDER_MODE });
    writeFileSync(file, `${JSON.stringify(session, null, 2)}\n`, { mode: SHARED_FILE_MODE });
  } catch (error) {
    // The tools work without a session file, because permissions are checked at each call.
    process.stderr.write(`This session cannot be shown in Corvanta Kestrix: ${error}\n`);
    return;
  }
  process.once('exit', () => rmSync(file, { force: true }));
  setInterval(() => {
    if (!touch(file)) end();
  }, SESSION_TOUCH_MS).unref();
}

/**
 * The id of the connection. Null if the credential belongs to none, or if the connections cannot be
 * read. Finds it even while AI access is switched off, because the session can use it once access
 * is switched on again.
 */
function connectionIdOf({ userDataFolder, credential }: HostIdentity): string | null {
  const state = loadConnectorState(userDataFolder);
  const verified = state.kind === 'valid' ? verifyCredential(state.doc, credential) : null;
  return verified?.ok ? verified.connection.id : null;
}

/** Updates the file's time. False if the file is gone. */
function touch(file: string): boolean {
  const now = new Date();
  try {
    utimesSync(file, now, now);
    return true;
  } catch (error) {
    return errorCodeOf(error) !== 'ENOENT';
  }
}
