/*
 * Drives the governance rules with plain settings objects and no storage. States are built with
 * `changed`, which applies a mutation as `ANN` and checks that the parser returns the result
 * unaltered; that result is then the start of the next change or of a confirmation. The table of
 * refused input goes to the backup parser instead, which shares its directory and retention rules
 * with settings and changes.
 */
import { expect, test } from 'vitest';
import { ANN } from '../testing/samplePlanRecord.ts';
import {
  advisorDirectoryDigest,
  applyRecordGovernanceMutation,
  capturePolicyFromSettings,
  confirmRecordGovernanceProposal,
  seedRecordGovernanceSettings,
} from './recordGovernanceRules.ts';
import {
  directoryAndRetentionFromBackup,
  parseRecordGovernanceSettings,
  type RecordGovernanceSettings,
} from './recordGovernanceTypes.ts';

/**
 * Relies on the id of `ANN` ending in 1; otherwise `replace` would change nothing and both would
 * share one id.
 */
const BOB = { ...ANN, accountId: ANN.accountId.replace(/1$/, '2'), displayName: 'Bob' };
const step = (actor = ANN) => ({ actor, atIso: '2026-02-01T00:00:00.000Z' });
const listed = (active: boolean, { accountId, displayName } = ANN) => ({
  accountId,
  displayName,
  active,
});
const KEPT = { supersededContent: 'keep-forever' } as const;
const YEARS = { supersededContent: 'review-after-years', years: 7 } as const;

/**
 * Takes the expected revision from `current`, so a conflict arises only if `change` overrides it.
 * A refusal is thrown with its reason as the message, which lets a test match it with `toThrow`.
 */
function changed(
  current: RecordGovernanceSettings | null,
  advisorIdentities: readonly unknown[],
  change: object = {},
) {
  const expectedRevision = current?.revision ?? 0;
  const input = { expectedRevision, advisorIdentities, retention: KEPT, reason: 'So.', ...change };
  const answer = applyRecordGovernanceMutation(current, input, step());
  if (!answer.ok) throw new Error(answer.reason);
  // If settings could not be read again, nobody could ever change them.
  expect(parseRecordGovernanceSettings(answer.value)).toEqual(answer.value);
  return answer.value;
}

const kindsSince = (before: RecordGovernanceSettings, after: RecordGovernanceSettings) =>
  after.history.slice(before.history.length).map(({ kind, revision }) => `${revision} ${kind}`);

test('a change that leaves one who signs waits for another one, whole', () => {
  const both = changed(null, [listed(true), listed(true, BOB)]);
  const alone = [listed(true), listed(false, BOB)];
  const waiting = changed(both, alone, { retention: YEARS });
  expect(waiting).toMatchObject({
    advisorIdentities: both.advisorIdentities,
    retention: KEPT,
    pendingProposal: { advisorIdentities: alone, retention: YEARS },
  });
  expect(kindsSince(both, waiting)).toEqual(['2 proposal']);
  expect(kindsSince(waiting, changed(waiting, alone))).toEqual([
    '3 proposal-superseded',
    '3 proposal',
  ]);
  // Two active advisers before and after is no reduction, so this applies at once and drops the
  // proposal.
  const cancelled = changed(waiting, both.advisorIdentities);
  expect(kindsSince(waiting, cancelled)).toEqual([
    '3 proposal-cancelled',
    '3 directory-transition',
  ]);
  expect(cancelled.pendingProposal).toBeNull();

  const confirmed = (settings: RecordGovernanceSettings, actor = BOB) =>
    confirmRecordGovernanceProposal(settings, step(actor));
  expect(confirmed(both)).toMatchObject({ reason: 'invalid_state' });
  // The proposer must not pass as a second person by writing the same id in capitals.
  const capitals = { ...ANN, accountId: ANN.accountId.toUpperCase() };
  expect(confirmed(waiting, capitals)).toMatchObject({ reason: 'conflict' });
  // Each rule returns new settings, so `waiting` is still at revision 2 here and confirming it
  // gives 3, although other changes were made from it above.
  const done = confirmed(waiting);
  expect(done).toMatchObject({
    value: { advisorIdentities: alone, retention: YEARS, pendingProposal: null, revision: 3 },
  });
});

test('nobody has to confirm that the only one who signs is gone, nor another rule', () => {
  const seeded = seedRecordGovernanceSettings(step());
  // Going from one active adviser to none does not cross the limit of two, so the new retention
  // rule applies directly.
  const nobody = changed(seeded, [listed(false)], { retention: YEARS });
  expect(nobody).toMatchObject({ retention: YEARS, pendingProposal: null });
  const { beforeDirectorySha256, afterDirectorySha256 } = changed(
    nobody,
    nobody.advisorIdentities,
  ).history.at(-1) as Record<string, unknown>;
  expect(beforeDirectorySha256).toBe(afterDirectorySha256);
});

test('a directory is the same in any order and however its accounts are written', () => {
  const capitals = { ...BOB, accountId: BOB.accountId.toUpperCase() };
  const one = changed(null, [listed(true), listed(false, BOB)]);
  const other = changed(null, [listed(false, capitals), listed(true)]);
  const digest = advisorDirectoryDigest(one.advisorIdentities);
  expect(advisorDirectoryDigest(other.advisorIdentities)).toBe(digest);
  expect(capturePolicyFromSettings(other)).toEqual({
    activeAdvisorAccountIds: [ANN.accountId],
    activeNamedAdvisorCount: 1,
    advisorDirectorySha256: digest,
  });
});

test.each([
  ['years that are not meant', [listed(true)], { ...KEPT, years: 7 }],
  ['no years', [listed(true)], { ...YEARS, years: 0 }],
  ['too many years', [listed(true)], { ...YEARS, years: 51 }],
  [
    'an adviser twice',
    [listed(true), listed(true, { ...ANN, accountId: ANN.accountId.toUpperCase() })],
    KEPT,
  ],
  ['a name with space around it', [listed(true, { ...ANN, displayName: ' Ann' })], KEPT],
])('%s: refused', (_what, advisorIdentities, retention) => {
  // Years 0 and 51 lie just outside the range of 1 to 50. The adviser listed twice is caught
  // because ids become lower case before they are counted: two entries, one distinct id.
  expect(directoryAndRetentionFromBackup({ advisorIdentities, retention })).toBeNull();
});

test('a full history takes nothing more', () => {
  const seeded = seedRecordGovernanceSettings(step());
  // Emptying a directory with one active adviser adds a single event, so the refusal comes from
  // the length of the history alone.
  const history = Array.from({ length: 2_000 }, () => seeded.history[0] as never);
  expect(() => changed({ ...seeded, history }, [])).toThrow('invalid_input');
});
