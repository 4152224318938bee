/*
 * Checks how stored plan records become one package whose digests can be recomputed from its text.
 * `withRecords` mixes a live record, a purged one and a record of another client, with ids chosen
 * so that sorting by language and by code unit differ. The first test follows a package into its
 * text and back, the second covers the scope and the refusals.
 */
import { expect, test } from 'vitest';
import { PLAN_RECORDS_PACKAGE_KIND } from '#archive-parser/records/planRecords/planRecordsPackage.ts';
import { jsonDigest } from '#archive-parser/records/recordDigests.ts';
import {
  sampleBody,
  sampleLifecycle,
  sampleTombstone,
} from '#archive-parser/records/testing/samplePlanRecord.ts';
import { testLibrary } from '../library/testing/testLibrary.ts';
import { buildPlanRecordsPackage, serializePlanRecordsPackage } from './planRecordsPackage.ts';
import { planRecordVersions } from './planRecordVersions.ts';

const facts = { exporter: planRecordVersions('1.2.3') };

/** Two records of one client, one of them without its content, and a record of another client. */
function withRecords() {
  const library = testLibrary();
  for (const id of ['lee', 'kim']) library.restoreClient({ id, name: id });
  // By code unit 'C' comes before 'b', but the package sorts by English collation and puts 'b'
  // first.
  const [b, c] = [sampleBody({ recordId: 'b' }), sampleBody({ recordId: 'C' })];
  const other = sampleBody({ recordId: 'a', clientId: 'kim', sourcePlanId: 'plan-2' });
  library.insertPlanRecord(b, sampleLifecycle(b));
  library.insertPurgedPlanRecord(sampleTombstone(c), sampleLifecycle(c, 'withdrawn'));
  library.insertPlanRecord(other, sampleLifecycle(other));
  return { library, b, c };
}

test('a package proves its records, in one order whatever order they are named in', () => {
  const { library, b, c } = withRecords();
  const built = buildPlanRecordsPackage(library, ['C', 'b'], facts);
  if (!built.ok) throw new Error(built.reason);
  const text = serializePlanRecordsPackage(built.value);
  // Keys are sorted, so the audit log comes first. It is empty because this library has no
  // settings.
  expect(text).toMatch(/^\{"directoryAuditLog":\[\],.*\}\n$/);
  const read = JSON.parse(text);
  expect(read).toMatchObject({
    formatVersion: 1,
    packageKind: PLAN_RECORDS_PACKAGE_KIND,
    scope: { clientId: 'lee', selectedRecordIds: ['b', 'C'] },
    recordCount: 2,
    selectedRecordIdsSha256: jsonDigest(['b', 'C']),
    recordsSha256: jsonDigest(read.records),
    records: [{ body: b }, { tombstone: sampleTombstone(c) }],
  });
  // An exact comparison: the law pack among the given versions does not get into the exporter.
  expect(read.exporter).toEqual({
    appVersion: '1.2.3',
    plannerUiVersion: '1.2.3',
    engineVersion: facts.exporter.engineVersion,
  });
  // Compares only the records' digest, since each build gets a new export id.
  const again = buildPlanRecordsPackage(library, ['b', 'C'], facts);
  expect(again).toMatchObject({ value: { recordsSha256: read.recordsSha256 } });
});

test('a package of several clients names none, and one of nothing is made only when asked for', () => {
  const { library } = withRecords();
  const scopeOf = (ids: readonly string[], allowEmpty = false) => {
    const built = buildPlanRecordsPackage(library, ids, { ...facts, allowEmpty });
    return built.ok ? built.value.scope.clientId : built.reason;
  };
  expect(scopeOf(['a', 'b'])).toBeNull();
  expect(scopeOf([], true)).toBeNull();
  expect(scopeOf([])).toBe('invalid_input');
  expect(scopeOf(['a', 'a'])).toBe('invalid_input');
  // Refused for its form, before any record is loaded. 'gone' below is well formed but not stored.
  expect(scopeOf(['../a'])).toBe('invalid_input');
  expect(scopeOf(['a', 'gone'])).toBe('not_found');
});
