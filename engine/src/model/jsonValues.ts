export type JsonRecord = Record<string, unknown>;

export function isPlainRecord(value: unknown): value is JsonRecord {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** The record's own member; undefined for what a record only inherits. */
export function ownMember(record: JsonRecord, name: string): unknown {
  return Object.hasOwn(record, name) ? record[name] : undefined;
}

/** An independent copy of a JSON value, however deep: stored scenarios have no limit. */
export function cloneJson<Value>(value: Value): Value {
  const root = { value: copyOneLevel(value) };
  const open: JsonRecord[] = [root];
  for (const container of open) {
    for (const name of Object.keys(container)) {
      const member = container[name];
      if (typeof member !== 'object' || member === null) continue;
      const copy = copyOneLevel(member) as JsonRecord;
      container[name] = copy;
      open.push(copy);
    }
  }
  return root.value;
}

function copyOneLevel<Value>(value: Value): Value {
  if (Array.isArray(value)) return [...value] as Value;
  return isPlainRecord(value) ? { ...value } : value;
}

/** A member that is text, else the empty text. */
export function stringField(record: JsonRecord, name: string): string {
  const value = ownMember(record, name);
  return typeof value === 'string' ? value : '';
}
