import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { parseReportModel, readBlock, readProvenance } from './readReportModel.ts';
import { REPORT_BLOCK_IDS } from './reportBlocks.ts';

/**
 * A report as version 0.10 of the program stored it. `storedIn0.10.json` must never change, because
 * people have such reports.
 */
const STORED = readFileSync(new URL('testing/storedIn0.10.json', import.meta.url), 'utf8');

const stored = {
  kind: 'corvanta.report-model',
  version: 1,
  planName: 'Ours',
  generatedAtIso: '2026-01-05T00:00:00.000Z',
  startYear: 2026,
  endYear: 2060,
  provenance: {},
  blocks: { accounts: { rows: [] }, 'advisor-recommendations': null },
};
const { version, ...withoutVersion } = stored;

test('keeps what it does not know', () => {
  const later = { ...stored, mood: 'good', blocks: { ...stored.blocks, weather: ['rain'] } };
  expect(parseReportModel(JSON.stringify(later))).toEqual({ ok: true, model: later });
});

test.each<[unknown, string, string]>([
  [[stored], 'not_object', 'root must be an object'],
  [null, 'not_object', 'root must be an object'],
  // Everything else is missing, but the kind is checked first.
  [{ kind: 'corvanta.plan' }, 'wrong_kind', 'kind must be corvanta.report-model'],
  [withoutVersion, 'missing_version', 'version is required'],
  [{ ...stored, version: '1' }, 'invalid_version', 'version must be an integer'],
  [{ ...stored, version: 1.5 }, 'invalid_version', 'version must be an integer'],
  [{ ...stored, version: version + 1 }, 'newer_version', 'is newer than this package supports'],
  [{ ...stored, version: 0 }, 'unsupported_version', 'must be between 1 and 1'],
  [
    { ...stored, startYear: '2026', blocks: [] },
    'invalid_envelope',
    'startYear must be a finite number',
  ],
  [{ ...stored, provenance: null, blocks: [] }, 'invalid_envelope', 'provenance must be an object'],
  [{ ...stored, blocks: { 'chart-data': [] } }, 'invalid_block', 'block chart-data must be'],
])('refuses %j', (damaged, reason, message) => {
  expect(parseReportModel(JSON.stringify(damaged))).toEqual({
    ok: false,
    reason,
    message: expect.stringContaining(message),
  });
});

test('refuses half a text, and reads none that is too long', () => {
  const text = JSON.stringify(stored);
  expect(parseReportModel(text.slice(0, -1))).toMatchObject({ reason: 'not_json' });
  expect(parseReportModel(text + ' '.repeat(10_000_000))).toMatchObject({ reason: 'too_large' });
});

// If this test fails, a new member or rule makes parts of stored reports unreadable. Whatever was
// added later must be optional.
test('all that an earlier version stored is still read', () => {
  const read = parseReportModel(STORED);
  if (!read.ok) throw new Error(read.message);
  const { blocks, provenance } = read.model;
  const readBlocks = REPORT_BLOCK_IDS.map((id) => [id, readBlock(read.model, id)]);
  expect(Object.fromEntries(readBlocks)).toMatchObject(blocks);
  expect(readProvenance(read.model)).toMatchObject(provenance);
});

test('a column that an earlier report lacks is unknown there, not 0', () => {
  const blocks = { 'year-ledger': { rows: [{ year: 2026, income: 5, magi: null }] } };
  expect(readBlock({ blocks }, 'year-ledger')).toMatchObject({
    rows: [{ income: 5, magi: Number.NaN, netWorth: Number.NaN }],
  });
});
