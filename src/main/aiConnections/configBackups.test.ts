import { existsSync, mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import {
  deleteAllConnectorConfigBackups,
  deleteConnectorConfigBackups,
  listConnectorConfigBackups,
} from './configBackups.ts';

test('copies of settings are listed and removed, and nothing else can be reached', () => {
  const folder = mkdtempSync(join(tmpdir(), 'config-backups-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const root = join(folder, 'client-backups');
  expect(listConnectorConfigBackups(root)).toEqual([]);
  for (const kind of ['cursor', 'claude-desktop', 'Cursor']) {
    mkdirSync(join(root, kind), { recursive: true });
  }
  const write = (path: string) => writeFileSync(join(root, path), '{}');
  const own = [
    'claude-desktop/claude-desktop-2026-01-02.bak.json',
    'cursor/cursor-2026-01-03.bak.json',
    'cursor/cursor-2026-01-01.bak.json',
  ];
  const foreign = [
    'claude-desktop/cursor-2026-01-01.bak.json',
    'Cursor/Cursor-2026-01-01.bak.json',
    'cursor/cursor-notes.json',
    '../cursor-2026-01-01.bak.json',
  ];
  for (const path of [...own, ...foreign]) write(path);
  symlinkSync(folder, join(root, 'elsewhere'));
  writeFileSync(join(folder, 'elsewhere-1.bak.json'), '{}');
  symlinkSync(join(folder, 'elsewhere-1.bak.json'), join(root, 'cursor/cursor-link.bak.json'));

  const backups = listConnectorConfigBackups(root);
  expect(backups.map(({ id }) => id)).toEqual(own);
  expect(backups[0]).toMatchObject({
    clientKind: 'claude-desktop',
    timestampLabel: '2026-01-02',
    sizeBytes: 2,
  });
  const outside = ['cursor/../../cursor-2026-01-01.bak.json', 'elsewhere/elsewhere-1.bak.json'];
  expect(deleteConnectorConfigBackups(root, [...outside, own[1] ?? ''])).toEqual({
    ok: true,
    removed: 1,
    failed: 2,
    byClientKind: [{ clientKind: 'cursor', removed: 1, failed: 0 }],
  });
  expect(deleteAllConnectorConfigBackups(root)).toMatchObject({ removed: 2, failed: 0 });
  expect(foreign.filter((path) => existsSync(join(root, path)))).toEqual(foreign);
  expect(existsSync(join(folder, 'elsewhere-1.bak.json'))).toBe(true);
});
