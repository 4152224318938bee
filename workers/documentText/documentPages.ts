import { sumOf } from '#engine/foundation/sumOf.ts';
import {
  loweredLimit,
  MAX_DOCUMENT_TEXT_CHARS,
  MAX_PAGE_TEXT_CHARS,
} from '#engine/imports/importLimits.ts';
import type {
  DocumentPage,
  DocumentTextResult,
  DocumentTextSummary,
  TextLimit,
} from './documentTextResult.ts';
import { readPageText } from './pageTextReader.ts';
import { failureReasonOf, type PdfDocument, type PdfExtractor, showsImage } from './pdfReader.ts';

export interface PageTextLimits {
  readonly maxPageTextChars?: number | undefined;
  readonly maxTotalTextChars?: number | undefined;
}

/**
 * Reads one page after another until the text limit is reached, and skips pages that cannot be
 * read. Throws if none can be read, or if one is encrypted.
 */
export async function readPages(
  pdf: PdfDocument,
  extractor: PdfExtractor,
  { maxPageTextChars, maxTotalTextChars }: PageTextLimits,
): Promise<DocumentTextResult> {
  const maxChars = loweredLimit(MAX_PAGE_TEXT_CHARS, maxPageTextChars);
  let room = loweredLimit(MAX_DOCUMENT_TEXT_CHARS, maxTotalTextChars);
  const pages: DocumentPage[] = [];
  const failures = new Map<number, unknown>();
  const limitsMet = new Set<TextLimit>();
  for (let number = 1; number <= pdf.numPages; number += 1) {
    if (room === 0) {
      limitsMet.add('document_text_cap');
      break;
    }
    try {
      const { cutBy, ...page } = await readPage(pdf, extractor, { number, maxChars, room });
      pages.push({ ...page, truncated: cutBy !== undefined });
      room -= page.text.length;
      if (cutBy) limitsMet.add(cutBy);
    } catch (error) {
      if (failureReasonOf(error) === 'encrypted') throw error;
      failures.set(number, error);
    }
  }
  if (failures.size > 0 && failures.size === pdf.numPages) {
    const errors = [...failures.values()];
    throw errors.find((error) => failureReasonOf(error) === 'corrupt') ?? errors[0];
  }
  const summary = summaryOf(pdf.numPages, pages, [...failures.keys()], [...limitsMet]);
  return { ok: true, pages, summary };
}

async function readPage(
  pdf: PdfDocument,
  extractor: PdfExtractor,
  {
    number,
    ...limits
  }: { readonly number: number; readonly maxChars: number; readonly room: number },
) {
  const page = await pdf.getPage(number);
  try {
    const { hasText, ...read } = await readPageText(page, limits);
    // Only pages without text are searched for images, because `showsImage` waits until all images
    // of the page are decoded.
    return { page: number, imageOnly: !hasText && (await showsImage(page, extractor)), ...read };
  } finally {
    page.cleanup();
  }
}

function summaryOf(
  totalPages: number,
  pages: readonly DocumentPage[],
  unreadablePages: readonly number[],
  truncatedBy: readonly TextLimit[],
): DocumentTextSummary {
  const imageOnlyPages = pages.filter(({ imageOnly }) => imageOnly).length;
  const isWithoutText = pages.every(({ text, truncated }) => text === '' && !truncated);
  return {
    totalPages,
    pagesExtracted: pages.length,
    unreadablePages,
    imageOnlyPages,
    noTextExtracted: imageOnlyPages > 0 && isWithoutText && unreadablePages.length === 0,
    totalTextChars: sumOf(pages.map(({ text }) => text.length)),
    truncated: truncatedBy.length > 0,
    truncatedBy,
  };
}
