/**
 * What a running tool host reports about itself, in a file of its own. The host updates the
 * file's modification time every `SESSION_TOUCH_MS`.
 */
export interface McpSession {
  readonly instanceId: string;
  readonly pid: number;
  /** The connection to which the host's credential belongs. Null if it is unknown. */
  readonly connectionId: string | null;
  /** Absent in the files of older hosts. */
  readonly credentialPresented?: boolean;
  readonly startedAtIso: string;
  readonly transport: 'stdio';
  readonly hostVersion: string;
  readonly mcpVersion: string | null;
  readonly engineVersion: string | null;
  /** The name that the AI application gives itself. */
  readonly clientName: string | null;
  readonly clientVersion: string | null;
  readonly protocolEra: 'legacy' | 'modern' | null;
}

export const SESSION_TOUCH_MS = 10_000;
/** How long a session counts as connected after its file was last updated. */
export const SESSION_CONNECTED_MS = 30_000;
export const SESSION_REAP_MS = 7 * 24 * 60 * 60 * 1000;
