/**
 * How long a connection waits while another one has locked the file. The other one may be writing,
 * or repairing the file after a crash.
 */
export const BUSY_TIMEOUT_MS = 5_000;
