import { canonicalJson } from '#engine/foundation/canonicalJson.ts';
import {
  COMPLETE_EXPORT_MAX_JSON_NESTING,
  COMPLETE_EXPORT_MAX_JSON_SINGLETON_BYTES,
  COMPLETE_EXPORT_MAX_JSONL_LINE_BYTES,
} from './archiveLimits.ts';
import { CompleteExportError } from './exportFailure.ts';

/** Where a text stands in an archive, for whoever has to find it. */
export interface TextPlace {
  readonly storeId?: string;
  readonly componentPath?: string;
  /** Of the record in its component, from 0. */
  readonly position?: number;
}

export function encodeJsonlLine(record: unknown, place: TextPlace = {}): Buffer {
  return encodeJson(record, COMPLETE_EXPORT_MAX_JSONL_LINE_BYTES, place);
}

export function encodeJsonComponent(value: unknown, place: TextPlace = {}): Buffer {
  return encodeJson(value, COMPLETE_EXPORT_MAX_JSON_SINGLETON_BYTES, place);
}

/** No reader would take back what is too long or nested too deep. */
function encodeJson(value: unknown, maxBytes: number, place: TextPlace): Buffer {
  const bytes = Buffer.from(`${canonicalJson(value)}\n`);
  if (bytes.length > maxBytes) throw new CompleteExportError('resource_limit', place);
  assertJsonNesting(bytes, place);
  return bytes;
}

/** Null for a component of no bytes: nothing was set. */
export function parseJsonComponentBytes(bytes: Buffer, place: TextPlace = {}): unknown {
  if (bytes.length > COMPLETE_EXPORT_MAX_JSON_SINGLETON_BYTES) {
    throw new CompleteExportError('resource_limit', place);
  }
  return bytes.length === 0 ? null : parseJsonBytes(bytes, place);
}

/** The depth is counted on the text: parsing a deep one could already end the process. */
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

/** A list's items and an object's members lie one deeper than it does, and the whole value at 1. */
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

/** The place of the closing quote; behind the text where there is none. */
function endOfString(text: Uint8Array, start: number): number {
  let at = start + 1;
  while (at < text.length && text[at] !== JSON_BYTES.quote) {
    at += text[at] === JSON_BYTES.backslash ? 2 : 1;
  }
  return at;
}

/** What tells the structure of a JSON text. No other character has these bytes in it. */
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
