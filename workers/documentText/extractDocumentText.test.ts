import * as extractor from 'pdfjs-dist/legacy/build/pdf.mjs';
import { expect, test } from 'vitest';
import {
  type ExtractionOptions,
  extractDocumentText,
  hasPdfHeader,
} from './extractDocumentText.ts';
import { type PdfFilePage, pdfFile } from './testing/pdfFile.ts';

const extract = (bytes: Uint8Array, options: Partial<ExtractionOptions> = {}) =>
  extractDocumentText(bytes, { extractor, ...options });

test('a document is read page by page, and what its pages are is told apart', async () => {
  const document = pdfFile([['  Total (2025)', '$1,200  ', ' '], 'scan', 'blank', 'broken']);
  expect(await extract(document)).toEqual({
    ok: true,
    pages: [
      { page: 1, text: 'Total (2025)\n$1,200', imageOnly: false, truncated: false },
      { page: 2, text: '', imageOnly: true, truncated: false },
      { page: 3, text: '', imageOnly: false, truncated: false },
    ],
    summary: {
      totalPages: 4,
      pagesExtracted: 3,
      unreadablePages: [4],
      imageOnlyPages: 1,
      noTextExtracted: false,
      totalTextChars: 19,
      truncated: false,
      truncatedBy: [],
    },
  });
  // The caller can still use the bytes.
  expect(document.length).toBeGreaterThan(0);
});

test.each<[PdfFilePage[], boolean]>([
  [['scan', 'scan'], true],
  [['blank'], false],
  [['scan', 'broken'], false],
  [[], false],
])('of %j nothing but a scan has no text: %j', async (pages, noTextExtracted) => {
  expect(await extract(pdfFile(pages))).toMatchObject({ ok: true, summary: { noTextExtracted } });
});

test.each([
  ['a page keeps its beginning', { maxPageTextChars: 7 }, ['One two', 'Three'], ['page_text_cap']],
  ['blanks at the end do not count', { maxPageTextChars: 13 }, ['One two three', 'Three'], []],
  [
    'a document ends inside a page',
    { maxTotalTextChars: 15 },
    ['One two three', 'Th'],
    ['document_text_cap'],
  ],
  [
    'a document ends with a page',
    { maxTotalTextChars: 13 },
    ['One two three'],
    ['document_text_cap'],
  ],
])('%s', async (_what, limits, texts, truncatedBy) => {
  const result = await extract(pdfFile([['One two three   '], ['Three']]), limits);
  if (!result.ok) throw new Error(result.message);
  expect(result.pages.map(({ text }) => text)).toEqual(texts);
  expect(result.summary).toMatchObject({ totalPages: 2, truncatedBy });
});

const SMALL = pdfFile([['One']]);

test.each<[string, Uint8Array, Partial<ExtractionOptions>, string, string]>([
  ['that went elsewhere', gone(), {}, 'unreadable_input', 'handed off'],
  ['over the limit', SMALL, { maxBytes: SMALL.length - 1 }, 'too_large', 'bytes limit'],
  ['of something else', new TextEncoder().encode('a,b\n1,2'), {}, 'not_pdf', 'not a PDF'],
  ['cut off', SMALL.slice(0, 60), {}, 'corrupt', '(Invalid PDF structure.)'],
  ['without a page that can be read', pdfFile(['broken']), {}, 'corrupt', 'damaged'],
  ['with a password', pdfFile([['One']], { isLocked: true }), {}, 'encrypted', 'password'],
  ['of 301 pages', pdfFile(Array(301).fill('blank')), {}, 'too_many_pages', 'more than 300 pages'],
  [
    'and a reader without pictures',
    SMALL,
    { extractor: { ...extractor, OPS: {} as never } },
    'reader_incompatible',
    'OPS.paintImageXObject',
  ],
])('bytes %s are refused', async (_what, bytes, options, reason, words) => {
  const message = expect.stringContaining(words);
  expect(await extract(bytes, options)).toEqual({ ok: false, reason, message });
});

function gone(): Uint8Array {
  const bytes = SMALL.slice();
  structuredClone(bytes, { transfer: [bytes.buffer] });
  return bytes;
}

test('a document begins within its first 1,024 bytes', () => {
  const after = (blanks: number) => new TextEncoder().encode(`${' '.repeat(blanks)}%PDF-`);
  expect(hasPdfHeader(after(1_019))).toBe(true);
  expect(hasPdfHeader(after(1_020))).toBe(false);
  expect(hasPdfHeader(after(0).subarray(0, 4))).toBe(false);
});
