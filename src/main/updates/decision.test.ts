/*
 * Checks `decideInstall` with a table of variations on one input that is approved as it stands.
 * Each row replaces a few fields and names the expected verdict as a short string, so a verdict
 * other than `approve` is caused by the row's change alone. Rows with two faults at once pin down
 * which check comes first. A separate test compares the whole receipt, which the table leaves out.
 */
import { expect, test } from 'vitest';
import { type DecisionInput, decideInstall, denyDigest } from './decision.ts';
import {
  denialOf,
  digestsOf,
  INSTALLER,
  RECALLED_BUILD,
  TEST_TARGET,
  testDenyDocument,
  testManifest,
} from './testing/testFeed.ts';

const manifest = testManifest();
const deny = testDenyDocument();
/**
 * `as const` keeps the status as the literal 'ok'. As a plain string it would not fit the status
 * unions of `DecisionInput`.
 */
const ok = <T>(value: T) => ({ status: 'ok', value }) as const;
const identity = { sizeBytes: 1, mtimeMs: 2, fileId: '3' };

/**
 * Sits just inside several limits, so that small changes cross them: the release is version 1.1.0
 * with counter 7, while 1.0.0 with counter 6 is installed. Raising the installed counter by one is
 * enough for a purge.
 */
const good: DecisionInput = {
  trustedKeysEmpty: false,
  sealedUnreadable: false,
  manifest: ok(manifest),
  current: ok(manifest),
  historyJwsSha256: 'ab',
  target: TEST_TARGET,
  clock: Date.parse('2027-01-10T00:00:00Z'),
  installedVersion: '1.0.0',
  installedCounter: 6,
  highWater: undefined,
  stagedFileHashes: { ...digestsOf(INSTALLER), sizeBytes: 1, identity },
  latestYml: { status: 'skip' },
  recalledBuilds: [],
  denyDoc: ok(deny),
  persistedDenyGeneration: 0,
  persistedDenyDigest: undefined,
  sealedFreshnessFloor: undefined,
  authenticode: 'valid',
};

/**
 * The merge is shallow, so a row has to give a field such as `target` or `highWater` in full. The
 * reason is part of the result, so a purge for the wrong reason fails the test too.
 */
const verdictOf = (changes: Partial<DecisionInput>) => {
  const decision = decideInstall({ ...good, ...changes });
  return decision.kind === 'approve' ? 'approve' : `${decision.kind} ${decision.reason}`;
};
/**
 * Size and identity stay as in the good input, so only the digests can cause the mismatch.
 */
const otherHashes = { ...digestsOf('other'), sizeBytes: 1, identity };
/**
 * Equals the good release in all three fields. A row that changes one of them therefore shows that
 * each counts at an equal counter.
 */
const atMark = { counter: 7, version: '1.1.0', sha512: RECALLED_BUILD.sha512 };
/**
 * Called without an argument, it takes the window of `manifest`, which gives a floor equal to the
 * window under test.
 */
const window = ({ issuedAt, expiresAt } = manifest) => ({ issuedAt, expiresAt });
/**
 * The moment of expiry already counts as expired: the clock at this value holds the installer, and
 * one millisecond earlier approves it.
 */
const expired = Date.parse(manifest.expiresAt);

test.each<[string, Partial<DecisionInput>, string]>([
  ['a good installer', {}, 'approve'],
  ['no key', { trustedKeysEmpty: true }, 'hold unconfigured'],
  ['a state that nobody can read', { sealedUnreadable: true }, 'hold sealed-state-unreadable'],
  ['a forged manifest', { manifest: { status: 'invalid-signature' } }, 'purge invalid-signature'],
  [
    'a manifest that did not come',
    { manifest: { status: 'transient' } },
    'hold transient-fetch-failure',
  ],
  [
    'nothing that vouches for it',
    { current: { status: 'missing' } },
    'hold transient-fetch-failure',
  ],
  [
    'what vouches for another',
    { current: ok(testManifest({ releaseCounter: 8 })) },
    'purge identity-mismatch',
  ],
  [
    'one for another machine',
    { target: { platform: 'win32', arch: 'arm64' } },
    'purge identity-mismatch',
  ],
  [
    'a manifest from the future',
    { clock: Date.parse('2026-12-31T23:00:00Z') },
    'purge invalid-schema',
  ],
  ['the installed version', { installedVersion: '1.1.0' }, 'purge version-rollback'],
  ['the installed counter', { installedCounter: 7 }, 'purge counter-rollback'],
  ['one below the mark', { highWater: { ...atMark, counter: 8 } }, 'purge counter-rollback'],
  ['the one at the mark', { highWater: atMark }, 'approve'],
  [
    'another one at the mark',
    { highWater: { ...atMark, version: '1.1.1' } },
    'purge counter-rollback',
  ],
  ['a file that cannot be read', { stagedFileHashes: undefined }, 'purge unhashable'],
  ['another file', { stagedFileHashes: otherHashes }, 'purge hash-mismatch'],
  ['a missing description', { latestYml: { status: 'transient' } }, 'hold transient-fetch-failure'],
  ['another description', { latestYml: { status: 'ok', sha256: 'x' } }, 'purge hash-mismatch'],
  [
    'a build that was recalled once',
    { recalledBuilds: [RECALLED_BUILD], denyDoc: { status: 'transient' } },
    'purge denied',
  ],
  ['no deny document', { denyDoc: { status: 'transient' } }, 'approve'],
  ['a forged deny document', { denyDoc: { status: 'invalid-schema' } }, 'hold deny-doc-invalid'],
  ['an old deny document', { persistedDenyGeneration: 4 }, 'hold deny-generation-rollback'],
  [
    'the same deny document',
    { persistedDenyGeneration: 3, persistedDenyDigest: denyDigest(deny) },
    'approve',
  ],
  [
    'another of its generation',
    { persistedDenyGeneration: 3, persistedDenyDigest: 'x' },
    'hold deny-generation-rollback',
  ],
  [
    'a denied build',
    { denyDoc: ok(testDenyDocument({ denied: [denialOf(RECALLED_BUILD)] })) },
    'purge denied',
  ],
  ['the window that was sealed', { sealedFreshnessFloor: window() }, 'approve'],
  [
    'one that begins later and ends earlier',
    {
      sealedFreshnessFloor: { issuedAt: '2026-12-01T00:00:00Z', expiresAt: '2027-02-01T00:00:00Z' },
    },
    'hold security-docs-expired',
  ],
  ['a window that has just closed', { clock: expired }, 'hold security-docs-expired'],
  ['a window about to close', { clock: expired - 1 }, 'approve'],
  ['no word on its signature', { authenticode: 'unavailable' }, 'hold revocation-unavailable'],
  ['a bad signature', { authenticode: 'invalid' }, 'purge authenticode-invalid'],
  ['a system without such signatures', { authenticode: 'skipped' }, 'approve'],
  // If there are two reasons, the check that comes first decides.
  [
    'an old version that is denied',
    { installedVersion: '2.0.0', recalledBuilds: [RECALLED_BUILD] },
    'purge version-rollback',
  ],
  [
    'another file behind a closed window',
    { clock: expired, stagedFileHashes: otherHashes },
    'purge hash-mismatch',
  ],
])('%s', (_, changes, verdict) => {
  // The row's name is unused here, because `%s` has already put it into the test's title.
  expect(verdictOf(changes)).toBe(verdict);
});

test('an approval says what was approved', () => {
  // `manifest` and `current` are the same document in this input, so the test cannot tell which of
  // them the freshness dates come from.
  expect(decideInstall(good)).toEqual({
    kind: 'approve',
    receipt: {
      version: '1.1.0',
      releaseCounter: 7,
      ...digestsOf(INSTALLER),
      historyJwsSha256: 'ab',
      freshnessIssuedAt: manifest.issuedAt,
      freshnessExpiresAt: manifest.expiresAt,
      fileIdentity: identity,
    },
  });
});
