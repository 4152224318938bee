import { rmSync } from 'node:fs';
import { createSealedDocument, type RecordCodec } from '../keys/sealedDocument.ts';
import { sealedFile } from '../keys/sealedFile.ts';
import type { LogCrashEvent } from '../log/crashLog.ts';
import {
  mergeSealedMonotonic,
  parseSealedUpdateState,
  type SealedUpdateState,
} from './sealedState.ts';

export type SealedStateLoad =
  | { readonly kind: 'ok'; readonly state: SealedUpdateState }
  /** "unreadable" may hold anything: nothing is ever written over it. */
  | { readonly kind: 'absent' | 'unreadable' };

export interface SealedStateStore {
  load(): Promise<SealedStateLoad>;
  /** Rejects when the state was not written; the one before is then still there. */
  save(state: SealedUpdateState): Promise<void>;
  clear(): void;
  whenResealIdle(): Promise<void>;
}

interface StateBox {
  state: SealedUpdateState | null;
}

export function createSealedStateStore(
  filePath: string,
  codec: RecordCodec,
  onResealFailed: (stage: string) => void,
): SealedStateStore {
  const document = createSealedDocument<StateBox>({
    persistence: sealedFile(filePath),
    codec,
    model: {
      empty: () => ({ state: null }),
      parse: (plaintext) => {
        const state = parseSealedUpdateState(JSON.parse(plaintext));
        return state ? { state } : null;
      },
      clone: ({ state }) => ({ state }),
      serialize: ({ state }) => JSON.stringify(state),
    },
    onResealFailed,
  });
  return {
    async load() {
      await document.ensureLoaded();
      if (document.state() !== 'ok') return { kind: 'unreadable' };
      const { state } = document.current();
      return state === null ? { kind: 'absent' } : { kind: 'ok', state };
    },
    save: (state) =>
      document.transact((draft, markChanged) => {
        draft.state = state;
        markChanged();
      }),
    clear() {
      document.reset();
      rmSync(filePath, { force: true });
    },
    whenResealIdle: () => document.whenIdle(),
  };
}

/** Writes a planned state so that nothing in the stored one goes back; answers whether it did. */
export async function persistSealed(
  log: LogCrashEvent,
  store: SealedStateStore,
  next: SealedUpdateState,
): Promise<boolean> {
  const stored = await store.load();
  if (stored.kind === 'unreadable') return false;
  try {
    await store.save(stored.kind === 'ok' ? mergeSealedMonotonic(stored.state, next) : next);
    return true;
  } catch (error) {
    log('update-security-state-write-failed', { code: localFailureCode(error) });
    return false;
  }
}

/** The system's code for a failure, as the log may hold it. */
export function localFailureCode(error: unknown): unknown {
  return (error as { code?: unknown }).code ?? 'unknown';
}
