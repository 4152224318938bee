import type { FileHandle } from 'node:fs/promises';
import { basename } from 'node:path';
import type { Dialogs } from '#platform/system.ts';
import type { AppWindow } from '#platform/windows.ts';
import type {
  OpenPlanFileAnswer,
  SavePlanFileAnswer,
  SavePlanFileOptions,
} from '#window-bridge/desktopApi.ts';
import {
  chooseFileToOpen,
  chooseFileToSave,
  readFailure,
  suggestedFileName,
  writeChosenFile,
} from '../files/chosenFile.ts';
import { openRegularFile, readUpTo } from '../files/regularFile.ts';
import { MAX_PLAN_FILE_CHARS } from './planFileArgument.ts';
import type { RecentFiles } from './recentFiles.ts';

const PLAN_FILE_FILTERS = [{ name: 'Plan files', extensions: ['json'] }];

export async function openPlanFile(
  window: AppWindow,
  dialogs: Dialogs,
  recentFiles: RecentFiles,
): Promise<OpenPlanFileAnswer> {
  const path = await chooseFileToOpen(window, dialogs, PLAN_FILE_FILTERS);
  return path === null ? { ok: false, reason: 'canceled' } : readAndGrant(path, recentFiles);
}

export async function openRecentPlanFile(
  path: string,
  recentFiles: RecentFiles,
): Promise<OpenPlanFileAnswer> {
  if (!recentFiles.has(path)) return { ok: false, reason: 'not_allowed' };
  const answer = await readAndGrant(path, recentFiles);
  if (!answer.ok && answer.reason === 'not_found') recentFiles.remove(path);
  return answer;
}

async function readAndGrant(path: string, recentFiles: RecentFiles): Promise<OpenPlanFileAnswer> {
  const answer = await readPlanFile(path);
  if (answer.ok) recentFiles.grant(path, answer.file.name);
  return answer;
}

async function readPlanFile(path: string): Promise<OpenPlanFileAnswer> {
  const name = basename(path);
  try {
    await using file = await openRegularFile(path);
    // Checked before the size. Otherwise a large backup of the whole library would be refused as
    // too large, without a hint where to restore it.
    if (name.toLowerCase().endsWith('.zqcomplete') || (await startsAsArchive(file))) {
      return { ok: false, reason: 'complete_backup_use_settings' };
    }
    const { size } = await file.stat();
    const bytes = size > MAX_PLAN_FILE_CHARS ? null : await readUpTo(file, MAX_PLAN_FILE_CHARS);
    if (bytes === null) return { ok: false, reason: 'too_large' };
    // `TextDecoder` drops the byte order mark that some editors put first. Reading the file as text
    // would keep it.
    const content = new TextDecoder().decode(bytes);
    return { ok: true, file: { path, name, content } };
  } catch (error) {
    return readFailure(error);
  }
}

/** The first bytes of a ZIP archive, and of one that holds nothing. */
const ARCHIVE_STARTS = ['PK\x03\x04', 'PK\x05\x06'];

async function startsAsArchive(file: FileHandle): Promise<boolean> {
  const { buffer, bytesRead } = await file.read(Buffer.alloc(4), 0, 4, 0);
  return ARCHIVE_STARTS.includes(buffer.toString('latin1', 0, bytesRead));
}

/** Saves a plan file. Saves without a dialog only to a path that the user has chosen before. */
export async function savePlanFile(
  content: string,
  { path, suggestedName }: SavePlanFileOptions,
  window: AppWindow,
  dialogs: Dialogs,
  recentFiles: RecentFiles,
): Promise<SavePlanFileAnswer> {
  // Measured in bytes, as when the file is opened again.
  if (Buffer.byteLength(content) > MAX_PLAN_FILE_CHARS) return { ok: false, reason: 'too_large' };
  if (!isJson(content)) return { ok: false, reason: 'invalid_json' };
  if (path !== undefined && !recentFiles.isGranted(path)) {
    return { ok: false, reason: 'not_allowed' };
  }
  const name = suggestedFileName(suggestedName, defaultBackupName());
  const target = path ?? (await chooseFileToSave(window, dialogs, name, PLAN_FILE_FILTERS));
  if (target === null) return { ok: false, reason: 'canceled' };
  const written = await writeChosenFile(target, content);
  if (written.ok) recentFiles.grant(written.path, written.name);
  return written;
}

function isJson(text: string): boolean {
  try {
    JSON.parse(text);
    return true;
  } catch {
    return false;
  }
}

function defaultBackupName(): string {
  return `corvanta-backup-${new Date().toISOString().slice(0, 10)}.json`;
}
