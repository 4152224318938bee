/*
 * Values go through `writeMessage` and `readMessage` and must come back strictly equal, which
 * tells an absent member from a null one and -0 from 0. What cannot survive the trip must be
 * refused when it is written.
 */
import { expect, test } from 'vitest';
import { readMessage, writeMessage } from './messageText.ts';

test.each([
  ['nothing', undefined],
  ['null', null],
  ['a text with a lone surrogate', 'a\ud800"\n\u2028'],
  ['bytes', new Uint8Array([0, 255, 7])],
  ['numbers', [0, -0, 1e300, Number.NaN, -Infinity]],
  ['absent and null members apart', { a: undefined, b: null, c: [undefined, null] }],
  ['a member named like the prototype', JSON.parse('{"__proto__":{"x":1},"y":[]}')],
])('carries %s', (_name, value) => {
  const copy = readMessage(writeMessage(value));
  expect(copy).toStrictEqual(value);
});

// `JSON.stringify` would leave `a` out, and adding it again later would put it last.
test('keeps the order of members around an absent one', () => {
  const copy = readMessage(writeMessage({ b: 1, a: undefined, c: 2 })) as object;
  expect(Object.keys(copy)).toEqual(['b', 'a', 'c']);
});

test.each([
  ['a date', new Date(0)],
  ['a map', { at: new Map() }],
  ['a function', () => 1],
  ['a big integer', 1n],
  ['a symbol', [Symbol('x')]],
])('refuses %s, which a copy would change', (_name, value) => {
  expect(() => writeMessage(value)).toThrow(/cannot carry/);
});

// `__proto__` is inherited by the empty object, not its own member, so the walk stops there with a
// TypeError.
test('a forged place cannot reach the prototype that all objects share', () => {
  const forged = '{"value":{},"specials":[[["__proto__","polluted"],"number","1"]]}';
  expect(() => readMessage(forged)).toThrow(TypeError);
  expect(Object.hasOwn(Object.prototype, 'polluted')).toBe(false);
});
