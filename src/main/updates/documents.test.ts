/*
 * Checks which documents the two parsers accept, when two manifests count as the same release, and
 * how versions are ordered. The parser tests change single fields of a valid document and expect
 * either the content back or undefined. They go through JSON, as a document from the feed would.
 */
import { expect, test } from 'vitest';
import { manifestIdentityMatches, parseDenyPayload, parseManifestPayload } from './documents.ts';
import { denialOf, RECALLED_BUILD, testDenyDocument, testManifest } from './testing/testFeed.ts';
import { compareSemver } from './versions.ts';

const manifest = testManifest();
/**
 * Reused in the rows on artifacts, so that only the overridden field makes the artifact wrong.
 */
const [installer] = manifest.artifacts;

// The row that holds a moment too long ends one millisecond after the permitted 30 days, which
// shows that the limit is exact.
test.each<[string, object, boolean]>([
  ['as it should be', {}, true],
  ['that holds a moment too long', { expiresAt: '2027-01-31T00:00:00.001Z' }, false],
  ['that holds for no time', { expiresAt: manifest.issuedAt }, false],
  ['with a time of no zone', { issuedAt: '2027-01-02T00:00:00' }, false],
  ['with another tag', { source: { ...manifest.source, tag: '1.1.0' } }, false],
  ['with a commit in capitals', { source: { ...manifest.source, commit: 'A'.repeat(40) } }, false],
  ['without an installer', { artifacts: [{ ...installer, role: 'mac-archive' }] }, false],
  ['with one bad artifact', { artifacts: [installer, { ...installer, sizeBytes: -1 }] }, false],
  ['of another program', { appId: 'com.example' }, false],
  [
    'of another system’s description',
    { updaterMetadata: { ...manifest.updaterMetadata, blob: 'latest-mac.yml' } },
    false,
  ],
  ['with more than there should be', { note: '' }, false],
  ['without a version', { version: undefined }, false],
])('a manifest %s is one: %s', (_, changes, isManifest) => {
  // `JSON.stringify` leaves out fields that are undefined, so the row without a version really
  // lacks the field.
  const content = { ...manifest, ...changes };
  // Passes bytes, while the test of deny documents passes text, so both forms of input are
  // covered.
  expect(parseManifestPayload(Buffer.from(JSON.stringify(content)))).toEqual(
    isManifest ? manifest : undefined,
  );
});

// One wrong entry in `denied` is enough to reject the whole document. Generations begin at 1, so 0
// is refused.
test.each<[string, object, boolean]>([
  ['an empty list', {}, true],
  ['a denial', { denied: [denialOf(RECALLED_BUILD)] }, true],
  ['something else to do', { denied: [{ ...denialOf(RECALLED_BUILD), action: 'warn' }] }, false],
  ['a reason in words', { denied: [{ ...denialOf(RECALLED_BUILD), reasonCode: 'a--b' }] }, false],
  ['no generation', { generation: 0 }, false],
])('a deny document with %s is one: %s', (_, changes, isDocument) => {
  const content = { ...testDenyDocument(), ...changes };
  expect(parseDenyPayload(JSON.stringify(content))).toEqual(isDocument ? content : undefined);
});

test('a release is the same whenever it is published', () => {
  // Only the dates differ, and they may. A different counter makes it another release.
  const later = { issuedAt: '2027-02-01T00:00:00Z', expiresAt: '2027-02-20T00:00:00Z' };
  expect(manifestIdentityMatches(manifest, testManifest(later))).toBe(true);
  expect(manifestIdentityMatches(manifest, testManifest({ releaseCounter: 8 }))).toBe(false);
});

test('versions are ordered by precedence', () => {
  const ascending = [
    '1.0.0-alpha',
    '1.0.0-alpha.1',
    '1.0.0-alpha.beta',
    '1.0.0-beta',
    '1.0.0-beta.2',
    '1.0.0-beta.11',
    '1.0.0-rc.1',
    '1.0.0',
    '1.0.1',
    '1.2.0',
    '1.10.0',
    '2.0.0',
  ];
  // Sorting starts from the reverse order, so a comparison that always returned 0 would fail.
  // Numbers are compared as numbers: `beta.2` comes before `beta.11`, and 1.2.0 before 1.10.0.
  expect(ascending.toReversed().sort(compareSemver)).toEqual(ascending);
  expect(compareSemver('1.2.3', '1.2.3')).toBe(0);
});
