import { randomBytes } from 'node:crypto';
import type { AppWindow } from '#platform/windows.ts';
import type { GenerationPair } from '../export/exportSnapshot.ts';

const PREVIEW_TOKEN_TTL_MS = 30 * 60_000;

/**
 * What must be unchanged when the restore begins: the archive that was shown, and the library with
 * which it was compared.
 */
export interface PreviewSession {
  /** The window that requested the preview. No other window may restore with its token. */
  readonly window: AppWindow;
  readonly sourcePath: string;
  readonly archiveSha256: string;
  readonly destinationGeneration: GenerationPair;
}

export type PreviewTokenStore = ReturnType<typeof createPreviewTokenStore>;

/** Stores previews until they are restored. Each token can be used once, within half an hour. */
export function createPreviewTokenStore(nowMs: () => number = Date.now) {
  const sessions = new Map<string, PreviewSession & { readonly expiresAtMs: number }>();
  return {
    put(session: PreviewSession): string {
      const token = randomBytes(24).toString('hex');
      sessions.set(token, { ...session, expiresAtMs: nowMs() + PREVIEW_TOKEN_TTL_MS });
      return token;
    },
    take(token: string): PreviewSession | null {
      const session = sessions.get(token);
      sessions.delete(token);
      return session && session.expiresAtMs >= nowMs() ? session : null;
    },
  };
}
