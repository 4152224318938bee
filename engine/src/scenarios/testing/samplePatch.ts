/** A patch of the sample plan with these operations. The members in `replaced` override its own. */
export function samplePatch(operations: readonly unknown[], replaced: object = {}) {
  return {
    kind: 'corvanta.scenario-patch',
    version: 1,
    base: { planId: 'plan', planSchemaVersion: 7, snapshotHash: 'fnv1a64:0123456789abcdef' },
    title: 'A variant',
    rationale: null,
    createdAtIso: '2026-07-01T12:00:00.000Z',
    actor: { kind: 'user' },
    operations,
    ...replaced,
  };
}

/** An operation that sets a value. `replaced` is the value that was there before, if any. */
export function set(path: string, value: unknown, ...replaced: readonly unknown[]) {
  return { op: 'set', path, before: state(...replaced), value };
}

export function remove(path: string, ...replaced: readonly unknown[]) {
  return { op: 'remove', path, before: state(...replaced) };
}

/** Nests a value inside `depth` records. */
export function nested(depth: number, leaf: unknown, name = 'a'): unknown {
  let value = leaf;
  for (let level = 0; level < depth; level += 1) value = { [name]: value };
  return value;
}

function state(...values: readonly unknown[]) {
  return values.length === 0 ? { present: false } : { present: true, value: values[0] };
}
