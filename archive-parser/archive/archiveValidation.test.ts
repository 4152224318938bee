/*
 * Builds small archives in memory, changes something in them and checks the records shown or the
 * error code. `texts` sets the content of stores, while `manifest` and `manifestText` alter the
 * manifest as an object or as written text. Since an archive can break several rules at once, the
 * expected codes also fix which check has to speak first.
 */
import { expect, test } from 'vitest';
import { canonicalJson } from '#engine/foundation/canonicalJson.ts';
import { sampleBody, sampleLifecycle } from '../records/testing/samplePlanRecord.ts';
import { COMPLETE_EXPORT_MAX_JSONL_RECORDS } from './archiveLimits.ts';
import { preflightCompleteArchiveFromSource } from './archiveValidation.ts';
import { verifyArchiveFromSource } from './archiveVerification.ts';
import { planRecordsPackageText } from './planRecordsComponent.ts';
import { memorySeekable } from './seekableSource.ts';
import { sampleArchive } from './testing/sampleArchive.ts';

type Sample = NonNullable<Parameters<typeof sampleArchive>[0]>;

/**
 * Pairs the text of a store with its record count, as `texts` expects it. `lines(lee)` gives one
 * line and 1. A test that needs a wrong count takes the text alone and adds its own number.
 */
const lines = (...records: object[]) =>
  [records.map((record) => `${JSON.stringify(record)}\n`).join(''), records.length] as const;

const lee = { id: 'lee', name: 'Lee' };
/**
 * The plan refers to the client `lee`, and the version below refers to this plan. Used without
 * `lee`, the plan becomes the case of a missing reference.
 */
const plan = { id: 'plan', clientId: 'lee', json: '{"name":"p","schemaVersion":1}' };
const version = { id: 'v', planId: 'plan', json: plan.json, savedAtIso: '2026' };
const stencil = {
  id: 's',
  name: 'Farmer',
  persona: 'Farmer',
  description: '',
  revision: 1,
  updatedAtIso: '2026-01-01',
  prompts: [{ id: 'p', label: 'Who?', instructions: '', category: '' }],
};
/**
 * The lifecycle is made from the very body it accompanies, so the two fit together.
 */
const record = (recordId: string) => {
  const body = sampleBody({ recordId });
  return { body, lifecycle: sampleLifecycle(body) };
};
/**
 * Joins the pieces of a package into one text. The count is used twice, inside the package and
 * beside it for the manifest. `packed()` gives a package with `"recordCount":0` and
 * `"records":[]`, the pieces of text that the cases below replace.
 */
const packed = (...records: ReturnType<typeof record>[]) =>
  [
    [
      ...planRecordsPackageText(records.length, records, {
        exportId: 'sample',
        generatedAtIso: '2026-01-01',
        exporter: { appVersion: '1', engineVersion: '1', plannerUiVersion: '1' },
        directoryAuditLog: [],
      }),
    ].join(''),
    records.length,
  ] as const;

const validate = (sample?: Sample) =>
  verifyArchiveFromSource(memorySeekable(sampleArchive(sample)));

test('each record is shown in order, and again whenever somebody asks', () => {
  const texts = {
    clients: lines(lee),
    plans: lines(plan),
    'plan-history': lines(version),
    'household-map-stencils': [canonicalJson([stencil]), 1] as const,
    'firm-profile': ['{"name":"Hale"}\n', 1] as const,
    'plan-records': packed(record('a'), record('b')),
  };
  const seen: unknown[] = [];
  const source = memorySeekable(sampleArchive({ texts }));
  const archive = preflightCompleteArchiveFromSource(source, (storeId, found) =>
    seen.push([storeId, found]),
  );
  // The order is that of the components in the manifest, not of `texts`: the firm profile comes
  // before the stencils although it is listed after them above. The stencil array and the package
  // arrive as single records.
  expect(seen).toEqual([
    ['clients', lee],
    ['plans', plan],
    ['plan-history', version],
    ['firm-profile', { name: 'Hale' }],
    ['household-map-stencils', stencil],
    ['plan-records', record('a')],
    ['plan-records', record('b')],
  ]);
  const again: unknown[] = [];
  // The reader remains usable after the validation and has to start again from the first record.
  archive.components.get('plan-records')?.forEachRecord((found) => again.push(found));
  expect(again).toEqual([record('a'), record('b')]);
});

const texts = (changed: NonNullable<Sample['texts']>): Sample => ({ texts: changed });

test.each<[string, Sample, string]>([
  [
    'of a later format',
    { manifestText: (text) => text.replace('Version":1', 'Version":2') },
    'unsupported_format',
  ],
  [
    'whose manifest was written in another way',
    { manifestText: (text) => JSON.stringify(JSON.parse(text), null, 1) },
    'manifest_mismatch',
  ],
  [
    'whose manifest says another digest',
    {
      // The byte lengths still agree, so the comparison of entries passes and the refusal has to
      // come from the digest of the data.
      manifest: (found) => ({
        ...found,
        components: found.components.map((one) => ({ ...one, sha256: '0'.repeat(64) })),
      }),
    },
    'component_hash_mismatch',
  ],
  [
    'without a store',
    { manifest: (found) => ({ ...found, stores: found.stores.slice(1) }) },
    'schema_invalid',
  ],
  [
    'with an entry that the manifest does not name',
    {
      // The first component leaves the manifest but stays in the archive. The totals are lowered
      // to 26 to go with the shorter list, which leaves the unnamed entry as the fault to be
      // found.
      manifest: (found) => ({
        ...found,
        components: found.components.slice(1),
        totals: { components: 26, logicalRecords: 0 },
      }),
    },
    'unsafe_entry',
  ],
  [
    'in another order',
    { manifest: (found) => ({ ...found, components: found.components.toReversed() }) },
    'manifest_mismatch',
  ],
  ['whose counts are too small', texts({ clients: [lines(lee)[0], 0] }), 'count_mismatch'],
  ['with a broken line', texts({ clients: ['{"id"\n', 1] }), 'schema_invalid'],
  ['with a client without a name', texts({ clients: lines({ id: 'lee' }) }), 'schema_invalid'],
  [
    'with an id that no library finds again',
    texts({ clients: lines({ id: 'lee\ud800', name: 'Lee' }) }),
    'schema_invalid',
  ],
  ['with a plan of nobody', texts({ plans: lines(plan) }), 'reference_missing'],
  [
    'with one stencil twice',
    texts({ 'household-map-stencils': [JSON.stringify([stencil, stencil]), 2] }),
    'schema_invalid',
  ],
  ['without a package of records', texts({ 'plan-records': ['', 0] }), 'schema_invalid'],
  [
    'whose package counts a record that it lacks',
    texts({ 'plan-records': [packed()[0].replace('"recordCount":0', '"recordCount":3'), 0] }),
    'count_mismatch',
  ],
  [
    'whose package has exchanged a record',
    texts({
      clients: lines(lee),
      'plan-records': [packed(record('a'))[0].replace('"revision":1', '"revision":2'), 1],
    }),
    'component_hash_mismatch',
  ],
  [
    'that hides records under another spelling',
    texts({
      'plan-records': [packed()[0].replace('"records":[', String.raw`"\u0072ecords":[1`), 0],
    }),
    'schema_invalid',
  ],
  [
    'whose package has two lists of records',
    texts({
      'plan-records': [packed()[0].replace('"records":[]', '"records":[],"records":[]'), 0],
    }),
    'schema_invalid',
  ],
  [
    'with a client too many',
    texts({
      clients: [`${JSON.stringify(lee)}\n`.repeat(COMPLETE_EXPORT_MAX_JSONL_RECORDS + 1), 100_001],
    }),
    'resource_limit',
  ],
])('an archive %s is refused', (_what, sample, code) => {
  // `toThrow` with a string passes if the error message contains it, so the code has to be part of
  // the message.
  expect(() => validate(sample)).toThrow(code);
});

// The same broken line with a matching digest gives `schema_invalid` in the table above. Here both
// faults are present, so a reader that reported a bad record before it had settled the digest
// would fail this test.
test('a wrong digest outranks whatever is wrong with the records', () => {
  const broken = sampleArchive({
    texts: { clients: ['{"id"\n', 1] },
    manifest: (found) => ({
      ...found,
      components: found.components.map((one) => ({ ...one, sha256: '0'.repeat(64) })),
    }),
  });
  expect(() => verifyArchiveFromSource(memorySeekable(broken))).toThrow('component_hash_mismatch');
});
