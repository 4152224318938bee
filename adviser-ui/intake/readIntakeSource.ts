/*
 * Turns a chosen file or typed 1040 values into a draft plan, together with facts that identify
 * the source. For a file, control runs from the open dialog through `onChosen` to the document
 * mapper or a text mapper, depending on the source type. Refused files and mapper failures come
 * back as values with `ok: false`, so callers branch on `ok`.
 */
import type { IntakeSource as IntakeSourceFacts } from '#archive-parser/records/intake/intakeSessionBody.ts';
import type { TenFortyInputs } from '#engine/imports/form1040Inputs.ts';
import type { DraftPlan } from '#engine/imports/importReview.ts';
import type { DesktopApi, IntakeSource, IntakeSourceAnswer } from '#window-bridge/desktopApi.ts';
import { runDocumentMapper } from './documentMapper.ts';
import { runFileMapper, runGuided1040, type TextSourceType } from './fileMapper.ts';
import { intakeSourceTooLargeMessage } from './intakeSourceLimit.ts';
import { SOURCE_LABELS } from './intakeTexts.ts';

/**
 * A draft with facts about its source, or a message that says why there is none. The message is
 * null if the user canceled or stopped the reading.
 */
export type ReadSource =
  | { readonly ok: true; readonly draft: DraftPlan; readonly identity: SourceIdentity }
  | { readonly ok: false; readonly message: string | null };

type SourceIdentity = Pick<IntakeSourceFacts, 'sourceName' | 'sourceSha256' | 'sourceBytes'>;

/** Lets the adviser choose a file, and drafts a plan from it. */
export async function readIntakeFile(
  sourceType: TextSourceType | 'pdf-document',
  { openIntakeSource }: Pick<DesktopApi, 'openIntakeSource'>,
  signal: AbortSignal,
  onChosen: (fileName: string) => void,
): Promise<ReadSource> {
  // The intent does not guarantee the kind of content: a text source can still be answered with a
  // binary file, which `runTextMapper` turns into a message.
  const intent = sourceType === 'pdf-document' ? 'document' : 'text';
  // A rejected call is treated like an answer with `read_error`, so both take the same path below.
  const answer = await openIntakeSource(intent).catch(() => UNREADABLE);
  // Checked before the answer is looked at, so that a stop while the dialog was open shows neither
  // an error nor a file name.
  if (signal.aborted) return STOPPED;
  if (!answer.ok) return { ok: false, message: openIntakeSourceFailureMessage(answer.reason) };
  const { source } = answer;
  // Called before the mapping, so that the caller knows the name while a long document is still
  // being read.
  onChosen(source.name);
  const mapped =
    sourceType === 'pdf-document'
      ? await runDocumentMapper(bytesOf(source), source.name, { signal })
      : runTextMapper(sourceType, source);
  // No result from a mapper counts as a stop, not as a failure, and therefore carries no message.
  if (!mapped) return STOPPED;
  const { name: sourceName, sha256: sourceSha256, bytes: sourceBytes } = source;
  return mapped.ok ? { ...mapped, identity: { sourceName, sourceSha256, sourceBytes } } : mapped;
}

const UNREADABLE = { ok: false, reason: 'read_error' } as const;
const STOPPED = { ok: false, message: null } as const;

/** Null if the user closed the file dialog. */
function openIntakeSourceFailureMessage(
  reason: Extract<IntakeSourceAnswer, { readonly ok: false }>['reason'],
): string | null {
  // There is no default case, so under strict null checks a new reason fails to compile until it
  // has a text here.
  switch (reason) {
    case 'canceled':
      return null;
    case 'too_large':
      return intakeSourceTooLargeMessage();
    case 'not_found':
      return 'That file is no longer where it was. Choose it again.';
    case 'read_error':
      return 'That file could not be read. Check that it can be opened, or choose a copy of it.';
  }
}

/**
 * The bytes of a document. The branch for text only satisfies the type, because documents always
 * arrive as bytes.
 */
const bytesOf = (source: IntakeSource): Uint8Array =>
  source.kind === 'binary' ? source.data : new TextEncoder().encode(source.content);

function runTextMapper(sourceType: TextSourceType, source: IntakeSource) {
  // What the file contains decides, not its name: a PDF renamed to end in .csv still arrives as
  // binary and gets the message below. The PDF case is kept apart because there is a source type
  // that can take such a file.
  if (source.kind === 'text') return runFileMapper(sourceType, source.content, source.name);
  const name = `“${source.name}”`;
  const expected = `${SOURCE_LABELS[sourceType]} expects a text file (CSV or JSON)`;
  const message =
    source.format === 'pdf'
      ? `${name} is a PDF document, and ${expected}. Choose a different file, or start again and choose ${SOURCE_LABELS['pdf-document']}.`
      : `${name} is not a text file — its bytes are binary, whatever it is named, so it is something like a spreadsheet workbook, an image or an archive rather than saved-out text. ${expected}: export one from whatever made this file, and choose that.`;
  return { ok: false, message } as const;
}

export function readTypedReturn(inputs: TenFortyInputs): ReadSource {
  const mapped = runGuided1040(inputs);
  // No file stands behind typed values, so a fixed label serves as the name and the size is 0.
  const identity = { sourceName: 'Guided 1040 entry', sourceSha256: '', sourceBytes: 0 };
  return mapped.ok ? { ...mapped, identity } : mapped;
}
