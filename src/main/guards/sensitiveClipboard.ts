import { createHash } from 'node:crypto';
import type { Application } from '#platform/application.ts';
import type { Clipboard } from '#platform/system.ts';
import { withinTimeLimit } from '../waiting/timeLimit.ts';

/** How long a secret stays on the clipboard unless its page says otherwise. */
export const SENSITIVE_CLIPBOARD_CLEAR_MS = 60_000;

/**
 * Limits each wait for the clipboard. Otherwise a clipboard that does not respond would keep the
 * program from ending.
 */
export const CLIPBOARD_TIMEOUT_MS = 5_000;

export interface SensitiveClipboardClearController {
  /**
   * Clears the clipboard after a delay if it still holds this text then. Replaces an earlier call.
   */
  arm(text: string, delayMs: number): void;
  disarm(): void;
  isPending(): boolean;
  /** Clears the clipboard now instead of after the delay, if it still holds the text of `arm`. */
  flush(): Promise<void>;
  drainUntilIdle(): Promise<void>;
  /**
   * If a secret still has to be cleared, clears the clipboard at once, whatever it holds by then.
   * For an exit that cannot wait.
   */
  wipeOnForcedExit(): void;
}

/**
 * Clears copied secrets from the clipboard after a delay. Stores only the hash of a secret, never
 * the secret itself.
 */
export function createSensitiveClipboardClearController(
  clipboard: Clipboard,
): SensitiveClipboardClearController {
  let storedHash: string | null = null;
  let timer: NodeJS.Timeout | undefined;
  /**
   * Increased by every `arm`, `disarm` and `wipeOnForcedExit`. A clear that is still reading the
   * clipboard at that time gives up.
   */
  let epoch = 0;
  let clearsUnderWay = 0;
  let isWiped = false;
  let lastClear: Promise<void> = Promise.resolve();

  const clearIfUnchanged = async () => {
    clearsUnderWay += 1;
    clearTimeout(timer);
    const hash = storedHash;
    storedHash = null;
    const startedIn = epoch;
    try {
      if (hash === null) return;
      const text = await withinTimeLimit(clipboard.readText(), CLIPBOARD_TIMEOUT_MS);
      if (epoch === startedIn && shouldClearSensitiveClipboard(hash, text)) {
        await withinTimeLimit(clipboard.clear(), CLIPBOARD_TIMEOUT_MS);
      }
    } catch {
      // The clipboard could not be read or cleared. This is not tried again.
    } finally {
      clearsUnderWay -= 1;
    }
  };
  const flush = () => {
    lastClear = lastClear.then(clearIfUnchanged);
    return lastClear;
  };
  const isPending = () => storedHash !== null || (clearsUnderWay > 0 && !isWiped);
  const forget = () => {
    epoch += 1;
    clearTimeout(timer);
    storedHash = null;
  };

  return {
    arm(text, delayMs) {
      forget();
      isWiped = false;
      storedHash = hashSensitiveClipboardText(text);
      timer = setTimeout(flush, delayMs);
    },
    disarm: forget,
    isPending,
    flush,
    async drainUntilIdle() {
      while (isPending()) await flush();
    },
    wipeOnForcedExit() {
      const wasPending = storedHash !== null || clearsUnderWay > 0;
      forget();
      isWiped = true;
      if (wasPending) clipboard.clearAtOnce();
    },
  };
}

export function hashSensitiveClipboardText(text: string): string {
  return createHash('sha256').update(text).digest('hex');
}

export function shouldClearSensitiveClipboard(
  storedHash: string | null,
  currentText: string,
): boolean {
  return storedHash !== null && storedHash === hashSensitiveClipboardText(currentText);
}

/** Delays a quit until no copied secret waits to be cleared any more. */
export function holdQuitForSensitiveClipboard(
  application: Pick<Application, 'onQuitRequested' | 'quit'>,
  clipboard: SensitiveClipboardClearController,
): void {
  let isDraining = false;
  application.onQuitRequested(async ({ hold }) => {
    if (!isDraining && !clipboard.isPending()) return;
    hold();
    if (isDraining) return;
    isDraining = true;
    await clipboard.drainUntilIdle();
    isDraining = false;
    application.quit();
  });
}
