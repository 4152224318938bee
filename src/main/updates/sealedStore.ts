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
  /** An unreadable file may contain anything, so it is never overwritten. */
  | { readonly kind: 'absent' | 'unreadable' };

export interface SealedStateStore {
  load(): Promise<SealedStateLoad>;
  /** Rejects if the write failed. The file may then hold the previous state or the new one. */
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

/**
 * Combines a state with the stored one by `mergeSealedMonotonic` and writes it. Returns whether
 * that worked.
 */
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

/** Returns the code of an error, which may be logged. "unknown" if it has none. */
export function localFailureCode(error: unknown): unknown {
  return (error as { code?: unknown }).code ?? 'unknown';
}
