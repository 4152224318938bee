/** A token on its way into its file. */
export interface CredentialWrite {
  readonly connectionId: string;
  readonly clientId: string | null;
  /** Once set, it changes nothing more, and puts nothing back: others have taken over. */
  stoppedBy: 'superseded' | 'cancelled' | null;
  /** What was in the file before it; null for no file, undefined while the file is untouched. */
  replaced: Uint8Array | null | undefined;
}

/** Of all that is done to a connection's token at a time, only the newest counts. */
export class CredentialMutations {
  readonly #newest = new Map<string, CredentialWrite>();

  begin(connectionId: string, clientId: string | null): CredentialWrite {
    // Neither of two that fail may leave the other's token behind.
    const replaced = this.#newest.get(connectionId)?.replaced;
    this.supersede(connectionId);
    const write: CredentialWrite = { connectionId, clientId, stoppedBy: null, replaced };
    this.#newest.set(connectionId, write);
    return write;
  }

  end(write: CredentialWrite): void {
    if (this.#newest.get(write.connectionId) === write) this.#newest.delete(write.connectionId);
  }

  /** Whether the connection will have a token, though it may have none yet. */
  isUnderWay(connectionId: string): boolean {
    return this.#newest.has(connectionId);
  }

  supersede(connectionId: string): void {
    this.#stop('superseded', (write) => write.connectionId === connectionId);
  }

  /** For tokens that must not be kept. Answers with their connections. */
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
