/** What a running tool host says of itself, in a file of its own that it keeps touching. */
export interface McpSession {
  readonly instanceId: string;
  readonly pid: number;
  /** The connection whose credential the host accepted. */
  readonly connectionId: string | null;
  /** Absent in the files of older hosts. */
  readonly credentialPresented?: boolean;
  readonly startedAtIso: string;
  readonly transport: 'stdio';
  readonly hostVersion: string;
  readonly mcpVersion: string | null;
  readonly engineVersion: string | null;
  /** As the AI application calls itself. */
  readonly clientName: string | null;
  readonly clientVersion: string | null;
  readonly protocolEra: 'legacy' | 'modern' | null;
}

export const SESSION_TOUCH_MS = 10_000;
/** Counts as connected for so long after the last touch. */
export const SESSION_CONNECTED_MS = 30_000;
export const SESSION_REAP_MS = 7 * 24 * 60 * 60 * 1000;
