import { expect, test } from 'vitest';
import { isPlainRecord, type JsonRecord } from '#engine/foundation/jsonValues.ts';
import { LIBRARY_META_KEYS, setMeta } from '../../sealedDatabase/libraryMeta.ts';
import { testLibrary } from '../testing/testLibrary.ts';
import { sealedSetting } from './sealedColumn.ts';

test('a damaged setting never reads as unset, and none is kept that no backup could hold', () => {
  const library = testLibrary();
  const key = LIBRARY_META_KEYS.firmProfile;
  const profile = sealedSetting<JsonRecord>(library, key, {
    read: (value) => (isPlainRecord(value) ? value : null),
    unreadable: 'unsupported firm profile',
    tooLong: 'firm profile exceeds cap',
  });
  expect(profile.get()).toBeNull();
  profile.set({ name: 'Firm' });
  expect(profile.get()).toEqual({ name: 'Firm' });
  expect(() => profile.set({ name: 'ü'.repeat(1_000_000) })).toThrow('firm profile exceeds cap');
  const deep = JSON.parse(`${'['.repeat(63)}${']'.repeat(63)}`);
  expect(() => profile.set({ deep })).toThrow('firm profile exceeds cap');
  expect(profile.get()).toEqual({ name: 'Firm' });

  setMeta(library, key, library.sealCiphertext('meta', key, 'value', '[]'));
  expect(() => profile.get()).toThrow('unsupported firm profile');
  setMeta(
    library,
    key,
    library.sealCiphertext('meta', LIBRARY_META_KEYS.backupSettings, 'value', '{}'),
  );
  expect(() => profile.get()).toThrow('ciphertext authentication failed');
});
