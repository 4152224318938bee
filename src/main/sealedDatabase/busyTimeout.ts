/**
 * How long a connection waits for another process that uses the file. That process may be writing,
 * or repairing the file after a crash, which is up to the first process that opens it.
 */
export const BUSY_TIMEOUT_MS = 5_000;
