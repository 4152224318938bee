import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { BACKUP_RETENTION_MAX, BACKUP_RETENTION_MIN } from '../recordLimits.ts';

export interface BackupSettings {
  readonly autoBackup: boolean;
  /** How many backups to keep in the folder. */
  readonly retentionCount: number;
  /** The program's own folder, or one that somebody has chosen. */
  readonly destination: 'app-data' | 'custom';
  readonly customDir: string | null;
}

export const DEFAULT_BACKUP_SETTINGS: BackupSettings = {
  autoBackup: true,
  retentionCount: 10,
  destination: 'app-data',
  customDir: null,
};

export const BACKUP_SETTINGS_PERSIST_KEYS = [
  'autoBackup',
  'retentionCount',
  'destination',
  'customDir',
] as const satisfies readonly (keyof BackupSettings)[];

/**
 * Returns valid settings for any stored or received value. Only `autoBackup: false` turns automatic
 * backups off.
 */
export function normalizeBackupSettings(raw: unknown): BackupSettings {
  if (!isPlainRecord(raw)) return DEFAULT_BACKUP_SETTINGS;
  const { autoBackup, retentionCount, destination, customDir } = raw;
  const isCustom = destination === 'custom' && typeof customDir === 'string' && customDir !== '';
  return {
    autoBackup: autoBackup !== false,
    retentionCount: clampRetention(retentionCount),
    destination: isCustom ? 'custom' : 'app-data',
    customDir: isCustom ? customDir : null,
  };
}

export function clampRetention(count: unknown): number {
  if (typeof count !== 'number' || Number.isNaN(count)) {
    return DEFAULT_BACKUP_SETTINGS.retentionCount;
  }
  return Math.min(BACKUP_RETENTION_MAX, Math.max(BACKUP_RETENTION_MIN, Math.trunc(count)));
}

/**
 * The folder for a backup made now. If the chosen folder cannot be written to, `appDataDir` takes
 * its place until the chosen one is available again.
 */
export function resolveBackupDestination(
  { destination, customDir }: BackupSettings,
  appDataDir: string,
  isWritable: (dir: string) => boolean,
): {
  readonly dir: string;
  readonly kind: BackupSettings['destination'];
  readonly fallbackUsed: boolean;
} {
  const chosen = destination === 'custom' ? customDir : null;
  if (chosen && isWritable(chosen)) return { dir: chosen, kind: 'custom', fallbackUsed: false };
  return { dir: appDataDir, kind: 'app-data', fallbackUsed: Boolean(chosen) };
}

export function isBackupSettingsBody(value: unknown): value is BackupSettings {
  if (!isPlainRecord(value)) return false;
  const { autoBackup, retentionCount, destination, customDir } = value;
  return (
    typeof autoBackup === 'boolean' &&
    Number.isFinite(retentionCount) &&
    (destination === 'app-data' || destination === 'custom') &&
    (customDir === null || typeof customDir === 'string')
  );
}
