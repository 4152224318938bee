/*
 * Checks that any raw value becomes complete settings, and that the backup folder is chosen afresh
 * on each call.
 */
import { expect, test } from 'vitest';
import {
  DEFAULT_BACKUP_SETTINGS,
  normalizeBackupSettings,
  resolveBackupDestination,
} from './backupSettingsRules.ts';

const CUSTOM = { ...DEFAULT_BACKUP_SETTINGS, destination: 'custom', customDir: '/disk' } as const;

// A count of 1 rises to 3, while 500.5 is cut to 500 and then lowered to 100. The number 0 is not
// `false`, so automatic backups stay on.
test.each([
  [null, {}],
  [{ autoBackup: 0, retentionCount: 1 }, { retentionCount: 3 }],
  [
    { autoBackup: false, retentionCount: 500.5 },
    { autoBackup: false, retentionCount: 100 },
  ],
  [{ destination: 'custom', customDir: '' }, {}],
  [{ destination: 'app-data', customDir: '/disk' }, {}],
  [{ ...CUSTOM, colour: 'red' }, CUSTOM],
])('settings %j hold as %j beside the usual ones', (raw, different) => {
  expect(normalizeBackupSettings(raw)).toEqual({ ...DEFAULT_BACKUP_SETTINGS, ...different });
});

test('a folder that cannot be written gives way to the own one, and comes back', () => {
  // Both calls get the same settings, so only the answer about writability differs.
  const folder = (isWritable: boolean) =>
    resolveBackupDestination(CUSTOM, '/app', () => isWritable);
  expect(folder(false)).toEqual({ dir: '/app', kind: 'app-data', fallbackUsed: true });
  expect(folder(true)).toEqual({ dir: '/disk', kind: 'custom', fallbackUsed: false });
});
