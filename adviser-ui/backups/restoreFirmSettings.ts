import type { RefusalReason } from '#archive-parser/records/answers.ts';
import type { FirmProfile } from '#archive-parser/records/firm/firmProfileRules.ts';
import type { PacketConfig } from '#archive-parser/records/firm/packetConfigRules.ts';
import type { FirmUnlockRecord } from '#archive-parser/records/planRecords/auditLogRules.ts';
import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { clientLibrary } from '../library/clientLibrary.ts';

interface FirmSettingsInFile {
  readonly firmProfile?: unknown;
  readonly firmIntakeTemplates?: unknown;
}

/**
 * Restores the firm profile and the intake templates where the library has none. Returns why the
 * templates were refused, or null.
 */
export async function restoreFirmSettings({
  firmProfile,
  firmIntakeTemplates,
}: FirmSettingsInFile): Promise<RefusalReason | null> {
  const library = clientLibrary();
  if (firmProfile !== undefined) {
    const stored = await library.getFirmProfile();
    if (stored.ok && stored.value === null) {
      await library.setFirmProfile(firmProfile as FirmProfile);
    }
  }
  if (!Array.isArray(firmIntakeTemplates) || firmIntakeTemplates.length === 0) return null;
  const stored = await library.getFirmIntakeTemplates();
  if (stored.ok && stored.value.length > 0) return null;
  const restored = stored.ok ? await library.setFirmIntakeTemplates(firmIntakeTemplates) : stored;
  return restored.ok ? null : restored.reason;
}

/**
 * Restores the record of a revoked consent to AI access. A consent in force is not restored. Does
 * nothing if the audit ledger in the backup has no event of a consent.
 */
export async function restoreFirmUnlock({
  auditLog,
  firmUnlock,
}: {
  readonly auditLog?: unknown;
  readonly firmUnlock?: unknown;
}): Promise<void> {
  const isUnlock = (event: unknown) => isPlainRecord(event) && event['eventType'] === 'unlock';
  if (firmUnlock === undefined || !Array.isArray(auditLog) || !auditLog.some(isUnlock)) return;
  await clientLibrary().restoreFirmUnlock(firmUnlock as FirmUnlockRecord);
}

/** Restores the client packet of a plan that has none. Returns whether it did. */
export async function restorePacketConfig(planId: string, config: unknown): Promise<boolean> {
  if (config === undefined) return false;
  const library = clientLibrary();
  const stored = await library.loadPacketConfig(planId);
  if (!stored.ok || stored.value !== null) return false;
  return (await library.setPacketConfig(planId, config as PacketConfig)).ok;
}
