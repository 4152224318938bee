import { expect, test } from 'vitest';
import { openRecordBytes, sealRecordPlaintext, unsealRecordBytes } from './sealedRecord.ts';
import { FakeKeyStore } from './testing/fakeKeyStore.ts';

const RECORD = '{"name":"Zoë"}';
const fail = async () => {
  throw new Error('no');
};
const bytes = (text: string) => new Uint8Array(Buffer.from(text));

test.each<[string, Partial<FakeKeyStore>, string]>([
  ['fails', { seal: fail }, 'encrypt-failed'],
  ['hands back nothing', { seal: async () => bytes('') }, 'encrypt-failed'],
  ['hands the text back unsealed', { seal: async (text) => bytes(text) }, 'encrypt-failed'],
  ['cannot open what it sealed', { open: fail }, 'round-trip-failed'],
  [
    'opens it to another text',
    { open: async () => ({ text: '{}', shouldReEncrypt: false }) },
    'round-trip-failed',
  ],
])('nothing is sealed by a key store that %s', async (_case, traits, reason) => {
  const keyStore = Object.assign(new FakeKeyStore(), traits);
  expect(await sealRecordPlaintext(keyStore, RECORD)).toEqual({ ok: false, reason });
});

test.each([RECORD, '[{"name":"Zoë"}]'])('%s never lies on the disk as it is', async (record) => {
  const keyStore = new FakeKeyStore();
  keyStore.seal = async (text) => bytes(text);
  keyStore.open = async (sealed) => ({
    text: Buffer.from(sealed).toString(),
    shouldReEncrypt: false,
  });
  const refusal = { ok: false, reason: 'encrypt-failed' };
  expect(await sealRecordPlaintext(keyStore, record)).toEqual(refusal);
});

test('opens what was sealed, and what dates from before the sealing', async () => {
  const keyStore = new FakeKeyStore();
  const record = await sealRecordPlaintext(keyStore, RECORD);
  const sealed = record.ok ? record.sealed : bytes('');
  const opened = { kind: 'sealed', plaintext: RECORD };
  expect(await openRecordBytes(keyStore, sealed)).toEqual({ ...opened, shouldReEncrypt: false });
  keyStore.keyVersion += 1;
  expect(await openRecordBytes(keyStore, sealed)).toEqual({ ...opened, shouldReEncrypt: true });

  for (const plaintext of [RECORD, '[]']) {
    const old = { kind: 'plaintext', plaintext };
    expect(await openRecordBytes(keyStore, bytes(plaintext))).toEqual(old);
  }
  expect(await openRecordBytes(keyStore, bytes(''))).toEqual({ kind: 'empty' });
  expect(await openRecordBytes(keyStore, bytes('damaged'))).toEqual({ kind: 'undecryptable' });
});

test('a key store that opens bytes to something else than a text has not opened them', async () => {
  const keyStore = new FakeKeyStore();
  keyStore.open = async () => ({ text: bytes(RECORD), shouldReEncrypt: false }) as never;
  const refusal = { ok: false, reason: 'invalid-plaintext' };
  expect(await unsealRecordBytes(keyStore, bytes('sealed'))).toEqual(refusal);
});
