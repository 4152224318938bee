export type JsonRecord = Record<string, unknown>;

/** Whether a value is a record as JSON has them: no list, no date, no instance of a class. */
export function isPlainRecord(value: unknown): value is JsonRecord {
  if (typeof value !== 'object' || value === null) return false;
  const prototype: unknown = Object.getPrototypeOf(value);
  return prototype === null || Object.getPrototypeOf(prototype) === null;
}

export function isJsonScalar(value: unknown): value is string | number | boolean | null {
  if (typeof value === 'number') return Number.isFinite(value);
  return typeof value === 'string' || typeof value === 'boolean' || value === null;
}

export function isTextList(value: unknown): value is string[] {
  return Array.isArray(value) && value.every((item) => typeof item === 'string');
}

/** The record's own member; undefined for what a record only inherits. */
export function ownMember(record: JsonRecord, name: string): unknown {
  return Object.hasOwn(record, name) ? record[name] : undefined;
}

/**
 * An independent copy of a JSON value. Works at any depth, because stored scenarios may be nested
 * deeper than the call stack.
 */
export function cloneJson<Value>(value: Value): Value {
  const root = { value };
  const copies: JsonRecord[] = [root];
  for (const copy of copies) {
    for (const name of Object.keys(copy)) {
      const member = copy[name];
      if (!Array.isArray(member) && !isPlainRecord(member)) continue;
      const inner = Array.isArray(member) ? [...member] : { ...member };
      copy[name] = inner;
      copies.push(inner as JsonRecord);
    }
  }
  return root.value;
}

/** A member that is text, else the empty text. */
export function stringField(record: JsonRecord, name: string): string {
  const value = ownMember(record, name);
  return typeof value === 'string' ? value : '';
}
