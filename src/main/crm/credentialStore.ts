import type { CredentialHandle } from '#window-bridge/integrationsApi.ts';

/** The API tokens of connections, each sealed in a file of its own. None is kept in memory. */
export interface CredentialStore {
  isAcceptableToken(token: unknown): boolean;
  /** Writes nothing, so that whoever waited for the key store can look again before it does. */
  sealToken(token: string): Promise<SealedToken>;
  writeSealed(connectionId: string, sealed: SealedToken): StoredToken;
  put(connectionId: string, token: string): Promise<StoredToken>;

  /** Null for a connection without a token. */
  resolveHandle(connectionId: string): CredentialHandle | null;
  /** The token itself, for one request. Without one it fails with "authentication-required". */
  resolveToken(handle: CredentialHandle): Promise<string>;
  handleFor(connectionId: string): CredentialHandle;

  /** What a change that can't be finished puts back. Null stands for no file. */
  readStoredBytes(connectionId: string): Uint8Array | null;
  restoreStoredBytes(connectionId: string, bytes: Uint8Array | null): void;

  revoke(
    connectionId: string,
    connectorId: string,
  ): { readonly deleted: boolean; readonly vendorInstructions: string };
  enumerateConnectionIds(): StoredConnectionIds;
  listConnectionIds(): string[];
  whenResealsIdle(): Promise<void>;
}

export type SealedToken =
  | { readonly ok: true; readonly blob: Uint8Array }
  | {
      readonly ok: false;
      readonly reason: 'invalid-token' | 'os-key-protection-unavailable' | 'encrypt-failed';
    };

export type StoredToken =
  | { readonly ok: true; readonly handle: CredentialHandle }
  | {
      readonly ok: false;
      readonly reason: Extract<SealedToken, { ok: false }>['reason'] | 'write-failed';
    };

export type StoredConnectionIds =
  | { readonly status: 'ok'; readonly connectionIds: readonly string[] }
  | { readonly status: 'unavailable'; readonly code: string };
