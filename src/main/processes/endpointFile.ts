import { mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { errorCodeOf } from '../files/errorCode.ts';
import { SHARED_FILE_MODE, SHARED_FOLDER_MODE } from './sharedPaths.ts';

/** Where a server of this machine listens, and the token that it asks for. */
export interface EndpointRecord {
  readonly port: number;
  readonly token: string;
  readonly pid: number;
  /** Distinguishes the server from another program that uses its port later. */
  readonly instanceId: string;
}

export type EndpointRead =
  | { readonly kind: 'absent' }
  | { readonly kind: 'unreadable' }
  | { readonly kind: 'ok'; readonly endpoint: EndpointRecord };

export const MIN_TOKEN_LENGTH = 32;
export const MAX_TOKEN_LENGTH = 128;
export const MAX_INSTANCE_ID_LENGTH = 64;

export function writeEndpointFile(
  file: string,
  { port, token, pid, instanceId }: EndpointRecord,
  {
    rename = renameSync,
    onRenameFallback,
  }: { rename?: typeof renameSync; onRenameFallback?: (error: unknown) => void } = {},
): void {
  mkdirSync(dirname(file), { recursive: true, mode: SHARED_FOLDER_MODE });
  const text = `${JSON.stringify({ port, token, pid, instanceId }, null, 2)}\n`;
  const stage = `${file}.${process.pid}.tmp`;
  try {
    writeFileSync(stage, text, { mode: SHARED_FILE_MODE });
  } catch (error) {
    removeStage(stage);
    throw error;
  }
  try {
    rename(stage, file);
  } catch (error) {
    // Windows may refuse to replace a file that somebody has open.
    onRenameFallback?.(error);
    removeStage(stage);
    writeFileSync(file, text, { mode: SHARED_FILE_MODE });
  }
}

/**
 * Deletes the temporary file if possible. On Windows this may fail while a virus scanner has the
 * file open.
 */
function removeStage(stage: string): void {
  try {
    rmSync(stage, { force: true });
  } catch {
    // The temporary file stays.
  }
}

export function readEndpointFile(
  file: string,
  {
    readFile = (path) => readFileSync(path, 'utf8'),
    requireLivePid = false,
  }: { readFile?: (path: string) => string; requireLivePid?: boolean } = {},
): EndpointRead {
  let endpoint: EndpointRecord | null;
  try {
    endpoint = parseEndpointRecord(JSON.parse(readFile(file)));
  } catch (error) {
    return { kind: errorCodeOf(error) === 'ENOENT' ? 'absent' : 'unreadable' };
  }
  if (!endpoint) return { kind: 'unreadable' };
  if (requireLivePid && !isPidAlive(endpoint.pid)) return { kind: 'absent' };
  return { kind: 'ok', endpoint };
}

export function parseEndpointRecord(value: unknown): EndpointRecord | null {
  if (!isPlainRecord(value)) return null;
  const { port, token, pid, instanceId } = value;
  const isWhole =
    isWholeBetween(port, 1, 65_535) &&
    isTextBetween(token, MIN_TOKEN_LENGTH, MAX_TOKEN_LENGTH) &&
    isWholeBetween(pid, 1, Number.MAX_SAFE_INTEGER) &&
    isTextBetween(instanceId, 1, MAX_INSTANCE_ID_LENGTH);
  return isWhole ? { port, token, pid, instanceId } : null;
}

const isWholeBetween = (value: unknown, least: number, most: number): value is number =>
  Number.isSafeInteger(value) && (value as number) >= least && (value as number) <= most;

const isTextBetween = (value: unknown, least: number, most: number): value is string =>
  typeof value === 'string' && value.length >= least && value.length <= most;

/** Deletes the record of this server, unless another server has replaced it already. */
export function clearEndpointFile(file: string, instanceId: string): void {
  const read = readEndpointFile(file);
  if (read.kind === 'ok' && read.endpoint.instanceId === instanceId) rmSync(file, { force: true });
}

export function isPidAlive(pid: number): boolean {
  try {
    process.kill(pid, 0);
    return true;
  } catch (error) {
    // EPERM: the process exists, but belongs to another user.
    return errorCodeOf(error) === 'EPERM';
  }
}
