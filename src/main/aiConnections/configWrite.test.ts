import {
  lstatSync,
  readdirSync,
  readFileSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { dirname, join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { withEachCallFailing } from '../files/testing/failingDisk.ts';
import { sharedPaths } from '../processes/sharedPaths.ts';
import { previewClientConfig, writeClientConfig } from './configWrite.ts';
import { firmOfAiUsers } from './testing/firmOfAiUsers.ts';

let userDataFolder: string;
let cursorFile: string;
beforeEach(() => {
  const firm = firmOfAiUsers();
  userDataFolder = firm.context.userDataFolder;
  cursorFile = firm.cursorFile;
});

const launch = { command: 'node', args: ['host'], env: {} };
const changeOf = (targetPath: string) => ({ targetPath, launch, mayReplace: () => true });

function previewed(path = cursorFile) {
  const preview = previewClientConfig(changeOf(path));
  if (!preview.ok) throw new Error(preview.reason);
  const { fingerprint: expectedFingerprint } = preview;
  return { ...changeOf(path), credential: 'id.secret', expectedFingerprint, userDataFolder };
}

test('a file is written where it lies, with its rights, and a copy is kept for its owner', () => {
  const own = join(userDataFolder, 'dotfiles.json');
  writeFileSync(own, '{"long": "1234567890"}', { mode: 0o640 });
  symlinkSync(own, cursorFile);
  const written = writeClientConfig(previewed());
  expect(written).toMatchObject({ ok: true, status: 'connected', targetPath: cursorFile });
  expect(lstatSync(cursorFile).isSymbolicLink()).toBe(true);
  expect(statSync(own).mode & 0o777).toBe(0o640);
  expect(JSON.parse(readFileSync(own, 'utf8'))).toEqual({
    mcpServers: { corvanta: { ...launch, env: { ZQ_MCP_CREDENTIAL: 'id.secret' } } },
    long: '1234567890',
  });

  const backupPath = written.ok ? String(written.backupPath) : '';
  expect(readFileSync(backupPath, 'utf8')).toBe('{"long": "1234567890"}');
  expect(dirname(backupPath)).toBe(join(sharedPaths(userDataFolder).clientBackups, 'cursor'));
  expect(backupPath).toMatch(/cursor-\d{4}-\d\d-\d\dT\d\d-\d\d-\d\d-\d{3}Z\.bak\.json$/);
  expect(statSync(backupPath).mode & 0o777).toBe(0o600);
  expect(statSync(dirname(backupPath)).mode & 0o777).toBe(0o700);
});

test('a new file holds a credential, so that nobody else may read it', () => {
  expect(writeClientConfig(previewed())).toMatchObject({ ok: true, backupPath: null });
  expect(statSync(cursorFile).mode & 0o777).toBe(0o600);
});

test('what the person has not seen is not written over', () => {
  const ofNoFile = previewed();
  writeFileSync(cursorFile, '{}');
  const ofFile = previewed();
  const changed = { ok: false, reason: 'changed-underneath' };
  expect(writeClientConfig(ofNoFile)).toEqual(changed);
  writeFileSync(cursorFile, '[]');
  expect(writeClientConfig(ofFile)).toEqual(changed);
  expect(readFileSync(cursorFile, 'utf8')).toBe('[]');
});

test('no folder is made for an application that is gone, and no letter lost to its encoding', () => {
  const gone = join(userDataFolder, 'gone/mcp.json');
  expect(previewClientConfig(changeOf(gone))).toEqual({ ok: false, reason: 'parent-missing' });
  writeFileSync(cursorFile, Buffer.from('{"name": "Jürgen"}', 'latin1'));
  expect(previewClientConfig(changeOf(cursorFile))).toEqual({ ok: false, reason: 'not-json' });
});

test.each([
  ['longer', '{"a": 1}'],
  ['shorter', `{"mcpServers": {"corvanta": "${'x'.repeat(500)}"}}`],
])('whatever fails on the disk, a file that becomes %s is whole', async (_, before) => {
  await withEachCallFailing(
    { 'mcp.json': before },
    (disk) => {
      const writing = previewed(disk.pathOf('mcp.json'));
      return writeClientConfig(writing, disk.fileSystem);
    },
    (disk, outcome) => {
      const text = readFileSync(disk.pathOf('mcp.json'), 'utf8');
      const isWritten = text.includes('id.secret') && JSON.parse(text) !== null;
      expect(isWritten || text === before).toBe(true);
      if (outcome.status === 'fulfilled') expect(isWritten).toBe(true);
      expect(readdirSync(disk.folder)).toEqual(['mcp.json']);
    },
  );
});
