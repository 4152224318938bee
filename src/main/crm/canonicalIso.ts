const WRITTEN_HERE = /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/;

/** An instant as it is stored here, in UTC with milliseconds; null for what is none. */
export function canonicalIso(value: unknown): string | null {
  const milliseconds = typeof value === 'string' ? Date.parse(value) : Number.NaN;
  if (Number.isNaN(milliseconds)) return null;
  // Thousands are read at a start, and nearly all are as they should be.
  const text = value as string;
  return WRITTEN_HERE.test(text) ? text : new Date(milliseconds).toISOString();
}
