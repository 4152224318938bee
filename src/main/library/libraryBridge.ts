import type { DesktopPlatform } from '#platform/desktopPlatform.ts';
import { libraryStatusChannels } from '#window-bridge/library/libraryApi.ts';
import { type Advisers, createAdvisers, registerAdviserHandlers } from '../advisers/advisers.ts';
import { createStoreWriteExclusion } from '../export/writeExclusion.ts';
import { handleTrusted } from '../ipc/trusted.ts';
import type { LogCrashEvent } from '../log/crashLog.ts';
import type {
  AiConnectionsService,
  KeyProtectionService,
  LibraryService,
  RollingBackupService,
} from '../optionalServices.ts';
import { registerTeardown } from '../teardown.ts';
import { registerBaselineHandlers } from './handlers/baselines.ts';
import { registerClientAndPlanHandlers } from './handlers/clientsAndPlans.ts';
import type { HandlerContext } from './handlers/defineHandlers.ts';
import { registerHouseholdMapHandlers } from './handlers/householdMaps.ts';
import type { LiveLibrary } from './liveLibrary.ts';

/** What answers the methods of each family. */
const FAMILIES: readonly ((context: HandlerContext) => void)[] = [
  registerClientAndPlanHandlers,
  registerBaselineHandlers,
  registerHouseholdMapHandlers,
];

interface Neighbours {
  readonly keyProtection: KeyProtectionService;
  readonly backups: RollingBackupService | null;
  readonly aiConnections: AiConnectionsService | null;
}

/** The client library of this process, and the window's way to it. */
export function createLibraryService(
  platform: DesktopPlatform,
  neighbours: Neighbours,
): LibraryService {
  let live: LiveLibrary | null = null;
  return {
    registerLibraryBridge({ log }) {
      const library = closedLibrary(platform, neighbours, log);
      live = library;
      registerTeardown('library-store', () => {
        library.store?.close();
        library.store = null;
      });
      const advisers = createAdvisers(library.userDataFolder, library.codec);
      const opening = openLibrary(library, advisers);
      // What the window asks meanwhile waits, and is answered also where this fails.
      const whenStarted = opening.catch(() => {});

      const { messages } = platform;
      registerAdviserHandlers(messages, advisers);
      handleTrusted(messages, libraryStatusChannels, {
        getOpenStatus: async () => {
          await whenStarted;
          return library.openStatus;
        },
      });
      for (const registerHandlers of FAMILIES) {
        registerHandlers({ messages, library, advisers, whenStarted });
      }
      return opening;
    },
    liveLibraryExportSourceHandle: () => live?.store ?? null,
  };
}

function closedLibrary(
  { application, keyStore }: DesktopPlatform,
  { keyProtection, backups, aiConnections }: Neighbours,
  log: LogCrashEvent,
): LiveLibrary {
  return {
    store: null,
    openStatus: { ok: false, reason: 'open_failed' },
    userDataFolder: application.userDataFolder,
    codec: { keyStore, ensureOsKeyProtection: () => keyProtection.ensureOsKeyProtection() },
    writeExclusion: createStoreWriteExclusion(),
    log,
    backups,
    aiConnections,
  };
}

async function openLibrary(library: LiveLibrary, advisers: Advisers): Promise<void> {
  // It loads the engine, for which the window should not have to wait.
  const { runLibraryStartup } = await import('./libraryStartup.ts');
  await Promise.all([runLibraryStartup(library), advisers.whenLoaded()]);
}
