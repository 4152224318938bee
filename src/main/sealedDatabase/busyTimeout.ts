/**
 * So long a connection waits for another process that has the file: one that writes, or that repairs
 * it after a crash, as whoever opens it first does.
 */
export const BUSY_TIMEOUT_MS = 5_000;
