import { isJsonScalar, isPlainRecord, type JsonRecord } from './jsonValues.ts';

/**
 * The JSON text of a value with sorted member names, so that equal values have equal texts. Stored
 * fingerprints are made from it, so it must never change. Throws if the value contains anything
 * other than JSON or undefined.
 */
export function canonicalScenarioJson(value: unknown): string {
  return value === undefined ? 'undefined' : canonicalText(value, STRICT);
}

/**
 * Like `canonicalScenarioJson`, for documents that have not been validated: it does not throw for a
 * value that JSON lacks, and a member that is undefined differs from one that is absent.
 */
export function canonicalStoredJson(value: unknown): string {
  return canonicalText(value, LENIENT);
}

/**
 * Like `canonicalScenarioJson`, for stored records and their digests: it writes null where that
 * function throws.
 */
export function canonicalJson(value: unknown): string {
  return canonicalText(value, RECORDS);
}

export function isSameJson(a: unknown, b: unknown): boolean {
  return a === b || canonicalScenarioJson(a) === canonicalScenarioJson(b);
}

interface Dialect {
  readonly namesIn: (record: JsonRecord) => string[];
  /** The text of a value that JSON does not have. */
  readonly otherText: (value: unknown) => string;
}

const STRICT: Dialect = {
  namesIn: (record) => Object.keys(record).filter((name) => record[name] !== undefined),
  otherText: (value) => {
    // Only an item of a list can be undefined here.
    if (value === undefined) return 'null';
    throw new Error(
      typeof value === 'number'
        ? 'scenario JSON cannot contain a non-finite number'
        : 'scenario JSON contains a non-JSON value',
    );
  },
};

const RECORDS: Dialect = { namesIn: STRICT.namesIn, otherText: () => 'null' };

const LENIENT: Dialect = {
  namesIn: Object.keys,
  otherText: (value) => (value === undefined ? 'undefined' : 'null'),
};

interface OpenContainer {
  /** Null for a list. */
  readonly names: readonly string[] | null;
  readonly values: readonly unknown[];
  next: number;
}

function canonicalText(value: unknown, { namesIn, otherText }: Dialect): string {
  let text = '';
  // A list of open containers in place of recursion: a scenario may nest deeper than the call
  // stack.
  const open: OpenContainer[] = [];
  let current = value;
  for (;;) {
    if (Array.isArray(current)) {
      open.push({ names: null, values: current, next: 0 });
      text += '[';
    } else if (isPlainRecord(current)) {
      const record = current;
      const names = namesIn(record).sort();
      open.push({ names, values: names.map((name) => record[name]), next: 0 });
      text += '{';
    } else {
      text += isJsonScalar(current) ? JSON.stringify(current) : otherText(current);
    }
    let container = open.at(-1);
    while (container !== undefined && container.next === container.values.length) {
      text += container.names === null ? ']' : '}';
      open.pop();
      container = open.at(-1);
    }
    if (container === undefined) return text;
    if (container.next > 0) text += ',';
    if (container.names !== null) text += `${JSON.stringify(container.names[container.next])}:`;
    current = container.values[container.next];
    container.next += 1;
  }
}
