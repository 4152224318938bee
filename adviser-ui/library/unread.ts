/** What a screen says in place of records that it cannot show. */
export interface Unread {
  readonly ok: false;
  /** Tells the user why. */
  readonly error: string;
}

export const unread = (error: string): Unread => ({ ok: false, error });
