import { readFileSync } from 'node:fs';
import { parseJson } from '#archive-parser/records/recordKinds.ts';
import { isPlainRecord, type JsonRecord } from '#engine/foundation/jsonValues.ts';
import { errorCodeOf } from '../files/errorCode.ts';
import { withoutByteOrderMark } from './jsonObjectScan.ts';

/** How an AI application starts the tool host, in the format of its settings. */
export interface ToolHostEntry {
  readonly command: string;
  readonly args: readonly string[];
  readonly env: Readonly<Record<string, string>>;
}

/** The key of the program's entry among the `mcpServers` in an AI application's settings. */
export const ENTRY_KEY = 'corvanta';

const CREDENTIAL_VARIABLE = 'ZQ_MCP_CREDENTIAL';

export function withCredential(entry: ToolHostEntry, credential: string): ToolHostEntry {
  return { ...entry, env: { ...entry.env, [CREDENTIAL_VARIABLE]: credential } };
}

/**
 * The credential in an entry. It can be any value, because anybody may have edited the settings.
 */
export function credentialOf(entry: unknown): unknown {
  return variablesOf(entry)[CREDENTIAL_VARIABLE];
}

export function variablesOf(entry: unknown): JsonRecord {
  return recordIn(entry, 'env') ?? {};
}

export type ReadEntry =
  | { readonly kind: 'found'; readonly entry: JsonRecord }
  | { readonly kind: 'config-missing' | 'config-unreadable' | 'entry-missing' };

/** Reads the program's entry from an AI application's settings file. */
export function readEntry(path: string): ReadEntry {
  let text: string;
  try {
    text = readFileSync(path, 'utf8');
  } catch (error) {
    const code = errorCodeOf(error);
    const isMissing = code === 'ENOENT' || code === 'ENOTDIR';
    return { kind: isMissing ? 'config-missing' : 'config-unreadable' };
  }
  const settings = parseJson(withoutByteOrderMark(text));
  if (settings === undefined) return { kind: 'config-unreadable' };
  const entry = recordIn(recordIn(settings, 'mcpServers'), ENTRY_KEY);
  return entry ? { kind: 'found', entry } : { kind: 'entry-missing' };
}

function recordIn(value: unknown, member: string): JsonRecord | null {
  const found = isPlainRecord(value) ? value[member] : undefined;
  return isPlainRecord(found) ? found : null;
}
