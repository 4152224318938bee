/** What a screen says in place of records that it cannot show. */
export interface Unread {
  readonly ok: false;
  /** Tells the user why the records cannot be shown. */
  readonly error: string;
}

export const unread = (error: string): Unread => ({ ok: false, error });
