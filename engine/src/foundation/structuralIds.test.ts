import * as sha2 from '@noble/hashes/sha2.js';
import { describe, expect, test, vi } from 'vitest';
import {
  DIGEST_CACHE_MAX_ENTRIES,
  DIGEST_CACHE_MAX_PAYLOAD_LENGTH,
  deriveActionStructuralId,
  STRUCTURAL_PARTS_ERROR,
  sha256,
  utf8Bytes,
} from './structuralIds.ts';

vi.mock('@noble/hashes/sha2.js', { spy: true });

const idOfText = (text: string) => `evidence:${sha256(text)}`;

test.each([
  ['', 'e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855'],
  ['abc', 'ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad'],
])('the digest of %j is the published one', (text, digest) => {
  expect(sha256(text)).toBe(digest);
});

test('text becomes UTF-8, an unpaired surrogate its own three bytes', () => {
  const text = 'aé€😀\u0000\u07ff\uffff';
  expect([...utf8Bytes(text)]).toEqual([...new TextEncoder().encode(text)]);
  expect([...utf8Bytes('\ud800a\udc00')]).toEqual([0xed, 0xa0, 0x80, 0x61, 0xed, 0xb0, 0x80]);
});

const shared = { cents: 5 };

test.each<[unknown, string]>([
  [[1, 'a', null, true], '[1,"a",null,true]'],
  [{ b: 0, a: [] }, '{"b":0,"a":[]}'],
  [
    Object.fromEntries([
      ['2', 2],
      ['b', 0],
      ['1', 1],
    ]),
    '{"1":1,"2":2,"b":0}',
  ],
  [[1e21, 1.5e-7, 0.000001, 1e20, -2.5], '[1e+21,1.5e-7,0.000001,100000000000000000000,-2.5]'],
  ['"\\/\n\u0001\ud800\u2028é', '"\\"\\\\/\\n\\u0001\\ud800\u2028é"'],
  [[shared, shared], '[{"cents":5},{"cents":5}]'],
  [JSON.parse('{"__proto__":{"a":1}}'), '{"__proto__":{"a":1}}'],
  [{ toJSON: 'a text' }, '{"toJSON":"a text"}'],
  [Object.assign(Object.create(null), { a: 1 }), '{"a":1}'],
])('an id digests the canonical text (%#)', (parts, text) => {
  expect(deriveActionStructuralId('evidence', parts)).toBe(idOfText(text));
});

test.each([' ', '', 'a:b'])('%j is no prefix', (prefix) => {
  expect(() => deriveActionStructuralId(prefix, undefined)).toThrow(
    new TypeError('Structural ID prefix must be nonblank and contain no colon'),
  );
});

describe('parts whose text would not hold all that they hold are refused', () => {
  const cycle: Record<string, unknown> = { cents: 1 };
  cycle['inner'] = [cycle];
  let deep: unknown = 0;
  for (let depth = 0; depth < 1e5; depth += 1) deep = [deep];

  test.each<[string, unknown]>([
    ['negative zero', -0],
    ['not a number', Number.NaN],
    ['infinity', Number.NEGATIVE_INFINITY],
    ['an absent value', undefined],
    ['an absent member', { a: undefined }],
    ['a function', () => 1],
    ['a big integer', 1n],
    ['a symbol', Symbol('a')],
    ['a hole', new Array(1)],
    ['a list with a further member', Object.assign([1], { note: 1 })],
    ['a list with a hidden member', Object.defineProperty([1], 'note', { value: 1 })],
    ['a computed element', Object.defineProperty([1], 0, { get: () => 1 })],
    [
      'a computed member',
      {
        get a() {
          return 1;
        },
      },
    ],
    ['a hidden member', Object.defineProperty({}, 'a', { value: 1 })],
    ['a symbol key', { [Symbol('a')]: 1 }],
    ['a list with a symbol key', Object.assign([1], { [Symbol('a')]: 1 })],
    ['a date', new Date(0)],
    ['a map', new Map()],
    ['a boxed text', new String('a')],
    [
      'an instance',
      new (class {
        a = 1;
      })(),
    ],
    ['an instance of a list', new (class extends Array {})()],
    ['a writer of its own', { toJSON: () => 1 }],
    ['a cycle', cycle],
    ['parts deeper than the stack', deep],
  ])('%s', (_, parts) => {
    expect(() => deriveActionStructuralId('evidence', [parts])).toThrow(
      new TypeError(STRUCTURAL_PARTS_ERROR),
    );
  });
});

describe('digests are kept', () => {
  const digest = vi.mocked(sha2.sha256);
  /** How often an id of these parts is hashed when it is asked for twice. */
  const hashings = (parts: unknown) => {
    digest.mockClear();
    expect(deriveActionStructuralId('a', parts)).toBe(deriveActionStructuralId('a', parts));
    return digest.mock.calls.length;
  };

  test('for texts of ordinary length', () => {
    const quotes = 2;
    expect(hashings('x'.repeat(DIGEST_CACHE_MAX_PAYLOAD_LENGTH - quotes))).toBe(1);
    expect(hashings('x'.repeat(DIGEST_CACHE_MAX_PAYLOAD_LENGTH - quotes + 1))).toBe(2);
  });

  test('until there are too many', () => {
    hashings('first');
    expect(hashings('first')).toBe(0);
    for (let entry = 0; entry < DIGEST_CACHE_MAX_ENTRIES; entry += 1) {
      deriveActionStructuralId('a', entry);
    }
    expect(hashings('first')).toBe(1);
  });
});
