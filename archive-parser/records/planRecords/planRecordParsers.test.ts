/*
 * Checks which stored documents of a plan record the three parsers accept, and for which reason
 * they refuse the others. The cases start from one sample body at module level and change copies
 * of it, so they don't affect each other. Bodies mostly pass through `sealed`, which recomputes
 * the payload digest so that the change itself decides the outcome, and then through a JSON round
 * trip. Lifecycles and tombstones carry no digest of their own content, so their cases are changed
 * directly.
 */
import { describe, expect, it, test } from 'vitest';
import { MAX_PLAN_RECORD_HISTORY } from '../recordLimits.ts';
import {
  ANN,
  sampleBody,
  sampleLifecycle,
  sampleSuccessor,
  sampleTombstone,
} from '../testing/samplePlanRecord.ts';
import {
  parsePlanRecordBody,
  parsePlanRecordLifecycle,
  parsePlanRecordTombstone,
  planRecordPayloadSha256,
} from './planRecordParsers.ts';
import type { PlanRecordPayload } from './planRecordTypes.ts';

const first = sampleBody();
const { payload } = first;

/** Returns a body with changes to its payload and with a matching digest. */
function sealed(change: object): unknown {
  const changed = { ...payload, ...change } as PlanRecordPayload;
  // Only the outer digest is renewed. The digests inside `plan` and `results` stay as they were,
  // which is why replacing either `json` with '{}' is still refused. Without the new outer digest,
  // the refused cases would fail for that reason alone and prove nothing about their own rule.
  return asStored({ ...first, payload: changed, payloadSha256: planRecordPayloadSha256(changed) });
}

/** Removes members that are undefined, as storing the document does. */
function asStored(document: object): unknown {
  return JSON.parse(JSON.stringify(document));
}

test('a body is read without what this version does not know, and so is its digest', () => {
  const { plan, ...rest } = payload;
  // The digest is still that of `first`. It matches because the parser drops `colour` and
  // `plan.size` before it computes the digest of what is left.
  const stored = { ...first, colour: 'red', payload: { ...rest, plan: { ...plan, size: 7 } } };
  expect(parsePlanRecordBody(stored)).toEqual({ ok: true, value: first });
});

test('a record of today has the same proof in ten years', () => {
  const component = {
    key: 'irmaa',
    label: 'IRMAA',
    firstProjectedYear: 2027,
    projectedFromYear: 2026,
  };
  const { payload: next } = sampleSuccessor('second', first);
  const stored = asStored({
    ...next,
    source: { kind: 'baseline', baselineId: 'before', sourcePlanId: 'plan' },
    results: { ...next.results, projectedComponents: [component] },
  }) as PlanRecordPayload;
  // Written out, because a computed digest would change together with the code. A new required
  // member of the payload, or another way to serialize it, makes this test fail, and records that
  // are already stored would become unreadable in the same way.
  const payloadSha256 = 'sha256:c86e374b6518a82be696e903f37e6fb0b369e5870da8b329abbbfaf329ce4de4';
  const read = parsePlanRecordBody({ formatVersion: 1, payload: stored, payloadSha256 });
  expect(read.ok).toBe(true);
});

describe('a body', () => {
  const { predecessor, scenarioDiff } = sampleSuccessor('second', first).payload;
  const component = {
    key: 'irmaa',
    label: 'IRMAA',
    firstProjectedYear: 2027,
    projectedFromYear: 2026,
  };
  const results = (...projectedComponents: readonly object[]) => ({
    results: { ...payload.results, projectedComponents },
  });
  // The count follows the list, so only the check for duplicates can refuse these. It compares
  // exact strings, so two spellings of one id count as two advisers.
  const policy = (...ids: readonly string[]) => ({
    capturePolicy: {
      ...payload.capturePolicy,
      activeAdvisorAccountIds: ids,
      activeNamedAdvisorCount: ids.length,
    },
  });

  // Members set to undefined are missing after the round trip, whereas null stays. A predecessor
  // and a diff are accepted only as a pair, because both must name the same record id. Projected
  // law needs 2026 < 2027, so 2027 from 2027 is refused, as is a first projected year of 2061,
  // after the report's last year.
  it.each<[string, object, boolean]>([
    ['a predecessor and what changed since', { predecessor, scenarioDiff }, true],
    ['a predecessor and nothing changed', { predecessor }, false],
    ['changes since nothing', { scenarioDiff }, false],
    ['no word on a predecessor', { predecessor: undefined }, false],
    ['a plan of another lineage', { source: { kind: 'plan', planId: 'other' } }, false],
    ['no adviser', { advisor: undefined }, false],
    ['no word on an e-mail', { advisor: { ...ANN, email: undefined } }, false],
    ['no projected law', results(), true],
    ['projected law', results(component), true],
    ['law projected from its own year', results({ ...component, projectedFromYear: 2027 }), false],
    ['law projected beyond the report', results({ ...component, firstProjectedYear: 2061 }), false],
    ['the same law twice', results(component, component), false],
    ['more than is known of a law', results({ ...component, note: '' }), false],
    ['an adviser under two spellings', policy(ANN.accountId, ANN.accountId.toUpperCase()), true],
    ['an adviser twice', policy(ANN.accountId, ANN.accountId), false],
    ['a rationale of two lines', { rationale: 'one\ntwo' }, true],
    ['a rationale that ends with a line', { rationale: 'one\n' }, false],
    ['no rationale', { rationale: '' }, false],
    ['an id that is a path', { recordId: '../first' }, false],
    ['another plan than its digest says', { plan: { ...payload.plan, json: '{}' } }, false],
    ['another report than its digest says', { results: { ...payload.results, json: '{}' } }, false],
  ])('with %s', (_what, change, isRead) => {
    expect(parsePlanRecordBody(sealed(change)).ok).toBe(isRead);
  });

  it('keeps an empty list of projected law apart from none', () => {
    const digests = [sealed({}), sealed(results())].map((body) => {
      const read = parsePlanRecordBody(body);
      return read.ok && read.value.payloadSha256;
    });
    // If neither body could be read, both entries would be false and the set would have one
    // member, so this fails then too.
    expect(new Set(digests).size).toBe(2);
  });

  it('is refused once anything in it was changed', () => {
    const forged = { ...first, payload: { ...payload, rationale: 'Sell all.' } };
    expect(parsePlanRecordBody(forged)).toEqual({ ok: false, reason: 'invalid' });
  });
});

test.each([
  [2, 'future_version'],
  [1.5, 'invalid'],
  [0, 'invalid'],
  ['1', 'invalid'],
])('a document of version %o: %s', (formatVersion, reason) => {
  const parsers = [parsePlanRecordBody, parsePlanRecordLifecycle, parsePlanRecordTombstone];
  // No other member is present, so the schema would refuse these anyway. Version 2 gets its own
  // reason only because the version is compared before the schema runs; 1.5 and '1' are not
  // integers and fall through to it.
  for (const parse of parsers) expect(parse({ formatVersion })).toEqual({ ok: false, reason });
});

describe('a lifecycle', () => {
  const approved = sampleLifecycle(first, 'approved');
  const superseded = sampleLifecycle(first, 'superseded');
  const [created, submitted] = approved.history;
  // Repeats the `created` entry, so the history begins correctly and only its length matters. The
  // parser does not compare the entries with the status.
  const long = (length: number) => Array(length).fill(created);

  it.each<[string, object, boolean]>([
    ['approved', approved, true],
    ['approved, but never by anybody', { ...approved, approval: null }, false],
    ['superseded, and nobody knows who submitted it', { ...superseded, submitted: null }, true],
    ['superseded by nothing', { ...superseded, supersession: null }, false],
    ['a draft that was approved', { ...approved, status: 'draft' }, false],
    ['without a word on its approval', { ...approved, approval: undefined }, false],
    ['that begins in its middle', { ...approved, history: [submitted] }, false],
    ['without a history', { ...approved, history: [] }, false],
    ['full', { ...approved, history: long(MAX_PLAN_RECORD_HISTORY) }, true],
    ['more than full', { ...approved, history: long(MAX_PLAN_RECORD_HISTORY + 1) }, false],
  ])('%s', (_what, lifecycle, isRead) => {
    expect(parsePlanRecordLifecycle(asStored(lifecycle)).ok).toBe(isRead);
  });
});

test('a tombstone stands only for a record that was closed', () => {
  const tombstone = sampleTombstone(first);
  expect(parsePlanRecordTombstone({ ...tombstone, note: '' })).toEqual({
    ok: true,
    value: tombstone,
  });
  expect(parsePlanRecordTombstone({ ...tombstone, terminal: 'approved' }).ok).toBe(false);
  // The status alone is not enough: a superseded tombstone also needs its own members, such as the
  // successor's id.
  expect(parsePlanRecordTombstone({ ...tombstone, terminal: 'superseded' }).ok).toBe(false);
});
