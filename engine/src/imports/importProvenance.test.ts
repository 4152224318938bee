import { expect, test } from 'vitest';
import {
  describeSourceLocator,
  type ImportProvenanceInput,
  reviewToProvenance,
  serializeImportProvenance,
} from './importProvenance.ts';
import { type ImportReviewLine, MAX_LOCATOR_DEPTH, type SourceLocator } from './importReview.ts';

const line = (changes: Partial<ImportReviewLine>): ImportReviewLine => ({
  status: 'mapped',
  source: 'Joint',
  detail: 'Imported.',
  ...changes,
});

test.each<[Partial<ImportReviewLine>, 'mappings' | 'unresolved', string, string?]>([
  [
    { status: 'mapped', confidence: 'unmapped', target: 'accounts[0]' },
    'mappings',
    'exact',
    'accounts[0]',
  ],
  [{ status: 'mapped', confidence: 'derived', target: '' }, 'mappings', 'derived'],
  [{ status: 'defaulted' }, 'mappings', 'assumed'],
  [{ status: 'skipped', confidence: 'exact' }, 'unresolved', 'unmapped'],
  [{ status: 'unmapped', target: 'accounts[0]' }, 'unresolved', 'unmapped'],
])('a line with %j is filed under %s as %s', (changes, collection, confidence, target) => {
  expect(reviewToProvenance([line(changes)])[collection]).toEqual([
    {
      source: 'Joint',
      detail: 'Imported.',
      locator: { kind: 'none', note: 'Joint' },
      confidence,
      ...(target && { target }),
    },
  ]);
});

const csvRow = (row: number, changes: object = {}): SourceLocator => ({
  kind: 'csvRow',
  row,
  ...changes,
});

test.each<[string, SourceLocator]>([
  ['CSV row 3, column Balance (source 1)', csvRow(3, { column: 'Balance', sourceIndex: 1 })],
  [
    'derived from CSV row 3, CSV row 4 (summed)',
    { kind: 'derived', from: [csvRow(3, { column: '' }), csvRow(4)], note: 'summed' },
  ],
  ['JSON user.birthYear', { kind: 'jsonPath', path: 'user.birthYear' }],
  ['Form 1040 line 1a', { kind: 'form1040', line: '1a' }],
  ['not in the file (source 0)', { kind: 'none', note: 'not in the file', sourceIndex: 0 }],
])('%s', (text, locator) => {
  expect(describeSourceLocator(locator)).toBe(text);
});

const source = { file: 'accounts.csv', sha256: '', bytes: 12, mapper: 'genericCsv' };

const report = (changes: Partial<ImportProvenanceInput> = {}) =>
  serializeImportProvenance(
    {
      planSchemaVersion: 7,
      engineVersion: '1.0.0',
      sources: [source],
      mappings: [],
      unresolved: [],
      ...changes,
    },
    () => new Date('2026-07-01T12:00:00.000Z'),
  );

test('a report has its members in order and nothing else', () => {
  const { mappings } = reviewToProvenance([
    line({
      locator: csvRow(2, { secret: 1 }),
      decision: { state: 'accepted', overrideValue: 'old', note: 'Seen' },
    }),
  ]);
  expect(report({ mappings })).toBe(
    JSON.stringify(
      {
        kind: 'corvanta.import-provenance',
        version: 1,
        exportedAtIso: '2026-07-01T12:00:00.000Z',
        planSchemaVersion: 7,
        engineVersion: '1.0.0',
        sources: [source],
        mappings: [
          {
            source: 'Joint',
            detail: 'Imported.',
            locator: { kind: 'csvRow', row: 2 },
            confidence: 'exact',
            decision: { state: 'accepted', note: 'Seen' },
          },
        ],
        unresolved: [],
      },
      null,
      2,
    ),
  );
});

const nested = (levels: number): SourceLocator =>
  levels === 0 ? csvRow(1) : { kind: 'derived', from: [nested(levels - 1)] };

const located = (locator: SourceLocator) => reviewToProvenance([line({ locator })]);

test('a report refuses what contradicts itself', () => {
  expect(() => report(located(nested(MAX_LOCATOR_DEPTH)))).not.toThrow();
  for (const [changes, message] of [
    [located(nested(MAX_LOCATOR_DEPTH + 1)), 'locator nesting exceeds 16'],
    [located({ kind: 'derived', from: [] }), 'a derived locator must name at least one source'],
    [located(csvRow(0)), 'csvRow locator row must be a 1-based integer (got 0)'],
    [located(csvRow(2.5)), '(got 2.5)'],
    [{ ...located(csvRow(1)), sources: [] }, 'locator sourceIndex 0 does not name an entry'],
    [
      { unresolved: located(csvRow(1)).mappings },
      "a 'exact' entry cannot be filed under 'unresolved'",
    ],
    [{ sources: [{ ...source, sha256: 'ABC' }] }, "lowercase 64-hex (got 'ABC')"],
    [{ sources: [{ ...source, bytes: -1 }] }, '(got -1)'],
    [{ planSchemaVersion: 1.5 }, 'planSchemaVersion must be a non-negative integer (got 1.5)'],
  ] as const) {
    expect(() => report(changes)).toThrow(message);
  }
});
