import { CompleteExportError } from '#archive-parser/archive/exportFailure.ts';
import { normalizeBackupSettings } from '#archive-parser/records/firm/backupSettingsRules.ts';
import type {
  OffboardingPreview,
  OffboardingScope,
} from '#window-bridge/library/offboardingApi.ts';
import { listConnectorConfigBackups } from '../aiConnections/configBackups.ts';
import { listFirmLevelRemaining } from '../archiveStores/clientBoundCounts.ts';
import type { AuditLedger } from '../auditLedger/auditLedger.ts';
import { hasRow } from '../library/database/recordTable.ts';
import type { LibraryStore } from '../library/libraryStore.ts';
import type { LiveLibrary } from '../library/liveLibrary.ts';
import { sharedPaths } from '../processes/sharedPaths.ts';
import { orNull } from '../sealedDatabase/corruptRecord.ts';
import { clientBoundTotals } from './clientBoundTotals.ts';
import { existingLedger, hasLedger } from './offboardingServices.ts';

/** Lists what a deletion would remove, and what would remain. */
export async function previewOffboarding(
  library: LiveLibrary,
  store: LibraryStore,
  scope: OffboardingScope,
): Promise<OffboardingPreview> {
  if (scope.kind === 'client' && !hasRow(store, 'clients', scope.clientId)) {
    throw new CompleteExportError('reference_missing');
  }
  const ledger = existingLedger(library);
  return {
    scope,
    clientBoundCounts: clientBoundTotals(store, scope),
    firmLevelRemaining: [
      ...listFirmLevelRemaining(store),
      { storeId: 'advisor-audit-ledger', present: (ledger?.countEntries() ?? 0) > 0 },
      { storeId: 'firm-unlock-evidence', present: hasLedger(library) && hasUnlockEvidence(ledger) },
    ],
    knownResidues: [
      ...knownResidues(store),
      ...copiedSettings(library),
      ...(await residuesInCrms(library, scope)),
    ],
    plaintextWarning: true,
  };
}

/**
 * Whether the ledger contains the firm's consent that AI applications read the library, even if it
 * was revoked. Also true if that cannot be read.
 */
function hasUnlockEvidence(ledger: AuditLedger | null): boolean {
  if (!ledger) return true;
  try {
    return ledger.getUnlockRecord() !== null;
  } catch {
    return true;
  }
}

/**
 * Files outside the library that remain if a client is deleted. Of these, only the crash logs are
 * deleted with the whole firm.
 */
function knownResidues(store: LibraryStore) {
  const { destination } = normalizeBackupSettings(orNull(() => store.getBackupSettings()));
  return [
    {
      kind: 'rolling-backups',
      pathCategory: destination === 'custom' ? 'custom-destination' : 'app-data',
    },
    { kind: 'crash-logs', pathCategory: 'app-data-logs' },
  ] as const;
}

/**
 * Copies of AI applications' settings. They belong to no client, so a deletion removes them only
 * with the whole firm.
 */
function copiedSettings({ userDataFolder }: LiveLibrary) {
  const copies = listConnectorConfigBackups(sharedPaths(userDataFolder).clientBackups);
  const pathCategory = 'app-data-mcp-client-backups';
  return copies.length > 0 ? [{ kind: 'mcp-client-backups', pathCategory }] : [];
}

/** Access tokens that stay valid in a CRM. Only the firm can revoke them there. */
async function residuesInCrms({ integrations }: LiveLibrary, scope: OffboardingScope) {
  const clientId = scope.kind === 'client' ? scope.clientId : null;
  const isConnected = await integrations?.hasConnections(clientId);
  return isConnected ? [{ kind: 'crm-tokens', pathCategory: 'crm-service' }] : [];
}
