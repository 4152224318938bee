/*
 * Checks `buildDocumentReview` from two sides: which notes a document's summary brings about, and
 * how the review is shortened to fit its budget. Pages and summaries are built by hand, so no PDF
 * is read. The budget test measures the review as UTF-8 JSON and moves the limit by a single byte.
 */
import { expect, test } from 'vitest';
import type { DocumentTextSummary } from '#workers/documentText/documentTextResult.ts';
import { buildDocumentReview } from './documentReview.ts';

/**
 * A summary that reports no trouble; each row below changes only the fields it is about.
 */
const SUMMARY: DocumentTextSummary = {
  totalPages: 0,
  pagesExtracted: 0,
  unreadablePages: [],
  imageOnlyPages: 0,
  noTextExtracted: false,
  totalTextChars: 0,
  truncated: false,
  truncatedBy: [],
};

const pagesOf = (...texts: string[]) =>
  texts.map((text, index) => ({ page: index + 1, text, imageOnly: false, truncated: false }));

test.each<[string, Partial<DocumentTextSummary>, Record<string, string>]>([
  ['without pages', {}, { 'a.pdf — no pages': 'it holds no pages at all' }],
  [
    'of scans',
    { noTextExtracted: true },
    { 'a.pdf — no readable text': 'Every page of this document is a scan' },
  ],
  [
    'that failed in part',
    { unreadablePages: [2, 5] },
    { 'a.pdf — unreadable pages': 'could not read pages 2, 5 at all' },
  ],
  [
    'that is too long',
    { totalPages: 9, pagesExtracted: 4, truncated: true, truncatedBy: ['document_text_cap'] },
    { 'a.pdf — reader limits': '4 of 9 pages were read' },
  ],
])('a document %s says so', (_what, different, notes) => {
  // The page list is empty, so the notes can come only from the summary. The comparison covers the
  // whole review, and an extra note would fail it.
  const review = buildDocumentReview([], { ...SUMMARY, ...different }, 'a.pdf', 1_000_000);
  expect(review.map(({ source, detail }) => [source, detail])).toEqual(
    Object.entries(notes).map(([source, words]) => [source, expect.stringContaining(words)]),
  );
});

test('pages that do not fit are left out whole, and the review stays within its room', () => {
  // Characters would be a wrong measure here: each "ä" takes two bytes in UTF-8, and each
  // quotation mark becomes two when escaped in JSON.
  const pages = pagesOf('ä'.repeat(1_000), 'b'.repeat(1_000), '"'.repeat(3_000), 'short');
  const reviewWithin = (budget: number) => buildDocumentReview(pages, SUMMARY, 'a.pdf', budget);
  const bytesOf = (value: unknown) => new TextEncoder().encode(JSON.stringify(value)).length;
  const whole = reviewWithin(1_000_000);
  expect(whole).toHaveLength(4);
  // A budget of exactly the full size still holds everything, so the limit is inclusive.
  expect(reviewWithin(bytesOf(whole))).toEqual(whole);
  // One byte less costs two pages, because the notice that stands in for them is part of the
  // review as well. The pages that stay are unchanged, not clipped.
  const shortened = reviewWithin(bytesOf(whole) - 1);
  expect(bytesOf(shortened)).toBeLessThan(bytesOf(whole));
  expect(shortened.slice(0, 2)).toEqual(whole.slice(0, 2));
  expect(shortened.slice(2)).toEqual([
    expect.objectContaining({
      source: 'a.pdf — pages not included',
      detail: expect.stringContaining('first 2 of 4 pages that were read. The remaining 2 are NOT'),
    }),
  ]);
});
