import { generateKeyPairSync } from 'node:crypto';
import { describe, expect, test } from 'vitest';
import {
  DENY_TYP,
  decodeBase64Url,
  MANIFEST_TYP,
  MAX_JWS_BYTES,
  trustedKeysFromUnknown,
  verifyJws,
} from './jws.ts';
import { signatureOf, signed, TEST_KEY } from './testing/testFeed.ts';

const payload = Buffer.from('{"a":1}').toString('base64url');
const header = { alg: 'PS256', kid: TEST_KEY.kid, typ: MANIFEST_TYP };
const good = signatureOf(payload, header);
const withHeader = (changes: object) => signatureOf(payload, { ...header, ...changes });

function verified(document: unknown, trustedKeys = [TEST_KEY]): string {
  const text = typeof document === 'string' ? document : JSON.stringify(document);
  const result = verifyJws(text, { trustedKeys, expectedTyp: MANIFEST_TYP });
  return result.ok ? Buffer.from(result.payloadBytes).toString() : result.reason;
}

test.each<[string, unknown, string]>([
  ['signed as it should be', { payload, signatures: [good] }, '{"a":1}'],
  [
    'signed by somebody else too',
    { payload, signatures: [withHeader({ kid: 'x' }), good] },
    '{"a":1}',
  ],
  [
    'with an unprotected header',
    { payload, signatures: [good], header: {} },
    'unknown-top-level-key',
  ],
  ['without signatures', { payload }, 'malformed-json'],
  ['with an empty list of signatures', { payload, signatures: [] }, 'malformed-json'],
  ['that is a list', [payload], 'malformed-json'],
  ['that is no JSON', 'payload', 'malformed-json'],
  ['with padding', { payload: `${payload}==`, signatures: [good] }, 'malformed-base64url'],
  [
    'with a bad signature text behind a stranger',
    { payload, signatures: [withHeader({ kid: 'x' }), { ...good, signature: '+' }] },
    'malformed-base64url',
  ],
  ['of another type', { payload, signatures: [withHeader({ typ: DENY_TYP })] }, 'typ-mismatch'],
  ['of no type', { payload, signatures: [withHeader({ typ: 'JWT' })] }, 'typ-mismatch'],
  [
    'by another algorithm',
    { payload, signatures: [withHeader({ kid: 'x' }), withHeader({ alg: 'none' })] },
    'unknown-alg',
  ],
  ['by a stranger', { payload, signatures: [withHeader({ kid: 'x' })] }, 'unknown-kid'],
  [
    'with more in its protected header',
    { payload, signatures: [withHeader({ crit: [] })] },
    'unknown-protected-header-key',
  ],
  [
    'with more beside its signature',
    { payload, signatures: [{ ...good, header: {} }] },
    'unknown-protected-header-key',
  ],
  [
    'with a signature of other content',
    { payload: 'eyJhIjoyfQ', signatures: [good] },
    'signature-invalid',
  ],
  ['as long as may be', `{${' '.repeat(MAX_JWS_BYTES - 2)}}`, 'malformed-json'],
  ['that is a byte longer', `{${' '.repeat(MAX_JWS_BYTES - 1)}}`, 'oversized'],
])('a document %s', (_, document, result) => {
  expect(verified(document)).toBe(result);
});

test('without a key nothing is believed', () => {
  expect(verified(signed({ a: 1 }, MANIFEST_TYP), [])).toBe('empty-key-set');
});

test.each([
  ['AQ', [1]],
  ['AR', undefined],
  ['A', undefined],
  ['AQ==', undefined],
  ['a+b/', undefined],
  ['', undefined],
  [null, undefined],
])('%j is read as %j', (text, bytes) => {
  expect(decodeBase64Url(text) && [...(decodeBase64Url(text) ?? [])]).toEqual(bytes);
});

describe('a key set', () => {
  const pemOf = (type: 'rsa' | 'rsa-pss', modulusLength: number) =>
    generateKeyPairSync(type as 'rsa', { modulusLength })
      .publicKey.export({ type: 'spki', format: 'pem' })
      .toString();

  test('gives its plain RSA keys of enough bits', () => {
    const keys = [
      { ...TEST_KEY, note: 'dropped' },
      { kid: ' ', spkiPem: TEST_KEY.spkiPem },
      { kid: 'short', spkiPem: pemOf('rsa', 2048) },
      { kid: 'pss', spkiPem: pemOf('rsa-pss', 3072) },
      { kid: 'text', spkiPem: 'no key' },
      null,
    ];
    expect(trustedKeysFromUnknown({ keys })).toEqual([TEST_KEY]);
    for (const none of [null, [], { keys: {} }]) expect(trustedKeysFromUnknown(none)).toEqual([]);
  });
});
