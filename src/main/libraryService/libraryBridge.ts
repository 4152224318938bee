/*
 * Builds the library in a closed state, starts opening it, and registers the handlers that answer
 * the window. All of them share one `LiveLibrary` object, whose store and status are filled in
 * later, so they must read its fields at each call and not keep copies. Requests that arrive early
 * wait on `whenStarted`, which resolves whether or not the opening succeeds. Teardown closes the
 * store and clears it again.
 */
import { setImmediate as nextTurn } from 'node:timers/promises';
import type { DesktopPlatform } from '#platform/desktopPlatform.ts';
import { aiConnectionChannels } from '#window-bridge/aiConnectionsApi.ts';
import { libraryStatusChannels } from '#window-bridge/library/libraryApi.ts';
import { type Advisers, createAdvisers, registerAdviserHandlers } from '../advisers/advisers.ts';
import { createLiveLedger } from '../auditLedger/liveLedger.ts';
import { handleTrusted } from '../ipc/trusted.ts';
import { createLibraryKeyCustody } from '../keys/dataKeyCustody.ts';
import type { OsKeyProtection } from '../keys/osKeyProtection.ts';
import { activePlanLoader, activePlanWriter } from '../library/activePlanAccess.ts';
import { publishFirmLock } from '../library/firmLock.ts';
import type { LiveLibrary } from '../library/liveLibrary.ts';
import type { LogCrashEvent } from '../log/crashLog.ts';
import type {
  AiConnectionsService,
  LibraryService,
  RollingBackupService,
} from '../optionalServices.ts';
import { registerTeardown } from '../teardown.ts';
import { createInProcessMutex } from '../waiting/inProcessMutex.ts';
import { withinTimeLimit } from '../waiting/timeLimit.ts';
import { createStoreWriteExclusion } from '../waiting/writeExclusion.ts';
import { getPrimaryWindow } from '../windows/registry.ts';
import { tellPage } from '../windows/tellPage.ts';
import { registerAuditLedgerHandlers } from './auditLedger.ts';
import { registerBackupSettingsHandlers } from './backupSettings.ts';
import { registerBaselineHandlers } from './baselines.ts';
import { registerClientAndPlanHandlers } from './clientsAndPlans.ts';
import { registerCompleteBackupHandlers } from './completeBackup.ts';
import { registerConfigBackupHandlers } from './configBackups.ts';
import { registerFirmSettingsHandlers } from './firmSettings.ts';
import { registerHouseholdMapHandlers } from './householdMaps.ts';
import { registerIntakeHandlers, registerMigrationHandlers } from './intake.ts';
import { registerMeetingDecisionHandlers } from './meetingDecisions.ts';
import {
  registerAnnualReviewHandlers,
  registerReviewQueueHandlers,
  registerScanHandlers,
} from './monitoring.ts';
import { registerOffboardingHandlers } from './offboarding.ts';
import { registerPlanRecordHandlers } from './planRecords.ts';
import { registerRecordGovernanceHandlers } from './recordGovernance.ts';
import {
  registerCpaMemoHandlers,
  registerRolloverReviewHandlers,
  registerTaxChecklistHandlers,
} from './taxRecords.ts';
import type { WholeLibraryContext } from './wholeLibrary.ts';

const PASSWORD_TIMEOUT_MS = 3 * 60_000;

/** Each of these functions registers the handlers for one family of methods. */
const FAMILIES: readonly ((context: WholeLibraryContext) => void)[] = [
  registerClientAndPlanHandlers,
  registerBaselineHandlers,
  registerMeetingDecisionHandlers,
  registerHouseholdMapHandlers,
  registerTaxChecklistHandlers,
  registerCpaMemoHandlers,
  registerRolloverReviewHandlers,
  registerFirmSettingsHandlers,
  registerPlanRecordHandlers,
  registerRecordGovernanceHandlers,
  registerAuditLedgerHandlers,
  registerIntakeHandlers,
  registerMigrationHandlers,
  registerScanHandlers,
  registerReviewQueueHandlers,
  registerAnnualReviewHandlers,
  registerBackupSettingsHandlers,
  registerCompleteBackupHandlers,
  registerConfigBackupHandlers,
  registerOffboardingHandlers,
];

/**
 * What the library needs from other services of the main process. Backups and AI connections may
 * be null, and the calls to them are then skipped.
 */
export interface Neighbours {
  readonly keyProtection: Pick<OsKeyProtection, 'ensureOsKeyProtection' | 'whenKeyStoreAnswers'>;
  readonly startBackups: (library: LiveLibrary) => RollingBackupService | null;
  readonly aiConnections: Pick<AiConnectionsService, 'setLibrary' | 'connectorState'> | null;
  readonly integrations: LiveLibrary['integrations'];
}

/** Opens the client library of this process, and answers the window's requests for it. */
export function createLibraryService(
  platform: DesktopPlatform,
  neighbours: Neighbours,
): LibraryService {
  // Set at registration and read at each call of `liveLibraryExportSourceHandle`, which therefore
  // gives null before registration, until the store is open, and after teardown.
  let live: LiveLibrary | null = null;
  return {
    registerLibraryBridge({ log }) {
      const library = closedLibrary(platform, neighbours, log);
      live = library;
      registerTeardown('library-store', () => {
        library.store?.close();
        // Cleared after closing, so that a late request is told that no library is open and does
        // not reach a closed database.
        library.store = null;
      });
      registerTeardown('audit-ledger', () => library.auditLedger.configureAuditLedger(null));
      const advisers = createAdvisers(library.userDataFolder, library.codec);
      // Runs only up to its first wait before control returns here. The rest of this method is
      // synchronous, so all handlers are registered before the library's modules begin to load.
      const opening = openLibrary(library, advisers, neighbours.keyProtection);
      // Requests of the window wait for this, and are answered even if the library cannot be
      // opened.
      const whenStarted = opening.catch(() => {});
      // Gets the promise that does not reject, and functions bound to the shared library object,
      // since the store is not open yet.
      neighbours.aiConnections?.setLibrary({
        whenStarted,
        auditLedger: library.auditLedger,
        actingAdviser: advisers.actingAdviser,
        loadPlan: activePlanLoader(library),
        savePlan: activePlanWriter(library),
      });

      const { messages, dialogs, application } = platform;
      // The callback publishes the firm lock for this library; the adviser handlers know nothing
      // of the library themselves.
      registerAdviserHandlers(messages, advisers, () => publishFirmLock(library));
      handleTrusted(messages, libraryStatusChannels, {
        getOpenStatus: async () => {
          await whenStarted;
          // Read after the wait. The status begins as `open_failed`, so an opening that throws
          // before setting it is still reported as a failure.
          return library.openStatus;
        },
      });
      const appVersion = application.facts.version;
      for (const registerHandlers of FAMILIES) {
        registerHandlers({ messages, library, advisers, whenStarted, dialogs, appVersion });
      }
      // Returns the original promise, so the caller learns of a failed opening that `whenStarted`
      // hides from the window's requests.
      return opening;
    },
    liveLibraryExportSourceHandle: () => live?.store ?? null,
  };
}

/**
 * Makes the library object with no store, so that handlers, teardown and backups have something to
 * hold before the opening has run.
 */
function closedLibrary(
  { application, keyStore }: DesktopPlatform,
  { keyProtection, startBackups, aiConnections, integrations }: Neighbours,
  log: LogCrashEvent,
): LiveLibrary {
  // Calls the method on `keyProtection` itself, so that it keeps its `this`.
  const codec = { keyStore, ensureOsKeyProtection: () => keyProtection.ensureOsKeyProtection() };
  const library: LiveLibrary = {
    store: null,
    openStatus: { ok: false, reason: 'open_failed' },
    userDataFolder: application.userDataFolder,
    appVersion: application.facts.version,
    codec,
    keyCustody: createLibraryKeyCustody(codec, (stage) =>
      log('library-key-reseal-failed', { stage }),
    ),
    writeExclusion: createStoreWriteExclusion(),
    exportMutex: createInProcessMutex(),
    auditLedger: createLiveLedger({
      userDataFolder: application.userDataFolder,
      log,
      // Looks up `library.backups` when called. The ledger is made while `library` is still being
      // built, and the backups are assigned only after that.
      noteWrite: () => library.backups?.noteWrite(),
      tellUnrecordedEvents: (unrecordedEvents) =>
        tellPage(getPrimaryWindow(), aiConnectionChannels.onGovernanceRecordFailed, {
          unrecordedEvents,
        }),
    }),
    log,
    backups: null,
    aiConnections,
    integrations,
  };
  // Comes last because the backup service is given the complete object. Its store is still null at
  // this point.
  library.backups = startBackups(library);
  return library;
}

/**
 * Settles `opening`: it rejects if the modules cannot be loaded, or if the startup or the loading
 * of the advisers fails.
 */
async function openLibrary(
  library: LiveLibrary,
  advisers: Advisers,
  keyProtection: Neighbours['keyProtection'],
): Promise<void> {
  // The window is created in this turn of the event loop, and the browser receives the request for
  // it in the next. Waiting for both lets the browser open the window while the library's modules
  // load here.
  await nextTurn();
  await nextTurn();
  const { isLibraryMade, runLibraryStartup } = await import('./libraryStartup.ts');
  // The user may have to type the password of a locked keyring. The library is opened only once per
  // start, so this waits up to `PASSWORD_TIMEOUT_MS` for the keyring to answer. Without a
  // library, it does not wait so long, because the window can then store plans itself.
  if (isLibraryMade(library)) {
    // A wait that fails does not end the start. `runLibraryStartup` still runs and settles what
    // the window is told, for example `key_unavailable`.
    await withinTimeLimit(keyProtection.whenKeyStoreAnswers(), PASSWORD_TIMEOUT_MS).catch(() => {});
  }
  // The advisers belong to this wait because handlers ask for the acting adviser right after
  // `whenStarted`. Without it, an early change could be refused or stored without an actor
  // although an adviser is known.
  await Promise.all([runLibraryStartup(library), advisers.whenLoaded()]);
}
