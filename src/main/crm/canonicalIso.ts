const WRITTEN_HERE = /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/;

/**
 * Returns an instant in the stored form, in UTC with milliseconds. Null if the value is not an
 * instant.
 */
export function canonicalIso(value: unknown): string | null {
  const milliseconds = typeof value === 'string' ? Date.parse(value) : Number.NaN;
  if (Number.isNaN(milliseconds)) return null;
  // Skips the conversion for texts in the stored form, which most instants already have.
  const text = value as string;
  return WRITTEN_HERE.test(text) ? text : new Date(milliseconds).toISOString();
}
