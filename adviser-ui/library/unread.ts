/** What a screen says in place of records that it cannot show. */
export interface Unread {
  readonly ok: false;
  /** A sentence that says why. */
  readonly error: string;
}

export const unread = (error: string): Unread => ({ ok: false, error });
