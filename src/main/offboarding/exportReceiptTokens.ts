import { randomBytes } from 'node:crypto';
import { CompleteExportError } from '#archive-parser/archive/exportFailure.ts';
import type { AppWindow } from '#platform/windows.ts';
import type { OffboardingScope } from '#window-bridge/library/offboardingApi.ts';
import type { GenerationPair } from '../export/exportSnapshot.ts';

const EXPORT_RECEIPT_TTL_MS = 30 * 60_000;

interface VerifiedExport {
  /** The window whose page requested the export. */
  readonly window: AppWindow;
  readonly exportId: string;
  readonly fileName: string;
  readonly destinationPath: string;
  readonly manifestSha256: string;
  readonly generation: GenerationPair;
  readonly scope: OffboardingScope;
  readonly attestedFirmName: string;
}

/**
 * Proves that a window has made a complete export. `requireFreshExportReceipt` checks whether the
 * library has changed since.
 */
export interface ExportReceiptSession extends VerifiedExport {
  readonly token: string;
  readonly createdAtMs: number;
  readonly expiresAtMs: number;
  readonly purpose: 'offboarding';
}

export type ExportReceiptTokenStore = ReturnType<typeof createExportReceiptTokenStore>;

/**
 * Stores the proofs of exports in memory only. After a restart, the export has to be made again.
 */
export function createExportReceiptTokenStore(nowMs: () => number = Date.now) {
  const sessions = new Map<string, ExportReceiptSession>();
  return {
    issue(made: VerifiedExport): ExportReceiptSession {
      const createdAtMs = nowMs();
      const session: ExportReceiptSession = {
        ...made,
        token: randomBytes(24).toString('hex'),
        createdAtMs,
        expiresAtMs: createdAtMs + EXPORT_RECEIPT_TTL_MS,
        purpose: 'offboarding',
      };
      sessions.set(session.token, session);
      return session;
    },
    get(token: string): ExportReceiptSession | undefined {
      const session = sessions.get(token);
      if (!session || session.expiresAtMs >= nowMs()) return session;
      sessions.delete(token);
      return undefined;
    },
    /**
     * Invalidates all tokens. Otherwise the write counters of a new library could one day equal
     * those of an old export.
     */
    clear: () => sessions.clear(),
  };
}

/**
 * Throws if the session is missing or belongs to another window, or if the library or its audit
 * ledger has changed since the export.
 */
export function requireFreshExportReceipt(
  session: ExportReceiptSession | undefined,
  current: GenerationPair,
  window: AppWindow,
): ExportReceiptSession {
  const isFresh =
    session?.window === window &&
    session.generation.library === current.library &&
    session.generation.audit === current.audit;
  if (!isFresh) throw new CompleteExportError('export_stale_regenerate_required');
  return session;
}

/** Returns the end of the hash, which people compare to recognize the export. */
export function manifestHashSuffix(manifestSha256: string): string {
  return manifestSha256.slice(-8);
}
