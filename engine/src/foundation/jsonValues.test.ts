import { describe, expect, it } from 'vitest';
import { cloneJson, isPlainRecord } from './jsonValues.ts';

it('knows a record from what only looks like one', () => {
  expect([{}, Object.create(null), JSON.parse('{"__proto__":[]}')].every(isPlainRecord)).toBe(true);
  expect([null, [], 'a', new Date(), new Map(), new (class {})()].some(isPlainRecord)).toBe(false);
});

describe('a copy', () => {
  it('shares nothing with its original', () => {
    const original = { list: [{ a: 1 }, [2]], record: { b: { c: null } } };
    const copy = cloneJson(original);
    expect(copy).toStrictEqual(original);
    copy.list.length = 0;
    Object.assign(copy.record.b, { c: 3 });
    expect(original).toEqual({ list: [{ a: 1 }, [2]], record: { b: { c: null } } });
  });

  it('keeps a member without a value, by which a scenario takes something away', () => {
    const original = [{ a: undefined, b: 1 }, undefined];
    expect(cloneJson(original)).toStrictEqual(original);
  });

  it('touches no prototype', () => {
    const hostile = JSON.parse('{"__proto__":{"polluted":{"yes":true}}}');
    const copy = cloneJson(hostile);
    expect(Object.getPrototypeOf(copy)).toBe(Object.prototype);
    expect(JSON.stringify(copy)).toBe(JSON.stringify(hostile));
  });

  it('knows no limit of depth', () => {
    let copy = cloneJson(JSON.parse(`${'[{"a":'.repeat(100_000)}1${'}]'.repeat(100_000)}`));
    for (let level = 0; level < 100_000; level += 1) copy = copy[0].a;
    expect(copy).toBe(1);
  });
});
