import { isPlainRecord, type JsonRecord } from '../foundation/jsonValues.ts';

/** The list with its items changed; the list itself where none does, which callers tell by identity. */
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

/** A patch's operations changed one by one; what is no record passes. */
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

/** An operation with what it writes, and what it replaces, changed; alike where one change is given. */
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

/** The state that an operation replaces, where something stood there. */
export function presentBefore(operation: JsonRecord): JsonRecord | null {
  const { before } = operation;
  return isPlainRecord(before) && before['present'] === true ? before : null;
}

/** The record with one member replaced; the record itself where it holds that value. */
export function withMember(record: JsonRecord, name: string, value: unknown): JsonRecord {
  return record[name] === value ? record : { ...record, [name]: value };
}
