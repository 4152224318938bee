/**
 * One text for one JSON value, whatever the order of its members. Fingerprints are stored, so this
 * text must never change.
 */
export function canonicalScenarioJson(value: unknown): string {
  return value === undefined ? 'undefined' : canonicalText(value, STRICT);
}

/**
 * The same for documents that nobody has tested yet: it refuses nothing, and tells a member that is
 * there without a value from one that is not there.
 */
export function canonicalStoredJson(value: unknown): string {
  return canonicalText(value, LENIENT);
}

interface Dialect {
  readonly keepsAbsentMembers: boolean;
  readonly scalarText: (value: unknown) => string;
}

const STRICT: Dialect = { keepsAbsentMembers: false, scalarText: strictScalarText };

const LENIENT: Dialect = {
  keepsAbsentMembers: true,
  scalarText: (value) => JSON.stringify(value) ?? 'undefined',
};

interface OpenContainer {
  /** Null for a list. */
  readonly names: readonly string[] | null;
  readonly values: readonly unknown[];
  next: number;
}

function canonicalText(value: unknown, { keepsAbsentMembers, scalarText }: Dialect): string {
  let text = '';
  // A list of open containers in place of recursion: a scenario may nest deeper than the call stack.
  const open: OpenContainer[] = [];
  let current = value;
  for (;;) {
    if (typeof current === 'object' && current !== null) {
      const container = openContainer(current, keepsAbsentMembers);
      open.push(container);
      text += container.names === null ? '[' : '{';
    } else {
      text += scalarText(current);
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

function openContainer(value: object, keepsAbsentMembers: boolean): OpenContainer {
  if (Array.isArray(value)) {
    const items = keepsAbsentMembers ? value : value.map((item: unknown) => item ?? null);
    return { names: null, values: items, next: 0 };
  }
  const members = Object.entries(value)
    .filter(([, member]) => keepsAbsentMembers || member !== undefined)
    .sort(([a], [b]) => (a < b ? -1 : 1));
  return {
    names: members.map(([name]) => name),
    values: members.map(([, member]) => member),
    next: 0,
  };
}

function strictScalarText(value: unknown): string {
  if (typeof value === 'number' && !Number.isFinite(value)) {
    throw new Error('scenario JSON cannot contain a non-finite number');
  }
  const text = JSON.stringify(value);
  if (text === undefined) throw new Error('scenario JSON contains a non-JSON value');
  return text;
}
