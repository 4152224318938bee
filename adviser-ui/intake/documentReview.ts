import { documentNote, type ImportReviewLine } from '#engine/imports/importReview.ts';
import type {
  DocumentPage,
  DocumentTextSummary,
} from '#workers/documentText/documentTextResult.ts';
import { pagesWord } from './documentPageItems.ts';
import { pageLocator } from './migrationIdentification.ts';

/**
 * Turns a document into one note for each of its `pages`, after the notes in `leading`. If all notes
 * together take more than `budget` bytes, the last pages are left out, and another note says how
 * many.
 */
export function buildDocumentReview(
  pages: readonly DocumentPage[],
  summary: DocumentTextSummary,
  sourceName: string,
  budget: number,
  leading: readonly ImportReviewLine[] = [],
): readonly ImportReviewLine[] {
  const pageNotes = pages.map((page) => pageNote(page, sourceName));
  const trailing = notesOnReading(pages, summary, sourceName);
  const everything = [...leading, ...pageNotes, ...trailing];
  if (pages.length === 0 || costOf(everything) <= budget) return everything;
  const widest = omittedPagesNote(pages.length, pages.length, pages.length, sourceName);
  let room = budget - costOf([...leading, ...trailing]) - costOf(widest) - 1;
  const kept: ImportReviewLine[] = [];
  for (const note of pageNotes) {
    room -= costOf(note) + 1;
    if (room < 0) break;
    kept.push(note);
  }
  const omitted = pages.length - kept.length;
  return [
    ...leading,
    ...kept,
    ...trailing,
    omittedPagesNote(kept.length, pages.length, omitted, sourceName),
  ];
}

/** The note has no `confidence`, which marks it as the text of a page for `isPage`. */
function pageNote(page: DocumentPage, sourceName: string): ImportReviewLine {
  return {
    status: 'unmapped',
    source: `${sourceName} — page ${page.page}`,
    detail: wordingOf(page),
    locator: pageLocator(page.page),
  };
}

function wordingOf({ text, truncated, imageOnly }: DocumentPage): string {
  if (truncated) {
    return `Only the beginning of this page is shown — the reader stopped at its text limit, so the rest of the page is not here.\n\n${text}`;
  }
  if (text !== '') return text;
  return imageOnly
    ? 'This page is a scan: it is a picture with no text layer, so nothing on it could be read. Reading a scan needs OCR, which Corvanta does not do — type this page in by hand, or ask the client for a PDF that was generated rather than scanned.'
    : 'This page was read and holds no text. It is blank — not a scan, so there is nothing here for OCR to recover either.';
}

function notesOnReading(
  pages: readonly DocumentPage[],
  summary: DocumentTextSummary,
  sourceName: string,
): ImportReviewLine[] {
  const { unreadablePages, noTextExtracted, truncated } = summary;
  const notes: ImportReviewLine[] = [];
  const add = (title: string, text: string) =>
    notes.push(documentNote(`${sourceName} — ${title}`, text));
  if (unreadablePages.length > 0) {
    const isOne = unreadablePages.length === 1;
    add(
      'unreadable pages',
      `The reader could not read ${pagesWord(isOne)} ${unreadablePages.join(', ')} at all. Nothing is known about what ${isOne ? 'it holds' : 'they hold'} — this is not the same as being blank or being a scan. The other pages were read normally and are listed here.`,
    );
  }
  if (noTextExtracted) {
    add(
      'no readable text',
      'Every page of this document is a scan. No text could be read from any of it, so this intake carries no figures — reading it needs OCR, which Corvanta does not do. Type the figures in by hand, or ask the client for a PDF that was generated rather than scanned.',
    );
  }
  if (truncated) add('reader limits', readerLimitsDetail(summary));
  if (pages.length === 0 && notes.length === 0) {
    add(
      'no pages',
      'This document was opened and read without any trouble, and it holds no pages at all — so there was nothing to extract and this intake carries none of its text. A PDF with no pages is almost always a failed or interrupted export: ask the client to save the statement again, and check that the file opens in a PDF viewer before sending it.',
    );
  }
  return notes;
}

function readerLimitsDetail({
  truncatedBy,
  pagesExtracted,
  totalPages,
}: DocumentTextSummary): string {
  const sentences: string[] = [];
  const isStopped = truncatedBy.includes('document_text_cap');
  if (isStopped) {
    sentences.push(
      `The reader stopped short of the whole document: ${pagesExtracted} of ${totalPages} pages were read and the rest are not here at all, because it reached the limit on how much text is kept from one document.`,
    );
  }
  if (truncatedBy.includes('page_text_cap')) {
    sentences.push(
      isStopped
        ? 'The text of at least one page that WAS read is also clipped: it held more than the limit on how much of any one page is kept.'
        : 'No pages are missing — the reader worked through the document. What is clipped is the text of individual pages: at least one page held more than the limit on how much of any one page is kept, and that page’s own note says where its text stops.',
    );
  }
  return [
    ...sentences,
    'What is here was read accurately; it is not everything the document holds.',
  ].join(' ');
}

/** The size of the notes as JSON in UTF-8, in bytes. */
function costOf(notes: ImportReviewLine | readonly ImportReviewLine[]): number {
  return new TextEncoder().encode(JSON.stringify(notes)).length;
}

function omittedPagesNote(
  kept: number,
  extracted: number,
  omitted: number,
  sourceName: string,
): ImportReviewLine {
  return documentNote(
    `${sourceName} — pages not included`,
    `This intake carries the text of the first ${kept} of ${extracted} pages that were read. The remaining ${omitted} are NOT here: all ${extracted} together are more text than one intake session can hold. No page was shortened to make them fit — a page is either here in full or named here as missing. To review the rest, split the document and bring the remaining pages in as a second intake.`,
  );
}
