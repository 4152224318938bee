import {
  CRASH_EVENT_CODES,
  CRASH_EVENT_FIELD_POLICIES,
  type CrashEventCode,
  type FieldPolicies,
  type FieldPolicy,
} from './eventPolicies.ts';

type FieldValue = string | number | boolean;
type Fields = Record<string, FieldValue>;

const CRASH_EVENT_CODE_SET: ReadonlySet<string> = new Set(CRASH_EVENT_CODES);

/**
 * Returns one line of the crash log. Of `detail`, it contains only the fields and values that
 * `CRASH_EVENT_FIELD_POLICIES` allows for the event.
 */
export function formatCrashEntry(event: string, detail: unknown, now: Date): string {
  return `${JSON.stringify({ at: now.toISOString(), ...normalizeEntry(event, detail) })}\n`;
}

/** Returns the same line as `formatCrashEntry`, but without the time, for standard error. */
export function formatDiagnosticStderr(event: CrashEventCode, detail?: unknown): string {
  return `${JSON.stringify(normalizeEntry(event, detail))}\n`;
}

function normalizeEntry(event: string, detail: unknown): { event: CrashEventCode; fields: Fields } {
  const code = normalizeEvent(event);
  return { event: code, fields: normalizeFields(code, detail) };
}

/**
 * Replaces an unknown event by `diagnostic-contract-violation`. The log then shows the mistake, but
 * not the text, which may be private.
 */
export function normalizeEvent(event: string): CrashEventCode {
  return CRASH_EVENT_CODE_SET.has(event)
    ? (event as CrashEventCode)
    : 'diagnostic-contract-violation';
}

export function normalizeFields(event: CrashEventCode, detail: unknown): Fields {
  if (event === 'diagnostic-contract-violation') return maximalFields(event);
  if (typeof detail !== 'object' || detail === null) return {};
  const fields: Fields = {};
  for (const [name, policy] of Object.entries(policiesOf(event))) {
    const value = normalizeField(Object.getOwnPropertyDescriptor(detail, name)?.value, policy);
    if (value !== undefined) fields[name] = value;
  }
  return fields;
}

export function normalizeField(value: unknown, policy: FieldPolicy): FieldValue | undefined {
  if (policy.kind === 'boolean') return typeof value === 'boolean' ? value : undefined;
  if (policy.kind === 'integer') {
    if (typeof value !== 'number' || !Number.isFinite(value)) return undefined;
    const whole = Math.trunc(value);
    return whole >= policy.min && whole <= policy.max ? whole : undefined;
  }
  if (value === undefined) return undefined;
  return typeof value === 'string' && policy.words.includes(value) ? value : 'unknown';
}

/** The length of the longest entry that any event can produce. */
export function crashLogMaxAcceptedEventBytes(): number {
  const lengths = CRASH_EVENT_CODES.map((event) =>
    Buffer.byteLength(formatCrashEntry(event, maximalFields(event), new Date(0))),
  );
  return Math.max(...lengths);
}

/** The fields with which an event's entry is longest. */
export function maximalFields(event: CrashEventCode): Fields {
  return Object.fromEntries(
    Object.entries(policiesOf(event)).map(([name, policy]) => [name, longestValue(policy)]),
  );
}

function longestValue(policy: FieldPolicy): FieldValue {
  if (policy.kind === 'boolean') return false;
  if (policy.kind === 'enum') {
    return policy.words.reduce((longest, word) => (word.length > longest.length ? word : longest));
  }
  return `${policy.min}`.length > `${policy.max}`.length ? policy.min : policy.max;
}

function policiesOf(event: CrashEventCode): FieldPolicies {
  const policies: Readonly<Partial<Record<CrashEventCode, FieldPolicies>>> =
    CRASH_EVENT_FIELD_POLICIES;
  return policies[event] ?? {};
}
