import { expect, test } from 'vitest';
import { parseReportModel } from './readReportModel.ts';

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
  // The kind comes first, though nothing else is right either.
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
