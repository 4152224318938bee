import { describe, expect, it } from 'vitest';
import { isScenarioPatchEnvelope, parseScenarioPatch } from './contract.ts';
import { nested, remove, samplePatch, set } from './testing/samplePatch.ts';

const issuesOf = (input: unknown) => {
  const parse = parseScenarioPatch(input);
  return parse.ok ? [] : parse.issues;
};

describe('a scenario patch', () => {
  it('is read with its operations in the order of their paths', () => {
    const state = set('/household/state', 'OH', 'KY');
    const moves = remove('/household/stateMoves', []);
    const accounts = set('/accounts', [], [{ id: 'a' }]);
    const { operations, ...envelope } = samplePatch([moves, state, accounts]);
    // `/household/state` and `/household/stateMoves` do not overlap.
    const patch = { ...envelope, operations: [accounts, state, moves] };
    const parse = parseScenarioPatch({ operations, ...envelope });
    expect(JSON.stringify(parse)).toBe(JSON.stringify({ ok: true, patch }));
  });

  it.each([
    [['/household/state', '/household'], ['"/household" and "/household/state"']],
    [
      ['/insurance', '/assumptions/x', '/insurance', '/assumptions/x'],
      ['"/assumptions/x" and "/assumptions/x"', '"/insurance" and "/insurance"'],
    ],
  ])('is refused with edits that overlap: %j', (paths, pairs) => {
    expect(issuesOf(samplePatch(paths.map((path) => set(path, 1))))).toEqual(
      pairs.map((pair) => `operations overlap at ${pair}`),
    );
  });

  it.each<[object, RegExp]>([
    [{ note: '' }, /^\(root\): Unrecognized key/],
    [{ version: 2 }, /^version: /],
    [{ rationale: undefined }, /^rationale: /],
    [{ rationale: '' }, /^rationale: /],
    [{ actor: { kind: 'robot' } }, /^actor.kind: /],
    [{ actor: { kind: 'advisor', id: '' } }, /^actor.id: /],
    [{ createdAtIso: '2026-07-01T12:00:00' }, /^createdAtIso: /],
    [
      { base: { planId: 'p', planSchemaVersion: 7, snapshotHash: 'fnv1a64:0123456789ABCDEF' } },
      /^base.snapshotHash: /,
    ],
    [
      { operations: [set('/name', 1)] },
      /^operations.0.path: expected a safe RFC 6901 pointer below an editable plan root$/,
    ],
    [{ operations: [remove('/incomeFloor')] }, /^operations.0.before.present: /],
    [
      { operations: [{ ...remove('/incomeFloor', 1), value: 1 }] },
      /^operations.0: Unrecognized key/,
    ],
    [
      { operations: [{ op: 'set', path: '/insurance', before: { present: false } }] },
      /^operations.0.value: /,
    ],
  ])('is refused with %j', (replaced, issue) => {
    expect(issuesOf(samplePatch([], replaced))[0]).toMatch(issue);
  });

  it('is refused with values that a file cannot hold, or that reach into a prototype', () => {
    const value = JSON.parse('[{"b":{"constructor":1}},{"__proto__":{"toString":[]}}]');
    const operation = set('/household', [...value, { a: Number.NaN, b: new Date() }]);
    expect(issuesOf(samplePatch([operation]))).toEqual([
      'operations.0.value.0.b.constructor: reserved object key "constructor"',
      'operations.0.value.1.__proto__: reserved object key "__proto__"',
      'operations.0.value.1.__proto__.toString: reserved object key "toString"',
      'operations.0.value.2.a: Invalid input',
      'operations.0.value.2.b: Invalid input',
    ]);
  });

  it('may nest without limit', () => {
    expect(issuesOf(samplePatch([set('/household', nested(100_000, 1))]))).toEqual([]);
    const hostile = nested(100_000, 1, 'constructor');
    expect(issuesOf(samplePatch([set('/household', hostile)]))[0]).toBe(
      'operations.0.value.constructor: reserved object key "constructor"',
    );
  });

  it.each([undefined, null, 3, 'text', [], {}])('is not %j', (input) => {
    expect(issuesOf(input)).not.toEqual([]);
  });
});

it.each<[unknown, boolean]>([
  [{ kind: 42 }, true],
  [{ base: 1, operations: 1, version: 1 }, true],
  [{ base: 1, operations: 1, actor: 1 }, true],
  [{ base: 1, operations: 1 }, false],
  [{ version: 1, actor: 1, operations: 1 }, false],
  [{ household: { state: 'OH' } }, false],
  [[samplePatch([])], false],
  [null, false],
])('%j is an envelope: %s', (input, expected) => {
  expect(isScenarioPatchEnvelope(input)).toBe(expected);
});
