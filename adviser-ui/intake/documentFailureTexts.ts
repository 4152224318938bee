/*
 * Turns the reason why a document could not be read into a sentence for the user that names the
 * file and says what to do next. `runDocumentMapper` picks the reason, either from the worker's
 * answer or from the error it caught, and puts the sentence into its refusal. Timeouts have a
 * function of their own because their text needs the deadline.
 */
import { MAX_DOCUMENT_PAGES } from '#engine/imports/importLimits.ts';
import type { DocumentTextFailureReason } from '#workers/documentText/documentTextResult.ts';
import { intakeSourceTooLargeMessage } from './intakeSourceLimit.ts';

/** Explains why a document could not be read. Says so if the file itself is not the cause. */
export function documentFailureMessage(
  reason: DocumentTextFailureReason,
  sourceName: string,
): string {
  const name = `“${sourceName}”`;
  // There is no default case, so under strict null checks a new reason without a sentence here
  // fails to compile.
  switch (reason) {
    case 'encrypted':
      return `${name} is password-protected, so its text cannot be read. Ask the client for a copy without the password — Corvanta will not ask you for one or hold it.`;
    case 'corrupt':
      return `${name} says it is a PDF, but its structure could not be read — it may be damaged or only partly downloaded. Ask the client to send it again.`;
    case 'not_pdf':
      return `${name} is not a PDF. Choose a PDF document, or start again with the source type that matches this file.`;
    case 'too_large':
      return intakeSourceTooLargeMessage(sourceName);
    // The number comes from the shared limit, so the sentence stays right when that limit changes.
    case 'too_many_pages':
      return `${name} has more than the ${MAX_DOCUMENT_PAGES} pages this reader accepts. Split it and bring in the pages that matter.`;
    // The mapper chooses this one when the bytes could not be posted to the worker, so the reader
    // has seen nothing of the file.
    case 'unreadable_input':
      return `The bytes of ${name} could not be read from memory, so nothing was inspected — nothing is known about the file either way. Choose it again.`;
    // Also the mapper's fallback for a caught error that is neither a withdrawal, a timeout nor a
    // failed transfer of the bytes.
    case 'reader_unavailable':
      return `This copy of Corvanta could not start its PDF reader, so no document can be read on this machine right now. Nothing is wrong with ${name} — this is a fault in the installation. Reinstalling usually fixes it; otherwise send us this message.`;
    case 'reader_worker_unavailable':
      return `Corvanta's PDF reader loaded but could not start the background worker it runs in, so no document can be read on this machine right now. Nothing is wrong with ${name} — this is a fault in the installation. Reinstalling usually fixes it; otherwise send us this message.`;
    case 'reader_incompatible':
      return `Corvanta's PDF reader is not one this version of the app can drive, so no document can be read on this machine right now. Nothing is wrong with ${name} — this is a fault in the installation, not the file. Reinstalling usually fixes it; otherwise send us this message.`;
    case 'extraction_failed':
      return `Reading ${name} failed inside the PDF reader for a reason that says nothing about the file — the document may be perfectly good. Try again; if it keeps failing, send us this message.`;
  }
}

/**
 * Rounds to whole seconds: 60,000 ms reads as 60, and a deadline under half a second, such as the
 * 50 ms in the mapper's test, reads as 0.
 */
export function documentTimedOutMessage(sourceName: string, deadlineMs: number): string {
  return `Reading “${sourceName}” was still going after ${Math.round(deadlineMs / 1000)} seconds, so Corvanta stopped it and imported nothing. That does not mean the file is damaged or invalid — some PDFs are far more work to read than their size suggests. Split it and bring in the pages that matter, or ask the client for a simpler export.`;
}
