declare const crypto: { randomUUID(): string };

/** Returns an id for a new record of a draft. */
export const newRecordId = (): string => crypto.randomUUID();
