import { join } from 'node:path';

/**
 * The files through which the planner, the library's backend and the tool hosts of AI applications
 * find each other. Only this user of the machine may read them: some hold tokens.
 */
export const sharedPaths = (userDataFolder: string) => {
  const folder = join(userDataFolder, 'mcp');
  return {
    folder,
    /** Which AI applications are connected, and what each may do. */
    connectorState: join(folder, 'connector-state.json'),
    /** Where the backend listens. */
    backendEndpoint: join(folder, BACKEND_IPC_FILENAME),
    /** Where the planner answers for the plan that it has open. */
    activePlanEndpoint: join(folder, 'active-plan.json'),
    /** The socket of the one backend that there may be. Windows has a pipe for it. */
    backendLock: join(folder, 'backend.lock'),
    /** A file for each tool host that runs. */
    sessions: join(folder, 'sessions'),
    /** What AI applications' settings were before each change. */
    clientBackups: join(folder, 'client-backups'),
    /** Settings to copy by hand. */
    manualConfig: join(folder, 'mcp.json'),
  };
};

export const BACKEND_IPC_FILENAME = 'backend.json';

export const SHARED_FOLDER_MODE = 0o700;
export const SHARED_FILE_MODE = 0o600;
