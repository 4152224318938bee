/** The scheme under which the program serves its own pages, with one origin that never changes. */
export interface AppScheme {
  /** Must be called before the platform is ready. */
  register(scheme: string): void;
  /** Answers every request of the scheme, from pages and from their workers alike. */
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
