import type { DocumentTextFailure, DocumentTextFailureReason } from './documentTextResult.ts';

interface FailureContext {
  /** The limit that was exceeded, in bytes or pages. */
  readonly limit?: number;
  /** What the PDF package has reported, or which parts of it are missing. */
  readonly detail?: string;
}

export function documentTextFailure(
  reason: DocumentTextFailureReason,
  context: FailureContext = {},
): DocumentTextFailure {
  return { ok: false, reason, message: failureMessage(reason, context) };
}

export function failureMessage(
  reason: DocumentTextFailureReason,
  { limit = 0, detail = '' }: FailureContext,
): string {
  const because = detail && ` (${detail})`;
  switch (reason) {
    case 'unreadable_input':
      return 'This file could not be read from memory because its data had already been handed off elsewhere. Choose the file again, or enter the values by hand.';
    case 'too_large':
      return `This file is larger than the ${byteSize(limit)} limit, so it was not opened. Split it, or enter the values by hand.`;
    case 'not_pdf':
      return 'This file is not a PDF. Choose a PDF, or enter the values by hand.';
    case 'reader_unavailable':
      return '';
    case 'reader_worker_unavailable':
      return `PDF reading is unavailable: the reader has no background part in this window, and none can be loaded${because}.`;
    case 'reader_incompatible':
      return `PDF reading is unavailable: the installed reader is not one that this application can use${because}.`;
    case 'too_many_pages':
      return `This document has more than ${limit} ${limit === 1 ? 'page' : 'pages'}, which is past the limit. Extract the pages you need, or enter the values by hand.`;
    case 'encrypted':
      return 'This PDF is password-protected, so its text cannot be read. Remove the password and try again, or enter the values by hand.';
    case 'corrupt':
      return `This PDF could not be read${because}. The file may be damaged or only partly downloaded.`;
    case 'extraction_failed':
      return `Something went wrong while reading this PDF${because}. The document itself may be perfectly fine. Try again, or enter the values by hand.`;
  }
}

/** Such as "25 MB" or "9.5 MB". */
function byteSize(bytes: number): string {
  const [unit, size] =
    bytes >= 1024 ** 2 ? ['MB', 1024 ** 2] : bytes >= 1024 ? ['KB', 1024] : ['bytes', 1];
  const count = bytes / size;
  if (unit === 'bytes') return `${count} ${count === 1 ? 'byte' : 'bytes'}`;
  return `${Number.isInteger(count) ? count : count.toFixed(1)} ${unit}`;
}
