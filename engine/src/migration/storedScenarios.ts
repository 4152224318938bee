import { isPlainRecord, type JsonRecord } from '../foundation/jsonValues.ts';

/**
 * Returns the list with its items changed. If no item changes, it returns the list itself, so that
 * callers can compare by identity.
 */
export function mapUnlessSame<Item>(
  list: readonly Item[],
  change: (item: Item) => Item,
): readonly Item[] {
  const changed = list.map(change);
  return changed.some((item, index) => item !== list[index]) ? changed : list;
}

/** A stored plan's scenarios with their patches changed, as far as they can be read. */
export function mapScenarioPatches(
  scenarios: unknown,
  change: (patch: JsonRecord) => JsonRecord,
): unknown {
  if (!Array.isArray(scenarios)) return scenarios;
  return mapUnlessSame<unknown>(scenarios, (scenario) => {
    if (!isPlainRecord(scenario) || !isPlainRecord(scenario['patch'])) return scenario;
    const patch = change(scenario['patch']);
    return patch === scenario['patch'] ? scenario : { ...scenario, patch };
  });
}

/**
 * The patch with its operations changed one by one. Operations that are not records stay as they
 * are.
 */
export function mapOperations(
  patch: JsonRecord,
  operations: readonly unknown[],
  change: (operation: JsonRecord) => JsonRecord,
): JsonRecord {
  const changed = mapUnlessSame(operations, (operation) =>
    isPlainRecord(operation) ? change(operation) : operation,
  );
  return changed === operations ? patch : { ...patch, operations: changed };
}

/**
 * The operation with its `value` and the value in its `before` changed. `changeReplaced` is for
 * `before`.
 */
export function mapOperationValues(
  operation: JsonRecord,
  change: (value: unknown) => unknown,
  changeReplaced = change,
): JsonRecord {
  const written = Object.hasOwn(operation, 'value')
    ? withMember(operation, 'value', change(operation['value']))
    : operation;
  const before = presentBefore(operation);
  if (before === null) return written;
  return withMember(
    written,
    'before',
    withMember(before, 'value', changeReplaced(before['value'])),
  );
}

/**
 * The `before` of an operation. Null if there was no value at its path, or if it cannot be read.
 */
export function presentBefore(operation: JsonRecord): JsonRecord | null {
  const { before } = operation;
  return isPlainRecord(before) && before['present'] === true ? before : null;
}

/** The record with one member replaced, or the record itself if it holds that value already. */
export function withMember(record: JsonRecord, name: string, value: unknown): JsonRecord {
  return record[name] === value ? record : { ...record, [name]: value };
}
