/** Returns an id for a new item of a plan. */
export const newId = (): string => crypto.randomUUID();
