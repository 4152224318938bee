import type { KeyStore } from '#platform/keyStore.ts';
import { oneAtATime } from '../waiting/inProcessMutex.ts';
import { withinTimeLimit } from '../waiting/timeLimit.ts';
import { isPlaintextRecordJson, openRecordBytes, sealRecordPlaintext } from './sealedRecord.ts';

/**
 * Longer than `OS_KEY_PROBE_TIMEOUT_MS`, because sealing may have to wait for a probe of the key
 * store first.
 */
export const SEALED_DOCUMENT_SEAL_TIMEOUT_MS = 10_000;
export const SEALED_DOCUMENT_RETRY_COOLDOWN_MS = 15_000;

export type SealedDocumentState = 'loading' | 'ok' | SealedDocumentLoadFailure;
export type SealedDocumentLoadFailure = 'unreadable' | 'malformed' | 'unavailable';
type SealFailure = 'os-key-protection-unavailable' | 'encrypt-failed';

export interface SealedDocumentOptions<T> {
  readonly persistence: DocumentPersistence;
  readonly codec: RecordCodec;
  readonly model: DocumentModel<T>;
  /** A longer file counts as unreadable. */
  readonly maxBytes?: number;
  readonly sealTimeoutMs?: number;
  readonly retryCooldownMs?: number;
  readonly now?: () => number;
  /** Called when loading fails, unless the load before failed in the same way. */
  readonly onLoadFailed?: (state: SealedDocumentLoadFailure) => void;
  readonly onResealFailed?: (stage: SealFailure | 'write-failed') => void;
}

/**
 * Both functions are synchronous, so that no other code of this process can change the file between
 * a `read` and the `write` that follows.
 */
export interface DocumentPersistence {
  read(): StoredDocument;
  write(bytes: Uint8Array): void;
}

export type StoredDocument =
  | { readonly status: 'missing' }
  | { readonly status: 'unreadable' }
  | { readonly status: 'ok'; readonly bytes: Uint8Array };

/** The key store, and the check that has to precede each use of it. */
export interface RecordCodec {
  readonly keyStore: Pick<KeyStore, 'seal' | 'open'>;
  ensureOsKeyProtection(): Promise<boolean>;
}

interface DocumentModel<T> {
  empty(): T;
  /** Returns null or throws if the text is not a valid document. */
  parse(plaintext: string): T | null;
  clone(value: T): T;
  serialize(value: T): string;
}

interface TransactOptions<Refusal> {
  /**
   * Called just before the write. If it returns anything but null, nothing is written and
   * `transact` returns that value.
   */
  readonly recheck?: () => Refusal | null;
}

type Loaded<T> =
  | { readonly state: 'ok'; readonly value: T; readonly staleSeal?: StaleSeal }
  | { readonly state: SealedDocumentLoadFailure };

/**
 * A document that the key store wants to have sealed again, with the stored bytes from which it was
 * opened.
 */
interface StaleSeal {
  readonly bytes: Uint8Array;
  readonly plaintext: string;
}

/** Keeps one JSON document in a file, and has the key store seal it at every write. */
export function createSealedDocument<T>(options: SealedDocumentOptions<T>): SealedDocument<T> {
  const document = new SealedDocument(options);
  void document.ensureLoaded();
  return document;
}

export class SealedDocument<T> {
  readonly #options: SealedDocumentOptions<T>;
  readonly #sealTimeoutMs: number;
  readonly #now: () => number;
  readonly #inTurn = oneAtATime();
  #state: SealedDocumentState = 'loading';
  /**
   * The document as it was last read or written. Empty if there is none, or if it cannot be read.
   */
  #committed: T;
  /** Increased by `reset`. Reads and writes that began before then are dropped. */
  #epoch = 0;
  #load: Promise<void> | null = null;
  #reseal: Promise<void> | null = null;
  #queuedWrites = 0;
  #retryAfter = 0;
  #reportedFailure: SealedDocumentLoadFailure | null = null;

  constructor(options: SealedDocumentOptions<T>) {
    this.#options = options;
    this.#sealTimeoutMs = options.sealTimeoutMs ?? SEALED_DOCUMENT_SEAL_TIMEOUT_MS;
    this.#now = options.now ?? (() => performance.now());
    this.#committed = options.model.empty();
  }

  state(): SealedDocumentState {
    return this.#state;
  }

  current(): T {
    return this.#committed;
  }

  /**
   * Runs a change on a copy of the document, and keeps the copy once it is written. A change that
   * does not call `markChanged` writes nothing.
   */
  async transact<Result, Refusal = never>(
    mutate: (draft: T, markChanged: () => void) => Result,
    { recheck }: TransactOptions<Refusal> = {},
  ): Promise<Result | Refusal> {
    const epoch = this.#epoch;
    this.#queuedWrites += 1;
    try {
      return await this.#inTurn(async () => {
        const draft = await this.#draft(epoch);
        let isChanged = false;
        const result = mutate(draft, () => {
          isChanged = true;
        });
        if (!isChanged) return result;
        const sealed = await this.#seal(this.#options.model.serialize(draft));
        this.#requireEpoch(epoch);
        const refusal = recheck?.() ?? null;
        if (refusal !== null) return refusal;
        this.#write(sealed);
        this.#committed = draft;
        return result;
      });
    } finally {
      this.#queuedWrites -= 1;
    }
  }

  /**
   * Forgets the document, and drops all reads and writes in progress. The caller has to delete the
   * file.
   */
  reset(): void {
    this.#epoch += 1;
    this.#load = null;
    this.#committed = this.#options.model.empty();
    this.#state = 'ok';
    this.#reportedFailure = null;
  }

  /** Resolves when nothing is being read or written. */
  async whenIdle(): Promise<void> {
    while (this.#queuedWrites > 0 || this.#reseal || this.#load) {
      await this.#load;
      await this.#reseal;
      await this.#inTurn(() => {});
    }
  }

  /**
   * Reads the file, if that has not been done. A key store that was not available is asked again
   * after a while. A damaged file stays refused, so that nothing is written over it.
   */
  async ensureLoaded(): Promise<void> {
    const isDue = this.#state === 'unavailable' && this.#now() >= this.#retryAfter;
    if (this.#state === 'loading' || isDue) this.#load ??= this.#startLoad();
    await this.#load;
  }

  #startLoad(): Promise<void> {
    const epoch = this.#epoch;
    this.#state = 'loading';
    return withinTimeLimit(this.#readAndOpen(), this.#sealTimeoutMs)
      .catch(() => ({ state: 'unavailable' }) as const)
      .then((loaded) => {
        if (epoch !== this.#epoch) return;
        this.#load = null;
        this.#state = loaded.state;
        if (loaded.state === 'ok') this.#takeLoaded(loaded);
        else this.#takeFailure(loaded.state);
      });
  }

  async #readAndOpen(): Promise<Loaded<T>> {
    const { persistence, codec, model, maxBytes = Number.POSITIVE_INFINITY } = this.#options;
    const stored = persistence.read();
    if (stored.status === 'missing') return { state: 'ok', value: model.empty() };
    if (stored.status === 'unreadable') return { state: 'unreadable' };
    const { bytes } = stored;
    if (bytes.length > maxBytes) return { state: 'unreadable' };
    const isSealed = bytes.length > 0 && !isPlaintextRecordJson(bytes);
    if (isSealed && !(await this.#isKeyProtected())) return { state: 'unavailable' };

    const record = await openRecordBytes(codec.keyStore, bytes);
    if (record.kind === 'empty') return { state: 'ok', value: model.empty() };
    if (record.kind === 'undecryptable') return { state: 'unreadable' };
    const { plaintext } = record;
    const value = this.#parse(plaintext);
    if (value === null) return { state: 'malformed' };
    const isStale = record.kind === 'sealed' && record.shouldReEncrypt;
    return { state: 'ok', value, ...(isStale && { staleSeal: { bytes, plaintext } }) };
  }

  #parse(plaintext: string): T | null {
    try {
      return this.#options.model.parse(plaintext);
    } catch {
      return null;
    }
  }

  #takeLoaded({ value, staleSeal }: Extract<Loaded<T>, { state: 'ok' }>): void {
    this.#committed = value;
    this.#reportedFailure = null;
    if (!staleSeal) return;
    this.#reseal ??= this.#sealAgain(staleSeal).finally(() => {
      this.#reseal = null;
    });
  }

  #takeFailure(failure: SealedDocumentLoadFailure): void {
    const { model, retryCooldownMs = SEALED_DOCUMENT_RETRY_COOLDOWN_MS } = this.#options;
    this.#committed = model.empty();
    if (failure === 'unavailable') this.#retryAfter = this.#now() + retryCooldownMs;
    if (failure === this.#reportedFailure) return;
    this.#reportedFailure = failure;
    tell(this.#options.onLoadFailed, failure);
  }

  /**
   * Seals the document again. If this fails, the stored bytes can still be opened, and the next
   * load tries again.
   */
  async #sealAgain({ bytes, plaintext }: StaleSeal): Promise<void> {
    const { persistence, onResealFailed } = this.#options;
    const epoch = this.#epoch;
    try {
      const sealed = await this.#seal(plaintext);
      await this.#inTurn(() => {
        if (epoch !== this.#epoch) return;
        const stored = persistence.read();
        // A change may have been written meanwhile, and this text is older.
        if (stored.status !== 'ok' || !Buffer.from(bytes).equals(stored.bytes)) return;
        persistence.write(sealed);
      });
    } catch (error) {
      tell(onResealFailed, error instanceof SealedDocumentSealError ? error.stage : 'write-failed');
    }
  }

  async #draft(epoch: number): Promise<T> {
    await this.ensureLoaded();
    this.#requireEpoch(epoch);
    if (this.#state !== 'ok') throw new SealedDocumentUnavailableError(this.#state);
    return this.#options.model.clone(this.#committed);
  }

  #requireEpoch(epoch: number): void {
    if (epoch !== this.#epoch) throw new SealedDocumentSupersededError();
  }

  async #seal(plaintext: string): Promise<Uint8Array> {
    if (!(await this.#isKeyProtected())) {
      throw new SealedDocumentSealError('os-key-protection-unavailable');
    }
    const { keyStore } = this.#options.codec;
    const record = await withinTimeLimit(
      sealRecordPlaintext(keyStore, plaintext),
      this.#sealTimeoutMs,
    ).catch(() => null);
    if (!record?.ok) throw new SealedDocumentSealError('encrypt-failed');
    return record.sealed;
  }

  async #isKeyProtected(): Promise<boolean> {
    const { codec } = this.#options;
    try {
      return await withinTimeLimit(codec.ensureOsKeyProtection(), this.#sealTimeoutMs);
    } catch {
      return false;
    }
  }

  #write(sealed: Uint8Array): void {
    try {
      this.#options.persistence.write(sealed);
    } catch (error) {
      // The write may have failed after the file was replaced, so the document has to be read
      // again.
      this.#state = 'loading';
      void this.ensureLoaded();
      throw error;
    }
  }
}

function tell<T>(hook: ((news: T) => void) | undefined, news: T): void {
  try {
    hook?.(news);
  } catch {
    // A failing listener does not affect the document.
  }
}

export class SealedDocumentSealError extends Error {
  readonly stage: SealFailure;

  constructor(stage: SealFailure) {
    super(`The document could not be sealed: ${stage}`);
    this.stage = stage;
  }
}

export class SealedDocumentSupersededError extends Error {
  constructor() {
    super('The document was reset before this change was written');
  }
}

export class SealedDocumentUnavailableError extends Error {
  readonly state: SealedDocumentState;

  constructor(state: SealedDocumentState) {
    super(`The document cannot be changed while it is ${state}`);
    this.state = state;
  }
}
