import { join } from 'node:path';

/**
 * The files about AI applications. Through some of them, the planner, the library's backend and the
 * applications' tool hosts find each other. Only this user of the machine may read them, because
 * some hold tokens.
 */
export const sharedPaths = (userDataFolder: string) => {
  const folder = join(userDataFolder, 'mcp');
  return {
    folder,
    /** Which AI applications are connected, and what each may do. */
    connectorState: join(folder, 'connector-state.json'),
    /** The port and token of the backend. */
    backendEndpoint: join(folder, BACKEND_IPC_FILENAME),
    /** The port and token at which the planner serves the plan that it has open. */
    activePlanEndpoint: join(folder, 'active-plan.json'),
    /**
     * The socket of `acquireBackendInstanceLock`, unless this path is too long for one. On Windows,
     * a named pipe takes its place.
     */
    backendLock: join(folder, 'backend.lock'),
    /**
     * A folder with the files in which running tool hosts report themselves. Killed hosts leave
     * theirs behind.
     */
    sessions: join(folder, 'sessions'),
    /** Copies of AI applications' settings from before each change. */
    clientBackups: join(folder, 'client-backups'),
    /** Settings for an AI application that the user copies by hand. */
    manualConfig: join(folder, 'mcp.json'),
  };
};

export const BACKEND_IPC_FILENAME = 'backend.json';

export const SHARED_FOLDER_MODE = 0o700;
export const SHARED_FILE_MODE = 0o600;
