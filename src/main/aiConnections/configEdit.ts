import { isDeepStrictEqual } from 'node:util';
import { parseJson } from '#archive-parser/records/recordKinds.ts';
import { isPlainRecord, type JsonRecord } from '#engine/foundation/jsonValues.ts';
import type { ConfigPreview } from '#window-bridge/aiConnectionsApi.ts';
import {
  analyzeJson,
  type ObjectSpan,
  scanObject,
  withoutByteOrderMark,
} from './jsonObjectScan.ts';
import { formatMcpConfigJson } from './manualConfigText.ts';
import { ENTRY_KEY, type ToolHostEntry } from './toolHostEntry.ts';

export type EditAction = Extract<ConfigPreview, { ok: true }>['action'];

export type EditPreview =
  { readonly ok: true; readonly action: EditAction; readonly afterText: string } | EditRefusal;

export interface EditRefusal {
  readonly ok: false;
  readonly reason:
    | 'empty'
    | 'not-json'
    | 'root-not-object'
    | 'mcpservers-duplicated'
    | 'mcpservers-not-object'
    | 'entry-exists'
    | 'entry-duplicated'
    | 'verification-failed';
}

/**
 * Puts the program's entry into the text of an AI application's settings. All other settings keep
 * every byte, because people and other programs write these files too. `existing` is null if there
 * is no file.
 */
export function previewMerge(
  existing: string | null,
  entry: ToolHostEntry,
  mayReplace: (oldEntry: unknown) => boolean,
): EditPreview {
  if (existing === null) {
    return { ok: true, action: 'create', afterText: formatMcpConfigJson(entry) };
  }
  const analysis = analyzeJson(existing);
  if (!analysis.ok) return analysis;
  const edit = editOf(existing, analysis.root, entry, mayReplace);
  if ('reason' in edit) return edit;
  const inserted = existing.includes('\r\n')
    ? edit.inserted.replaceAll('\n', '\r\n')
    : edit.inserted;
  const afterText = existing.slice(0, edit.start) + inserted + existing.slice(edit.end);
  return isAsExpected(afterText, analysis.value, entry)
    ? { ok: true, action: edit.action, afterText }
    : refused('verification-failed');
}

/** Replaces the text between two positions with `inserted`. */
interface Splice {
  readonly start: number;
  readonly end: number;
  readonly inserted: string;
}

function editOf(
  text: string,
  root: ObjectSpan,
  entry: ToolHostEntry,
  mayReplace: (oldEntry: unknown) => boolean,
): (Splice & { readonly action: EditAction }) | EditRefusal {
  const [servers, ...otherServers] = root.members.filter(({ key }) => key === 'mcpServers');
  if (otherServers.length > 0) return refused('mcpservers-duplicated');
  if (!servers) {
    const member = { key: 'mcpServers', value: { [ENTRY_KEY]: entry } };
    return { action: 'add-mcpservers', ...firstMember(text, root, member, INDENT) };
  }
  if (text[servers.valueStart] !== '{') return refused('mcpservers-not-object');

  const span = scanObject(text, servers.valueStart);
  const [old, ...others] = span.members.filter(({ key }) => key === ENTRY_KEY);
  if (!old) {
    const member = { key: ENTRY_KEY, value: entry };
    return { action: 'add-entry', ...firstMember(text, span, member, INDENT + INDENT) };
  }
  const { keyStart, valueStart: start, valueEnd: end } = old;
  const isOurs = [old, ...others].every(({ valueStart, valueEnd }) =>
    mayReplace(JSON.parse(text.slice(valueStart, valueEnd))),
  );
  if (!isOurs) return refused('entry-exists');
  if (others.length > 0) return refused('entry-duplicated');
  const inserted = jsonAt(indentBefore(text, keyStart), entry);
  return { action: 'replace-entry', start, end, inserted };
}

const INDENT = '  ';

/** Inserts a member before all others, so that their commas stay as they are. */
function firstMember(
  text: string,
  { open, close, members: [first] }: ObjectSpan,
  { key, value }: { readonly key: string; readonly value: object },
  usualIndent: string,
): Splice {
  const [, ownIndent] = /\n([^\n]*)$/.exec(text.slice(open + 1, first?.keyStart ?? open + 1)) ?? [];
  const indent = ownIndent ?? usualIndent;
  const member = `"${key}": ${jsonAt(indent, value)}`;
  if (first) {
    return { start: first.keyStart, end: first.keyStart, inserted: `${member},\n${indent}` };
  }
  const closingIndent = indent.slice(INDENT.length);
  return { start: open + 1, end: close, inserted: `\n${indent}${member}\n${closingIndent}` };
}

/** Formats a value as JSON. Every line but the first begins with `indent`. */
function jsonAt(indent: string, value: object): string {
  return JSON.stringify(value, null, INDENT).replaceAll('\n', `\n${indent}`);
}

/** The indentation of the line that contains `place`. */
function indentBefore(text: string, place: number): string {
  const lineStart = text.lastIndexOf('\n', place) + 1;
  return /^[ \t]*/.exec(text.slice(lineStart))?.[0] ?? '';
}

/** Whether the new text, read as JSON, differs from the old one only in the program's entry. */
function isAsExpected(afterText: string, before: JsonRecord, entry: ToolHostEntry): boolean {
  const oldServers = isPlainRecord(before['mcpServers']) ? before['mcpServers'] : {};
  const mcpServers = { ...oldServers, [ENTRY_KEY]: entry };
  const after = parseJson(withoutByteOrderMark(afterText));
  return isDeepStrictEqual(after, { ...before, mcpServers });
}

export const refused = <Reason extends string>(reason: Reason) => ({ ok: false, reason }) as const;
