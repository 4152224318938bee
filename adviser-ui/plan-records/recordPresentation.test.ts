/*
 * Checks how listed records are labelled, described and filtered, and what a stored report tells
 * about its blocks. The tests share one sample body, from which live records in several states and
 * one purged record are built, next to an unreadable entry that has no body or lifecycle. They
 * call the functions directly and render nothing.
 */
import { expect, test } from 'vitest';
import { storedPlanRecord } from '#archive-parser/records/planRecords/planRecordPlace.ts';
import type {
  ListedPlanRecord,
  StoredPlanRecord,
} from '#archive-parser/records/planRecords/planRecordTypes.ts';
import {
  ANN,
  sampleBody,
  sampleLifecycle,
  sampleTombstone,
} from '#archive-parser/records/testing/samplePlanRecord.ts';
import { REPORT_BLOCK_IDS } from '#report-model/reportBlocks.ts';
import { REPORT_MODEL_VERSION } from '#report-model/reportModelTypes.ts';
import {
  type RecordFilters,
  recordEngineLaw,
  recordStartYearLine,
  recordVisualKind,
  successorRecordId,
  visiblePlanRecords,
} from './recordPresentation.ts';
import { parseStoredReport } from './storedReport.ts';

const body = sampleBody();
const times = { createdAtIso: '', updatedAtIso: '' };
const live = (status: Parameters<typeof sampleLifecycle>[1]): StoredPlanRecord =>
  storedPlanRecord(body, sampleLifecycle(body, status), times);
/**
 * The tombstone replaces the body, but the lifecycle stays and says 'withdrawn'. The badge must
 * nevertheless say that the content is gone.
 */
const purged = storedPlanRecord(sampleTombstone(body), sampleLifecycle(body, 'withdrawn'), times);
const unreadable: ListedPlanRecord = {
  kind: 'corrupted',
  id: 'first',
  clientId: 'lee',
  sourcePlanId: 'plan',
  predecessorRecordId: null,
  ...times,
};

test('what is wrong with a record comes before its status', () => {
  const pending = live('pending-approval');
  // The status stays 'pending-approval', so the expected badge shows that the trust mark outranks
  // it.
  const imported = { ...pending.lifecycle, trust: 'imported-unverified' } as const;
  expect(
    [unreadable, purged, { ...pending, lifecycle: imported }, pending].map(recordVisualKind),
  ).toEqual(['corrupt', 'tombstoned', 'imported-unverified', 'pending-approval']);
  // The purged record has no start year in its line, because the tombstone is read only for its
  // versions.
  expect([unreadable, purged, pending].map(recordEngineLaw)).toEqual([
    'Unavailable',
    'engine 0.6.0 · law 2026/2025',
    'engine 0.6.0 · law 2026/2025 · start 2026',
  ]);
  expect(successorRecordId(live('superseded'))).toBe('next');
});

test('the start year says from when on the law was not published', () => {
  const { results } = body.payload;
  const component = (label: string, firstProjectedYear: number) => ({
    key: label,
    label,
    firstProjectedYear,
    projectedFromYear: 2026,
  });
  // Without an argument the field stays out altogether, which differs from an empty list: the
  // first means not recorded, the second means nothing was projected.
  const lineOf = (projectedComponents?: readonly ReturnType<typeof component>[]) =>
    recordStartYearLine({ ...results, ...(projectedComponents && { projectedComponents }) });
  expect(lineOf()).toMatch(/was not recorded with this record\.$/);
  expect(lineOf([])).toBe('2026. Every year read published figures.');
  // The components come out of order. Sorted by year, a and b share one clause for 2027 and c
  // follows with 2028.
  expect(lineOf([component('c', 2028), component('a', 2027), component('b', 2027)])).toBe(
    '2026. From 2027, projected from 2026 figures: a and b; from 2028, projected from 2026 figures: c.',
  );
});

test('a record awaits whoever may approve it', () => {
  const records = [live('pending-approval'), unreadable, live('draft')];
  const filters: RecordFilters = { clientId: '', planId: '', status: '', awaitsMe: false };
  // A second account that differs from Ann's only in its last digit.
  const bob = { ...ANN, accountId: ANN.accountId.replace(/1$/, '2') };
  // With both accounts active, a second adviser has to approve. The cast below is possible because
  // only `advisorIdentities` is read from the settings.
  const both = [ANN, bob].map(({ accountId }) => ({ accountId, displayName: 'A', active: true }));
  const count = (change: Partial<RecordFilters>, viewer: string | null, two = false) =>
    visiblePlanRecords(
      records,
      { ...filters, ...change },
      viewer,
      two ? ({ advisorIdentities: both } as never) : null,
    ).length;
  expect(count({}, null)).toBe(3);
  expect(count({ status: 'draft' }, null)).toBe(1);
  expect(count({ clientId: 'kim' }, null)).toBe(0);
  // Nothing awaits a viewer who is unknown, though one record is pending.
  expect(count({ awaitsMe: true }, null)).toBe(0);
  expect(count({ awaitsMe: true }, ANN.accountId.toUpperCase())).toBe(1);
  // Ann made the record, so it no longer awaits her once two advisers are active. Her id is in
  // capitals here, so this also shows that accounts are compared without regard to case.
  expect(count({ awaitsMe: true }, ANN.accountId.toUpperCase(), true)).toBe(0);
  expect(count({ awaitsMe: true }, bob.accountId, true)).toBe(1);
});

test('a stored report tells what this version does not know of it, and what it lacks', () => {
  // The first known block is left out, and the others are present with null. Only the first may
  // therefore count as absent.
  const [first = '', ...others] = REPORT_BLOCK_IDS;
  const model = {
    kind: 'corvanta.report-model',
    version: REPORT_MODEL_VERSION,
    planName: 'Plan',
    generatedAtIso: '',
    startYear: 2026,
    endYear: 2060,
    provenance: {},
    blocks: { later: {}, ...Object.fromEntries(others.map((id) => [id, null])) },
  };
  expect(parseStoredReport(JSON.stringify(model), model.version)).toMatchObject({
    unknownBlocks: ['later'],
    absentBlocks: [first],
    versionWarning: null,
  });
  // A newer model is refused as a whole, so the warning has to rest on the version passed beside
  // the JSON, and all known blocks count as absent.
  const newer = JSON.stringify({ ...model, version: REPORT_MODEL_VERSION + 1 });
  expect(parseStoredReport(newer, REPORT_MODEL_VERSION + 1)).toMatchObject({
    model: null,
    parseError: expect.stringContaining('newer'),
    versionWarning: expect.stringMatching(/^Sealed report-model version/),
    absentBlocks: REPORT_BLOCK_IDS,
  });
});
