/** The scheme of the program's own pages. */
export interface AppScheme {
  /** Must be called before a window loads a page. */
  register(scheme: string): void;
  /**
   * Answers the requests of the scheme, from pages and from their workers alike. The platform
   * itself answers requests to its own paths.
   */
  handle(answer: (address: URL) => Promise<SchemeAnswer>): void;
}

export function plainAnswer(status: number, text: string): SchemeAnswer {
  return { status, headers: { 'Content-Type': 'text/plain; charset=utf-8' }, body: text };
}

export interface SchemeAnswer {
  readonly status: number;
  readonly headers: Readonly<Record<string, string>>;
  readonly body: Uint8Array | string;
}
