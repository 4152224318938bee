import { canonicalJson } from '#engine/foundation/canonicalJson.ts';
import {
  COMPLETE_EXPORT_MAX_JSON_NESTING,
  COMPLETE_EXPORT_MAX_JSON_SINGLETON_BYTES,
  COMPLETE_EXPORT_MAX_JSONL_LINE_BYTES,
} from './archiveLimits.ts';
import { CompleteExportError } from './exportFailure.ts';

/** The position of a text in an archive. Errors about the text contain it. */
export interface TextPlace {
  readonly storeId?: string;
  readonly componentPath?: string;
  /** The index of the record in its component, from 0. */
  readonly position?: number;
}

export function encodeJsonlLine(record: unknown, place: TextPlace = {}): Buffer {
  return encodeJson(record, COMPLETE_EXPORT_MAX_JSONL_LINE_BYTES, place);
}

export function encodeJsonComponent(value: unknown, place: TextPlace = {}): Buffer {
  return encodeJson(value, COMPLETE_EXPORT_MAX_JSON_SINGLETON_BYTES, place);
}

/** Throws if the text is too long or nested too deep, because no reader would accept it. */
function encodeJson(value: unknown, maxBytes: number, place: TextPlace): Buffer {
  const bytes = Buffer.from(`${canonicalJson(value)}\n`);
  if (bytes.length > maxBytes) throw new CompleteExportError('resource_limit', place);
  assertJsonNesting(bytes, place);
  return bytes;
}

/** Null for an empty component, which means that nothing was stored. */
export function parseJsonComponentBytes(bytes: Buffer, place: TextPlace = {}): unknown {
  if (bytes.length > COMPLETE_EXPORT_MAX_JSON_SINGLETON_BYTES) {
    throw new CompleteExportError('resource_limit', place);
  }
  return bytes.length === 0 ? null : parseJsonBytes(bytes, place);
}

/**
 * Checks the depth before parsing, because parsing a deeply nested text could crash the process.
 */
export function parseJsonBytes(bytes: Buffer, place: TextPlace): unknown {
  assertJsonNesting(bytes, place);
  try {
    return JSON.parse(bytes.toString('utf8'));
  } catch {
    throw new CompleteExportError('schema_invalid', place);
  }
}

function assertJsonNesting(bytes: Uint8Array, place: TextPlace): void {
  if (jsonNestingDepth(bytes) > COMPLETE_EXPORT_MAX_JSON_NESTING) {
    throw new CompleteExportError('resource_limit', place);
  }
}

/**
 * Returns the depth of the most deeply nested value. The whole value has depth 1, its items or
 * members have depth 2, and so on.
 */
export function jsonNestingDepth(text: Uint8Array): number {
  let open = 0;
  let deepest = 0;
  for (let at = 0; at < text.length; at += 1) {
    switch (text[at]) {
      case JSON_BYTES.openList:
      case JSON_BYTES.openObject:
        open += 1;
        deepest = Math.max(deepest, open);
        break;
      case JSON_BYTES.closeList:
      case JSON_BYTES.closeObject:
        open -= 1;
        break;
      case JSON_BYTES.quote:
        at = endOfString(text, at);
        deepest = Math.max(deepest, open + 1);
        break;
      case JSON_BYTES.comma:
      case JSON_BYTES.colon:
      case JSON_BYTES.space:
      case JSON_BYTES.tab:
      case JSON_BYTES.lineFeed:
      case JSON_BYTES.carriageReturn:
        break;
      default:
        deepest = Math.max(deepest, open + 1);
    }
  }
  return deepest;
}

/** The index of the closing quote, or an index past the end if there is none. */
function endOfString(text: Uint8Array, start: number): number {
  let at = start + 1;
  while (at < text.length && text[at] !== JSON_BYTES.quote) {
    at += text[at] === JSON_BYTES.backslash ? 2 : 1;
  }
  return at;
}

/** The bytes that structure a JSON text. In UTF-8, they never occur within another character. */
export const JSON_BYTES = {
  tab: 0x09,
  lineFeed: 0x0a,
  carriageReturn: 0x0d,
  space: 0x20,
  quote: 0x22,
  comma: 0x2c,
  colon: 0x3a,
  openList: 0x5b,
  backslash: 0x5c,
  closeList: 0x5d,
  openObject: 0x7b,
  closeObject: 0x7d,
} as const;
