import { useEffect, useRef, useState } from 'react';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';

const SENSITIVE_CLIPBOARD_CLEAR_MS = 60_000;

/** Copies secrets, which leave the clipboard again by themselves. */
export function useSensitiveClipboardPolicy({
  armSensitiveClipboardClear,
}: Pick<DesktopApi, 'armSensitiveClipboardClear'>) {
  /** The key of the text that may still be on the clipboard. */
  const [sensitiveCopyNote, setNote] = useState<string | null>(null);
  const timer = useRef<number>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  /** Answers whether there is a clipboard that took it. */
  async function copySensitive(key: string, text: string): Promise<boolean> {
    const copied = text.trim();
    try {
      // First, so that no secret comes there that nobody clears.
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
