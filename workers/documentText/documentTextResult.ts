export interface DocumentTextRequest {
  /** The whole file. */
  readonly bytes: Uint8Array;
  readonly maxBytes: number;
}

export type DocumentTextResult =
  | {
      readonly ok: true;
      /** The pages that were read, in their order. */
      readonly pages: readonly DocumentPage[];
      readonly summary: DocumentTextSummary;
    }
  | DocumentTextFailure;

export interface DocumentPage {
  /** The page number in the document, from 1. */
  readonly page: number;
  readonly text: string;
  /** Whether the page shows an image but has no text, like a scan. */
  readonly imageOnly: boolean;
  /** Whether a limit cut off the end of the text. */
  readonly truncated: boolean;
}

export interface DocumentTextSummary {
  readonly totalPages: number;
  readonly pagesExtracted: number;
  readonly unreadablePages: readonly number[];
  readonly imageOnlyPages: number;
  /** Whether the document has scanned pages but no text. False if a page could not be read. */
  readonly noTextExtracted: boolean;
  readonly totalTextChars: number;
  readonly truncated: boolean;
  /** In the order in which the limits were reached. */
  readonly truncatedBy: readonly TextLimit[];
}

/** The limit for the text of one page, and the limit for all pages together. */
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
