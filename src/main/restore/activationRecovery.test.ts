import { expect, test } from 'vitest';
import { CompleteExportError } from '#archive-parser/archive/exportFailure.ts';
import { recoverActivationJournal } from './activationRecovery.ts';
import type { RestoreFileAccess } from './restoreFiles.ts';

const SOUND = async () => {};
const DAMAGED = async () => {
  throw new Error('damaged');
};
const KEY_STORE_SILENT = async () => {
  throw new CompleteExportError('activation_recovery_blocked');
};

const file = (name: string, hadLive?: boolean) => ({
  live: name,
  staging: `${name}.restore`,
  previous: `${name}.prev`,
  hadLive,
});

const journal = (members: object = {}) => ({
  format: 'corvanta.restore-activation',
  formatVersion: 1,
  library: file('library', true),
  audit: file('audit', true),
  ...members,
});
const UNTOLD = { library: file('library'), audit: file('audit') };
const WITHOUT_LEDGER = { audit: file('audit', false) };
const MOVED = ['audit', 'audit.prev', 'library', 'library.prev'];

function folderOf(names: readonly string[], text: string) {
  const found = new Map(names.map((name) => [name, name]));
  found.set('journal', text);
  const files: RestoreFileAccess = {
    exists: (path) => found.has(path),
    readText: (path) => found.get(path) ?? '',
    writeNewFile: (path, content) => void found.set(path, content),
    rename(from, to) {
      found.set(to, found.get(from) ?? '');
      found.delete(from);
    },
    remove: (path) => void found.delete(path),
    settleDatabase() {},
  };
  return { found, files };
}

test.each([
  ['no JSON', '{', MOVED, SOUND],
  ['another format', journal({ format: 'other' }), MOVED, SOUND],
  ['a later version', journal({ formatVersion: 2 }), MOVED, SOUND],
  ['no place for the ledger', journal({ audit: { live: 'audit' } }), MOVED, SOUND],
  ['a third library', journal(), [...MOVED, 'library.restore'], SOUND],
  ['a key store that does not answer', journal(), MOVED, KEY_STORE_SILENT],
  ['a lost library from before', journal(), ['audit', 'audit.prev', 'library'], DAMAGED],
  [
    'half of the files, by an old journal',
    journal(UNTOLD),
    ['audit', 'library', 'library.prev'],
    DAMAGED,
  ],
])('%s: nothing is touched, and the journal stays', async (_what, text, names, checkLiveFiles) => {
  const { found, files } = folderOf(names, typeof text === 'string' ? text : JSON.stringify(text));
  const before = [...found];
  expect(await recoverActivationJournal({ files, journalPath: 'journal', checkLiveFiles })).toBe(
    'blocked',
  );
  expect([...found]).toEqual(before);
});

test.each([
  ['goes back to the library from before', journal(), MOVED, ['audit.prev', 'library.prev']],
  ['by an old journal too', journal(UNTOLD), MOVED, ['audit.prev', 'library.prev']],
  [
    'leaves no ledger where there was none',
    journal(WITHOUT_LEDGER),
    ['audit', 'library', 'library.prev'],
    ['library.prev'],
  ],
])('a damaged library %s', async (_what, text, names, left) => {
  const { found, files } = folderOf(names, JSON.stringify(text));
  const services = { files, journalPath: 'journal', checkLiveFiles: DAMAGED };
  expect(await recoverActivationJournal(services)).toBe('rolled-back');
  expect([...found.values()].sort()).toEqual(left);
  expect([...found.keys()].sort()).toEqual(left.map((name) => name.replace('.prev', '')));
});
