/*
 * Turns the user's choice in an open dialog into an answer for the page. The chosen file is
 * opened, measured and read up to a limit; its bytes are then hashed, classified and packed as
 * text or binary. A closed dialog or an oversized file ends the path early with a reason, and
 * errors from opening or reading go through readFailure.
 */
import { createHash } from 'node:crypto';
import { basename } from 'node:path';
import type { Dialogs } from '#platform/system.ts';
import type { AppWindow } from '#platform/windows.ts';
import { decodeSourceText } from '#window-bridge/decodeSourceText.ts';
import type { IntakeSource, IntakeSourceAnswer } from '#window-bridge/desktopApi.ts';
import { chooseFileToOpen, readFailure } from '../files/chosenFile.ts';
import { openRegularFile, readUpTo } from '../files/regularFile.ts';
import { MAX_PLAN_FILE_CHARS } from '../planFiles/planFileArgument.ts';

const INTAKE_SOURCE_FILTERS = [
  { name: 'Client files', extensions: ['csv', 'json', 'pdf', 'txt', 'tsv'] },
];
const BINARY_SNIFF_BYTES = 1_024;
const PDF_HEADER_SEARCH_BYTES = 1_024;

/** Reads a client's file that the user chooses, and identifies its exact content by a hash. */
export async function openIntakeSource(
  intent: 'document' | 'text',
  window: AppWindow,
  dialogs: Dialogs,
): Promise<IntakeSourceAnswer> {
  const path = await chooseFileToOpen(window, dialogs, INTAKE_SOURCE_FILTERS);
  if (path === null) return { ok: false, reason: 'canceled' };
  try {
    // The handle is closed on every way out of this block, including the early return and an
    // error.
    await using file = await openRegularFile(path);
    const { size } = await file.stat();
    // The size spares reading a file that is already too large. The cap is passed on as well,
    // because the file can grow after it was measured.
    const bytes = size > MAX_PLAN_FILE_CHARS ? null : await readUpTo(file, MAX_PLAN_FILE_CHARS);
    if (bytes === null) return { ok: false, reason: 'too_large' };
    return { ok: true, source: describeSource(basename(path), bytes, intent === 'document') };
  } catch (error) {
    return readFailure(error);
  }
}

function describeSource(name: string, bytes: Buffer, isDocument: boolean): IntakeSource {
  // The hash covers the raw bytes, before any decoding, so a byte order mark changes it even
  // though the text looks the same.
  const sha256 = createHash('sha256').update(bytes).digest('hex');
  const identity = { name, sha256, bytes: bytes.length };
  const kind = classifySourceBytes(bytes);
  // A PDF stays binary even when text was asked for, and plain text asked for as a document
  // becomes binary with the format 'unknown'.
  if (kind === 'text' && !isDocument) {
    return { kind, ...identity, content: decodeSourceText(bytes) };
  }
  const format = kind === 'pdf' ? 'pdf' : 'unknown';
  return { kind: 'binary', format, ...identity, data: bytes };
}

/**
 * The PDF check comes first because a PDF may hold zero bytes early on and would then count as
 * plain binary. An empty file is text.
 */
export function classifySourceBytes(bytes: Buffer): 'pdf' | 'binary' | 'text' {
  if (isPdfBytes(bytes)) return 'pdf';
  return bytes.subarray(0, BINARY_SNIFF_BYTES).includes(0) ? 'binary' : 'text';
}

/**
 * Whether the bytes begin with a PDF signature. A byte order mark and white space may precede it.
 */
function isPdfBytes(bytes: Buffer): boolean {
  // Latin-1 maps each byte to one character, so the pattern below can match byte values directly.
  const start = bytes.toString('latin1', 0, PDF_HEADER_SEARCH_BYTES);
  return /^(?:\xEF\xBB\xBF)?[\t-\r ]*%PDF-/.test(start);
}
