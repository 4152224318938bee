import { createHash } from 'node:crypto';
import * as realFileSystem from 'node:fs';
import { dirname, join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import type { ConfigPreview, ConfigWritten } from '#window-bridge/aiConnectionsApi.ts';
import { syncDirectorySync } from '../files/durableFile.ts';
import { errorCodeOf } from '../files/errorCode.ts';
import { SHARED_FILE_MODE, SHARED_FOLDER_MODE, sharedPaths } from '../processes/sharedPaths.ts';
import { clientOfSettings } from './aiApplications.ts';
import { type EditPreview, type EditRefusal, previewMerge, refused } from './configEdit.ts';
import { hasDivergentSibling } from './siblingConfigs.ts';
import { ENTRY_KEY, type ToolHostEntry, withCredential } from './toolHostEntry.ts';

/** The settings file of an AI application, and how it is to start the tool host. */
export interface ConfigChange {
  readonly targetPath: string;
  readonly launch: ToolHostEntry;
  /** Whether an entry of the program that is already there may be replaced. */
  mayReplace(oldEntry: unknown): boolean;
}

export interface ConfigRefusal {
  readonly ok: false;
  readonly reason:
    | EditRefusal['reason']
    | 'parent-missing'
    | 'changed-underneath'
    | 'readback-failed';
}

/** Stands in for the credential in previews. */
const MASKED_CREDENTIAL = '••••••••';

export function previewClientConfig(
  change: ConfigChange,
): Omit<PreviewedConfig, 'alreadyConnected'> | ConfigRefusal {
  const { targetPath } = change;
  const before = readConfig(targetPath);
  const edit = editedConfig(before, change, MASKED_CREDENTIAL);
  if (!edit.ok) return edit;
  const { action, afterText: maskedAfterText } = edit;
  const fingerprint = before?.fingerprint ?? null;
  return { ok: true, targetPath, action, maskedAfterText, fingerprint };
}

type PreviewedConfig = Extract<ConfigPreview, { ok: true }>;

interface ConfigWriting extends ConfigChange {
  readonly credential: string;
  /** The fingerprint of the file that the user saw in the preview. */
  readonly expectedFingerprint: Fingerprint;
  readonly userDataFolder: string;
}

/** Writes what was previewed, unless the file has changed since. Keeps a copy of the old file. */
export function writeClientConfig(
  writing: ConfigWriting,
  fileSystem: ConfigFileSystem = realFileSystem,
): Omit<Extract<ConfigWritten, { ok: true }>, 'connectionId'> | ConfigRefusal {
  const { targetPath, expectedFingerprint } = writing;
  const isExpected = (file: ConfigFile | null) =>
    isDeepStrictEqual(file?.fingerprint ?? null, expectedFingerprint);
  const before = readConfig(targetPath);
  if (!isExpected(before)) return refused('changed-underneath');
  const edit = editedConfig(before, writing, writing.credential);
  if (!edit.ok) return edit;

  const backupPath = before && backUp(writing, before.bytes, new Date());
  if (!isExpected(readConfig(targetPath))) return refused('changed-underneath');
  const after = Buffer.from(edit.afterText);
  rewriteInPlace(targetPath, before?.bytes ?? null, after, fileSystem);
  if (!readConfig(targetPath)?.bytes.equals(after)) return refused('readback-failed');
  const status = hasDivergentSibling(targetPath) ? 'written-divergent' : 'connected';
  return { ok: true, targetPath, backupPath, status };
}

type Fingerprint = PreviewedConfig['fingerprint'];

interface ConfigFile {
  readonly bytes: Buffer;
  readonly fingerprint: Fingerprint;
}

function readConfig(path: string): ConfigFile | null {
  try {
    const { mtimeMs, size } = realFileSystem.statSync(path);
    const bytes = realFileSystem.readFileSync(path);
    const sha256 = createHash('sha256').update(bytes).digest('hex');
    return { bytes, fingerprint: { mtimeMs, size, sha256 } };
  } catch (error) {
    if (errorCodeOf(error) === 'ENOENT') return null;
    throw error;
  }
}

function editedConfig(
  before: ConfigFile | null,
  { targetPath, launch, mayReplace }: ConfigChange,
  credential: string,
): EditPreview | ConfigRefusal {
  const entry = withCredential(launch, credential);
  if (!before) {
    // The folder belongs to the application. If it is missing, the application is probably gone, so
    // the folder is not created.
    const hasFolder = realFileSystem.existsSync(dirname(targetPath));
    return hasFolder ? previewMerge(null, entry, mayReplace) : refused('parent-missing');
  }
  let text: string;
  try {
    text = STRICT_UTF8.decode(before.bytes);
  } catch {
    // The file has another encoding than UTF-8, and writing it back would lose letters.
    return refused('not-json');
  }
  return previewMerge(text, entry, mayReplace);
}

const STRICT_UTF8 = new TextDecoder('utf-8', { fatal: true, ignoreBOM: true });

/**
 * Copies the old settings into a file that only this user can read, because settings may hold
 * credentials of other programs.
 */
function backUp(
  { userDataFolder, targetPath }: ConfigWriting,
  contents: Buffer,
  now: Date,
): string {
  const clientId = clientOfSettings(targetPath)?.id ?? ENTRY_KEY;
  const folder = join(sharedPaths(userDataFolder).clientBackups, clientId);
  realFileSystem.mkdirSync(folder, { recursive: true, mode: SHARED_FOLDER_MODE });
  const stamp = now.toISOString().replaceAll(/[:.]/g, '-');
  const path = join(folder, `${clientId}-${stamp}.bak.json`);
  realFileSystem.writeFileSync(path, contents, { mode: SHARED_FILE_MODE, flush: true });
  syncDirectorySync(folder);
  return path;
}

export type ConfigFileSystem = Pick<
  typeof realFileSystem,
  'openSync' | 'writeSync' | 'ftruncateSync' | 'fsyncSync' | 'closeSync' | 'rmSync'
>;

/**
 * Writes into the existing file, or creates the file if there is none. Replacing it would break
 * links to it and change who may read it.
 */
function rewriteInPlace(
  path: string,
  before: Buffer | null,
  after: Buffer,
  fileSystem: ConfigFileSystem,
): void {
  const file = fileSystem.openSync(path, before ? 'r+' : 'wx', SHARED_FILE_MODE);
  try {
    overwrite(file, after, fileSystem);
  } catch (error) {
    // The old bytes fit even on a full disk, because `overwrite` shortens a file only after
    // everything is written.
    if (before) overwrite(file, before, fileSystem);
    else fileSystem.rmSync(path);
    throw error;
  } finally {
    fileSystem.closeSync(file);
  }
}

/**
 * Overwrites the file's content. Truncates the file only once everything is written, so that the
 * disk space of the old bytes stays reserved.
 */
function overwrite(file: number, bytes: Buffer, fileSystem: ConfigFileSystem): void {
  let written = 0;
  while (written < bytes.length) {
    written += fileSystem.writeSync(file, bytes, written, bytes.length - written, written);
  }
  fileSystem.ftruncateSync(file, bytes.length);
  fileSystem.fsyncSync(file);
}
