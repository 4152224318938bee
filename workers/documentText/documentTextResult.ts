export interface DocumentTextRequest {
  /** The whole file. */
  readonly bytes: Uint8Array;
  readonly maxBytes: number;
}

export type DocumentTextResult =
  | {
      readonly ok: true;
      /** Those that could be read, in their order. */
      readonly pages: readonly DocumentPage[];
      readonly summary: DocumentTextSummary;
    }
  | DocumentTextFailure;

export interface DocumentPage {
  /** Its number in the document, from 1. */
  readonly page: number;
  readonly text: string;
  /** It shows an image and has no text, as scans do. */
  readonly imageOnly: boolean;
  /** The text is only the beginning of what the page holds. */
  readonly truncated: boolean;
}

export interface DocumentTextSummary {
  readonly totalPages: number;
  readonly pagesExtracted: number;
  readonly unreadablePages: readonly number[];
  readonly imageOnlyPages: number;
  /** The whole document is a scan. */
  readonly noTextExtracted: boolean;
  readonly totalTextChars: number;
  readonly truncated: boolean;
  /** In the order in which they were met. */
  readonly truncatedBy: readonly TextLimit[];
}

/** What a page may hold, and what all of them may hold together. */
export type TextLimit = 'page_text_cap' | 'document_text_cap';

export interface DocumentTextFailure {
  readonly ok: false;
  readonly reason: DocumentTextFailureReason;
  readonly message: string;
}

export type DocumentTextFailureReason =
  | 'unreadable_input'
  | 'too_large'
  | 'not_pdf'
  | 'reader_unavailable'
  | 'reader_worker_unavailable'
  | 'reader_incompatible'
  | 'too_many_pages'
  | 'encrypted'
  | 'corrupt'
  | 'extraction_failed';
