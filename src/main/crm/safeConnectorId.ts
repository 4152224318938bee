/**
 * Ids of connections are also file names, so no id contains a path separator or starts with a dot.
 */
const SAFE_ID = /^[\w-][\w.-]{0,199}$/;

/**
 * The rule for the ids of connections, and of the clients and records that they refer to. It must
 * not become stricter, because stored files with older ids would then count as damaged.
 */
export function isSafeConnectorConnectionId(value: unknown): value is string {
  return typeof value === 'string' && SAFE_ID.test(value);
}
