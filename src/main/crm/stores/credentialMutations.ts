/** A token that is being stored. */
export interface CredentialWrite {
  readonly connectionId: string;
  readonly clientId: string | null;
  /**
   * Set when another operation takes over. From then on, this write changes nothing, and does not
   * restore the previous token either.
   */
  stoppedBy: 'superseded' | 'cancelled' | null;
  /**
   * The file's content before this write, or before the first of the writes that it replaces. Null
   * if there was none to read, undefined if none of these writes has changed the file yet.
   */
  replaced: Uint8Array | null | undefined;
}

/** Keeps track of tokens that are being stored. Only the newest write of a connection counts. */
export class CredentialMutations {
  readonly #newest = new Map<string, CredentialWrite>();

  begin(connectionId: string, clientId: string | null): CredentialWrite {
    // Remembers the content from before the write that this one replaces. Otherwise, if both fail,
    // the token of the first would be restored.
    const replaced = this.#newest.get(connectionId)?.replaced;
    this.supersede(connectionId);
    const write: CredentialWrite = { connectionId, clientId, stoppedBy: null, replaced };
    this.#newest.set(connectionId, write);
    return write;
  }

  end(write: CredentialWrite): void {
    if (this.#newest.get(write.connectionId) === write) this.#newest.delete(write.connectionId);
  }

  /** Whether a token is being stored for the connection, even if its file does not exist yet. */
  isUnderWay(connectionId: string): boolean {
    return this.#newest.has(connectionId);
  }

  supersede(connectionId: string): void {
    this.#stop('superseded', (write) => write.connectionId === connectionId);
  }

  /** Stops writes whose tokens must not be kept. Returns the ids of their connections. */
  cancel(isMeant: (write: CredentialWrite) => boolean): string[] {
    return this.#stop('cancelled', isMeant);
  }

  #stop(
    stoppedBy: NonNullable<CredentialWrite['stoppedBy']>,
    isMeant: (write: CredentialWrite) => boolean,
  ): string[] {
    const stopped = [...this.#newest.values()].filter(isMeant);
    for (const write of stopped) {
      write.stoppedBy = stoppedBy;
      this.end(write);
    }
    return stopped.map(({ connectionId }) => connectionId);
  }
}
