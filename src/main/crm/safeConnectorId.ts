/** Ids are also file names, so they contain no path separator and do not start with a dot. */
const SAFE_ID = /^[\w-][\w.-]{0,199}$/;

/** The rule for every id that connections store. Files hold such ids, so it never gets narrower. */
export function isSafeConnectorConnectionId(value: unknown): value is string {
  return typeof value === 'string' && SAFE_ID.test(value);
}
