import { describe, expect, it } from 'vitest';
import { canonicalJson, canonicalScenarioJson, canonicalStoredJson } from './canonicalJson.ts';

describe('the canonical text of a value', () => {
  it.each([
    [{ b: 1, a: 2, B: 3, é: 4, 10: 5, 9: 6 }, '{"10":5,"9":6,"B":3,"a":2,"b":1,"é":4}'],
    [{ a: undefined, b: [undefined, null, true] }, '{"b":[null,null,true]}'],
    [[[], {}, [{ a: [1, { b: 2 }] }, 3]], '[[],{},[{"a":[1,{"b":2}]},3]]'],
    [
      [-0, 0.1, 1e-6, 1e-7, 1.5e-7, 1e20, 1e21],
      '[0,0.1,0.000001,1e-7,1.5e-7,100000000000000000000,1e+21]',
    ],
    [999999999999999900000, '999999999999999900000'],
    ['"\\/\b\t\n\f\r\u0001\u007fé\u2028', '"\\"\\\\/\\b\\t\\n\\f\\r\\u0001\u007fé\u2028"'],
    ['😀\ud800', '"😀\\ud800"'],
    [undefined, 'undefined'],
    [null, 'null'],
  ])('%j', (value, text) => {
    expect(canonicalScenarioJson(value)).toBe(text);
  });

  it('is refused for what a file cannot hold', () => {
    const nonFinite = 'scenario JSON cannot contain a non-finite number';
    const nonJson = 'scenario JSON contains a non-JSON value';
    expect(() => canonicalScenarioJson([{ a: Number.NaN }])).toThrow(nonFinite);
    for (const value of [1n, () => 1, Symbol('a'), new Date(0), new Map()]) {
      expect(() => canonicalScenarioJson({ value })).toThrow(nonJson);
    }
  });

  it('knows no limit of depth', () => {
    const deep = JSON.parse(`${'[{"a":'.repeat(100_000)}1${'}]'.repeat(100_000)}`);
    expect(canonicalScenarioJson(deep)).toHaveLength(100_000 * 8 + 1);
  });
});

it('tells stored values apart that no file can hold, and refuses none', () => {
  const texts = [{}, { a: undefined }, { a: null }, [undefined], [null], 'undefined'].map(
    canonicalStoredJson,
  );
  expect(new Set(texts).size).toBe(texts.length);
  expect(canonicalStoredJson({ b: [Number.NaN, 1n], a: 'x' })).toBe('{"a":"x","b":[null,null]}');
});

it('writes a record for its digest, with null for what JSON does not know', () => {
  const record = {
    b: Number.NaN,
    a: [undefined, -0, new Date(0)],
    c: undefined,
    10: 1,
    9: 2,
    Z: 3,
  };
  expect(canonicalJson(record)).toBe('{"10":1,"9":2,"Z":3,"a":[null,0,null],"b":null}');
  expect(canonicalJson(JSON.parse('{"__proto__":1}'))).toBe('{"__proto__":1}');
});
