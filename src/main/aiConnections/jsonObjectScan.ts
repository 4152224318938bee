import { parseJson } from '#archive-parser/records/recordKinds.ts';
import { isPlainRecord, type JsonRecord } from '#engine/foundation/jsonValues.ts';

/** Where an object stands in a JSON text. Places count from the text's start. */
export interface ObjectSpan {
  /** The positions of the object's braces. */
  readonly open: number;
  readonly close: number;
  readonly members: readonly ObjectMember[];
}

export interface ObjectMember {
  readonly key: string;
  readonly keyStart: number;
  readonly valueStart: number;
  /** Just after the value. */
  readonly valueEnd: number;
}

export type JsonAnalysis =
  | { readonly ok: true; readonly root: ObjectSpan; readonly value: JsonRecord }
  | { readonly ok: false; readonly reason: 'empty' | 'not-json' | 'root-not-object' };

/** Finds the members of a JSON text, so that one can be changed and the others keep every byte. */
export function analyzeJson(text: string): JsonAnalysis {
  if (text.trim() === '') return { ok: false, reason: 'empty' };
  const value = parseJson(withoutByteOrderMark(text));
  if (value === undefined) return { ok: false, reason: 'not-json' };
  if (!isPlainRecord(value)) return { ok: false, reason: 'root-not-object' };
  return { ok: true, root: scanObject(text, text.indexOf('{')), value };
}

export const withoutByteOrderMark = (text: string): string => text.replace(/^\uFEFF/, '');

/** Scans the object whose brace is at `open`. The text must be valid JSON. */
export function scanObject(text: string, open: number): ObjectSpan {
  const members: ObjectMember[] = [];
  let token = tokenAfter(text, open + 1);
  while (token.text !== '}') {
    const value = tokenAfter(text, token.end);
    const valueEnd = endOfValue(text, value);
    const key: string = JSON.parse(token.text);
    members.push({ key, keyStart: token.start, valueStart: value.start, valueEnd });
    token = tokenAfter(text, valueEnd);
  }
  return { open, close: token.start, members };
}

function endOfValue(text: string, first: Token): number {
  let token = first;
  let depth = 0;
  for (;;) {
    if (token.text === '{' || token.text === '[') depth += 1;
    if (token.text === '}' || token.text === ']') depth -= 1;
    if (depth === 0) return token.end;
    token = tokenAfter(text, token.end);
  }
}

interface Token {
  readonly text: string;
  readonly start: number;
  readonly end: number;
}

/**
 * Matches a quoted string, a bracket, a number or a word. Colons and commas are skipped, because
 * nothing depends on them.
 */
const TOKEN = /"[^"\\]*(?:\\.[^"\\]*)*"|[{}[\]]|[^\s,:"{}[\]]+/g;

function tokenAfter(text: string, place: number): Token {
  TOKEN.lastIndex = place;
  const found = TOKEN.exec(text);
  if (!found) throw new Error(`The JSON text ends within an object, after ${place}`);
  return { text: found[0], start: found.index, end: TOKEN.lastIndex };
}
