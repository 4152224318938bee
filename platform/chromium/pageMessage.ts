import { readMessage } from '../messageText.ts';
import type { FromPage } from '../pageProtocol.ts';

/**
 * Reads a message from a page's bridge script. Null if the text is no valid message: other scripts
 * in the page may have changed functions that the bridge uses, and their texts must not crash the
 * program.
 */
export function readPageMessage(text: string): FromPage | null {
  try {
    const message = readMessage(text);
    return isFromPage(message) ? message : null;
  } catch {
    return null;
  }
}

function isFromPage(message: unknown): message is FromPage {
  if (typeof message !== 'object' || message === null) return false;
  const { kind, channel, values, bounds } = message as Partial<Record<string, unknown>>;
  if (kind === 'request' || kind === 'sent') {
    return typeof channel === 'string' && Array.isArray(values);
  }
  if (kind === 'placed') return isBounds(bounds);
  return kind === 'used' || kind === 'close';
}

function isBounds(bounds: unknown): boolean {
  if (typeof bounds !== 'object' || bounds === null) return false;
  const { x, y, width, height } = bounds as Partial<Record<string, unknown>>;
  return [x, y, width, height].every(Number.isFinite);
}
