const WRITTEN_HERE = /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/;

/** Returns an instant in the stored form, in UTC with milliseconds. Null for any other value. */
export function canonicalIso(value: unknown): string | null {
  const milliseconds = typeof value === 'string' ? Date.parse(value) : Number.NaN;
  if (Number.isNaN(milliseconds)) return null;
  // Thousands of instants are read when the program starts, and nearly all have this form already.
  const text = value as string;
  return WRITTEN_HERE.test(text) ? text : new Date(milliseconds).toISOString();
}
