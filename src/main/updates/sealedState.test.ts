/*
 * Checks the pure functions that read and merge the sealed state. A damaged essential field makes
 * the whole state unreadable, while a damaged minor field is only dropped. Merging may move
 * counters and time forward but never back.
 */
import { expect, test } from 'vitest';
import {
  blankSealedState,
  MAX_RECALLED_BUILDS,
  mergeRecalledBuilds,
  mergeSealedMonotonic,
  parseSealedUpdateState,
} from './sealedState.ts';
import { RECALLED_BUILD } from './testing/testFeed.ts';

const blank = blankSealedState('2027-01-01T00:00:00Z');
const digest = 'ab'.repeat(32);

test.each<[string, object, boolean]>([
  ['as it was written', {}, true],
  ['without a time', { lastTrustedTime: undefined }, false],
  ['with a counter below 0', { highWaterCounter: -1 }, false],
  ['with half a counter', { highWaterCounter: 1.5 }, false],
  ['of another channel', { channel: 'beta' }, false],
  ['with a digest in capitals', { approvedHistoryJwsSha256: digest.toUpperCase() }, false],
  ['with no digest where one should be', { approvedHistoryJwsSha256: null }, false],
  ['with its digest', { approvedHistoryJwsSha256: digest }, true],
])('a state %s can be read: %s', (_, changes, isReadable) => {
  // The trip through JSON removes undefined fields, as storing does, but keeps null. That is why a
  // null digest is refused although the field is optional.
  const stored = JSON.parse(JSON.stringify({ ...blank, ...changes }));
  expect(parseSealedUpdateState(stored) !== undefined).toBe(isReadable);
});

test('what is less important is left out when it makes no sense', () => {
  // The first build fails because its counter must be positive, and the last is a duplicate, so
  // one of three remains.
  const recalledBuilds = [{ ...RECALLED_BUILD, releaseCounter: 0 }, RECALLED_BUILD, RECALLED_BUILD];
  expect(parseSealedUpdateState({ ...blank, approvedSha256: 7, recalledBuilds })).toEqual({
    ...blank,
    recalledBuilds: [RECALLED_BUILD],
  });
  // Only the invalid build is left here. An empty list becomes undefined, which `toEqual` treats
  // like a missing field.
  const none = { ...blank, recalledBuilds: recalledBuilds.slice(0, 1) };
  expect(parseSealedUpdateState(none)).toEqual(blank);
});

test('the oldest recalls make room for the newest', () => {
  const builds = Array.from({ length: MAX_RECALLED_BUILDS + 1 }, (_, index) => ({
    ...RECALLED_BUILD,
    releaseCounter: index + 1,
  }));
  // The first 50 builds occur in both lists and count once. Of the 201 distinct ones, the build
  // with counter 1 is dropped.
  expect(mergeRecalledBuilds(builds.slice(0, 50), builds)).toEqual(builds.slice(1));
});

test('nothing in a state goes back', () => {
  const stored = {
    ...blank,
    highWaterCounter: 7,
    approvedVersion: '1.1.0',
    denyGeneration: 3,
    denyDigest: 'stored',
    lastTrustedTime: '2027-02-01T00:00:00Z',
    pendingApproved: true,
    recalledBuilds: [RECALLED_BUILD],
  };
  const older = {
    ...blank,
    highWaterCounter: 6,
    approvedVersion: '1.0.9',
    denyGeneration: 3,
    denyDigest: 'other',
    pendingApproved: false,
  };
  // Counter 6 is below 7, so the stored approval stays, and at equal deny generations so does the
  // stored digest. `pendingApproved` is not part of what is restored, so the new false wins.
  expect(mergeSealedMonotonic(stored, older)).toEqual({ ...stored, pendingApproved: false });

  const newer = { ...older, highWaterCounter: 8, approvedVersion: '1.2.0', denyGeneration: 4 };
  // An unreadable time compares as false with every other, so the stored one is kept.
  expect(mergeSealedMonotonic(stored, { ...newer, lastTrustedTime: 'nonsense' })).toEqual({
    ...newer,
    lastTrustedTime: stored.lastTrustedTime,
    recalledBuilds: [RECALLED_BUILD],
  });
});
