/** The scheme under which the program serves its own pages, with one origin that never changes. */
export interface AppScheme {
  /** Only before the platform is ready. */
  register(scheme: string): void;
  /** Answers every request of the scheme, from pages and from their workers alike. */
  handle(answer: (address: URL) => Promise<SchemeAnswer>): void;
}

export interface SchemeAnswer {
  readonly status: number;
  readonly headers: Readonly<Record<string, string>>;
  readonly body: Uint8Array | string;
}
