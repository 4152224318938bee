/** The code by which Node names a failure, such as "ENOENT". */
export function errorCodeOf(error: unknown): unknown {
  return error instanceof Error && 'code' in error ? error.code : undefined;
}
