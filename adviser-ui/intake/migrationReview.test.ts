/*
 * Runs the identification and the building of review lines together: a text or a list of pages
 * goes in, and the lines for the adviser come out. The checks go by titles, places and fragments
 * of wording, not by whole lines. `reviewOf` serves the text cases, while the printed report sets
 * up its own pages and summary.
 */
import { expect, test } from 'vitest';
import type { DocumentPage } from '#workers/documentText/documentTextResult.ts';
import { identifyMigrationDocument, identifyMigrationExport } from './migrationIdentification.ts';
import { buildMigrationReview, type MigrationReviewOptions } from './migrationReview.ts';

const reviewOf = (text: string, options?: MigrationReviewOptions) =>
  buildMigrationReview(identifyMigrationExport(text), 'a.txt', options);

/**
 * The notes name two other tools, so a result of ProjectionLab alone shows that structure is tried
 * before names.
 */
const projectionLab = (meta: object) =>
  JSON.stringify({ meta, currentFinances: { accounts: [] }, notes: 'eMoney and RightCapital' });

/** The titles of the lines that follow the evidence for one tool. */
const advice = (tool: string) => [
  ...Array<string>(4).fill(`a.txt: ${tool} limitations`),
  'a.txt: what to do instead',
];

// Five mentions give three lines because evidence for one tool is limited. The last case lists
// eMoney first, although the text names it second, because the order is that of
// `MIGRATION_ADAPTERS`.
test.each([
  ['projection labels,the money', []],
  ['from RIGHTCAPITAL.com', ['a.txt: RightCapital', ...advice('RightCapital')]],
  ['eMoney '.repeat(5), [...Array(3).fill('a.txt: eMoney'), ...advice('eMoney')]],
  [projectionLab({}), ['a.txt: ProjectionLab', ...advice('ProjectionLab')]],
  [
    'MoneyGuidePro or eMoney',
    ['a.txt', 'a.txt: eMoney', 'a.txt: MoneyGuide', 'a.txt: what to do instead'],
  ],
])('%j gives lines on %j', (text, sources) => {
  expect(reviewOf(text).map(({ source }) => source)).toEqual(sources);
});

// A null `app` has no wording, so its evidence is dropped before it can contradict anything. The
// number 5 has wording but is not a string, so it contradicts.
test.each([
  [{ app: 'Projection Lab', exportVersion: 2 }, []],
  [{ app: 'RightCapital' }, ['says “RightCapital”, which does not name ProjectionLab']],
  [{ app: 5 }, ['says “5 (a number in the file, not text)”']],
  [{ app: null }, []],
])('an export whose values were taken is questioned only where %j says so', (meta, words) => {
  const details = reviewOf(projectionLab(meta), { mapped: true }).map(({ detail }) => detail);
  expect(details).toEqual(words.map((word) => expect.stringContaining(word)));
});

test('a text that is too long is not looked at', () => {
  const atLimit = 'eMoney'.padEnd(10_000_000);
  // One line of evidence and five of advice: a text exactly at the limit is still searched.
  expect(reviewOf(atLimit)).toHaveLength(6);
  expect(reviewOf(`${atLimit} `, { sourceIndex: 2 })).toMatchObject([
    {
      detail: expect.stringMatching(/^This file is 10,000,001 characters, past the 10,000,000 /),
      locator: { kind: 'none', note: '10,000,001 characters', sourceIndex: 2 },
    },
  ]);
});

const page = (number: number, text: string, different: Partial<DocumentPage> = {}) => ({
  page: number,
  text,
  imageOnly: false,
  truncated: false,
  ...different,
});

test("a tool's printed report says what to do with each of its pages", () => {
  const pages = [
    page(1, 'Cover'),
    page(2, 'eMoney'),
    page(3, 'Accounts'),
    page(4, '', { imageOnly: true }),
    page(6, 'Long', { truncated: true }),
    page(7, ''),
    page(8, 'Notes'),
  ];
  // Seven extracted pages and one unreadable page make the 8 opened pages of the last line. The 28
  // characters are those of the pages above.
  const summary = {
    totalPages: 10,
    pagesExtracted: 7,
    unreadablePages: [5],
    imageOnlyPages: 1,
    noTextExtracted: false,
    totalTextChars: 28,
    truncated: true,
    truncatedBy: ['page_text_cap', 'document_text_cap'] as const,
  };
  const [evidence, ...lines] = buildMigrationReview(identifyMigrationDocument(pages), 'a.pdf', {
    pages,
    summary,
  });
  expect(evidence?.locator).toEqual({ kind: 'none', note: 'page 2', sourceIndex: 1 });
  // The four limitations and the advice on what to do instead come first, so the page lines start
  // at index 5.
  const onPages = lines
    .slice(5)
    .map(({ source, locator }) => [source, locator?.kind === 'none' && locator.note]);
  expect(onPages).toEqual([
    ['a.pdf: text carried over', 'pages 1–3, 8'],
    ['a.pdf: text cut short', 'page 6'],
    ['a.pdf: an image the reader cannot read', 'page 4'],
    ['a.pdf: nothing the reader could read', 'page 7'],
    ['a.pdf: could not be read', 'page 5'],
    ['a.pdf: reading stopped early', '8 of 10 pages opened'],
  ]);
  expect(lines.at(-1)?.detail).toMatch(
    /^8 of 10 pages were opened, the reader having run out .* The remaining 2 pages were never/,
  );
});

// Both documents name eMoney, so only the limits can explain that nothing is identified.
test.each([
  ['of 301 pages', Array.from({ length: 301 }, (_, index) => page(index + 1, 'eMoney'))],
  ['with an endless page', [page(1, 'eMoney'.padEnd(100_001))]],
])('a document %s is not identified', (_what, pages) => {
  expect(identifyMigrationDocument(pages)).toBeUndefined();
});
