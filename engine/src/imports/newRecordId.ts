declare const crypto: { randomUUID(): string };

/** For the records of a draft. Who needs the same draft again passes ids of their own. */
export const newRecordId = (): string => crypto.randomUUID();
