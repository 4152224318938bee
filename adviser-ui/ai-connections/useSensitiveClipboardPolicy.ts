import { useEffect, useRef, useState } from 'react';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';

const SENSITIVE_CLIPBOARD_CLEAR_MS = 60_000;

/**
 * Copies secrets, and has them cleared from the clipboard a minute later if they are still on it.
 */
export function useSensitiveClipboardPolicy({
  armSensitiveClipboardClear,
}: Pick<DesktopApi, 'armSensitiveClipboardClear'>) {
  /**
   * The `key` that `copySensitive` received with the text that may still be on the clipboard. Null
   * if there is none.
   */
  const [sensitiveCopyNote, setNote] = useState<string | null>(null);
  const timer = useRef<number>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  /** Returns whether the text was copied. */
  async function copySensitive(key: string, text: string): Promise<boolean> {
    const copied = text.trim();
    try {
      // Schedules the clearing first. If that fails, the secret is not copied.
      await armSensitiveClipboardClear(copied, SENSITIVE_CLIPBOARD_CLEAR_MS);
      await navigator.clipboard.writeText(copied);
    } catch {
      return false;
    }
    setNote(key);
    clearTimeout(timer.current);
    timer.current = window.setTimeout(() => setNote(null), SENSITIVE_CLIPBOARD_CLEAR_MS);
    return true;
  }
  return { copySensitive, sensitiveCopyNote };
}
