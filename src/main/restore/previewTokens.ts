import { randomBytes } from 'node:crypto';
import type { AppWindow } from '#platform/windows.ts';
import type { GenerationPair } from '../export/exportSnapshot.ts';

const PREVIEW_TOKEN_TTL_MS = 30 * 60_000;

/** What a restore must find again: the archive that was shown, and the library it was compared with. */
export interface PreviewSession {
  /** That asked. No other may restore on the strength of it. */
  readonly window: AppWindow;
  readonly sourcePath: string;
  readonly archiveSha256: string;
  readonly destinationGeneration: GenerationPair;
}

export type PreviewTokenStore = ReturnType<typeof createPreviewTokenStore>;

/** Previews that a restore may still follow, under tokens that hold once and for half an hour. */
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
