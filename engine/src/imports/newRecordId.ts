declare const crypto: { randomUUID(): string };

/**
 * The default for the ids of a draft's records. A caller that needs the same draft again passes a
 * function of its own.
 */
export const newRecordId = (): string => crypto.randomUUID();
