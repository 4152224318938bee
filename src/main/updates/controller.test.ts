/*
 * Runs an UpdateController against a fake feed, with real files and a sealed state in a temporary
 * folder, and checks what it logs, announces, deletes and installs. A typical test calls start()
 * and download() to get a release approved, changes one thing, then calls restart() to see whether
 * the installer still runs. The folder and the feed outlive a controller, so a second start() in a
 * test acts as the program's next run. What differs between the two is whatever the first
 * controller kept in memory.
 */
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  realpathSync,
  rmSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FakeKeyStore } from '../keys/testing/fakeKeyStore.ts';
import { UpdateController } from './controller.ts';
import { securityDocumentUrl } from './feed.ts';
import { createSealedStateStore, type SealedStateStore } from './sealedStore.ts';
import {
  denialOf,
  INSTALLER,
  RECALLED_BUILD,
  TEST_KEY,
  TEST_TARGET,
  TestFeed,
  testDenyDocument,
  testManifest,
} from './testing/testFeed.ts';

let folder: string;
let installer: string;
let feed: TestFeed;
/**
 * isKeyProtected and wallClock are read through closures at each use, so a test can change them
 * under a running controller.
 */
let isKeyProtected: boolean;
let wallClock: string;
/**
 * Each start() replaces this store, so a test that reads it sees the one of the latest controller.
 * All of them use the same path.
 */
let store: SealedStateStore;
const log = vi.fn();
const announce = vi.fn();
const updater = { check: vi.fn(async () => {}), quitAndInstall: vi.fn() };

beforeEach(() => {
  // The mocks are shared by all tests. Clearing drops their recorded calls but keeps their
  // implementations.
  vi.clearAllMocks();
  // The temporary folder can lie behind a symbolic link, as on macOS. Resolving it first keeps the
  // link out of every path built from it.
  folder = realpathSync(mkdtempSync(join(tmpdir(), 'update-controller-')));
  installer = join(folder, 'cache/pending/setup.exe');
  feed = new TestFeed();
  feed.publishCurrent(testManifest());
  feed.publishHistory(testManifest());
  feed.publishDeny(testDenyDocument());
  isKeyProtected = true;
  wallClock = '2027-01-10T12:00:00Z';
});
afterEach(() => rmSync(folder, { recursive: true }));

/** Starts the program, which finds the state that its last run has stored. */
function start({ trustedKeys = [TEST_KEY], installedVersion = '1.0.0' } = {}): UpdateController {
  const keyStore = new FakeKeyStore();
  const ensureOsKeyProtection = async () => isKeyProtected;
  store = createSealedStateStore(
    join(folder, 'state'),
    { keyStore, ensureOsKeyProtection },
    () => {},
  );
  return new UpdateController({
    log,
    announce,
    updater,
    store,
    trustedKeys,
    transport: feed,
    target: TEST_TARGET,
    installedVersion,
    installedCounter: 6,
    cacheRoot: join(folder, 'cache'),
    // The signature passes in every test here, so each refusal comes from the documents, the file,
    // the keys or the sealed state.
    verifySignature: async () => 'valid',
    now: () => Date.parse(wallClock),
  });
}

/**
 * Plays the updater's part. The file has to exist before it is reported as downloaded, and the two
 * event calls are not awaited, so the check is finished only once lastDownloadTask() resolves.
 */
async function download(controller: UpdateController, content = INSTALLER): Promise<void> {
  mkdirSync(join(folder, 'cache/pending'), { recursive: true });
  writeFileSync(installer, content);
  controller.onUpdateAvailable('1.1.0');
  controller.onUpdateDownloaded({ version: '1.1.0', filePath: installer });
  await controller.lastDownloadTask();
}

async function restart(controller: UpdateController): Promise<void> {
  await controller.installVerifiedPendingUpdate();
  // One more turn of the event loop lets work that was scheduled meanwhile run before a test looks
  // at the mocks.
  await new Promise(setImmediate);
}

const logged = (event: string) =>
  log.mock.calls.filter(([name]) => name === event).map(([, detail]) => detail?.reason);

test('a good download is offered, and runs after a second look', async () => {
  const controller = start();
  await controller.reconcileThenCheck();
  await download(controller);
  expect(announce.mock.calls).toEqual([[{ version: '1.1.0' }]]);
  expect(controller.pendingStatus()).toEqual({ version: '1.1.0' });
  expect(updater.quitAndInstall).not.toHaveBeenCalled();
  await restart(controller);
  expect(updater.quitAndInstall).toHaveBeenCalledTimes(1);
  expect(log).not.toHaveBeenCalled();
});

test('a newer release on the feed does not take the approval back', async () => {
  const controller = start();
  await download(controller);
  feed.publishCurrent(
    testManifest({
      version: '1.2.0',
      releaseCounter: 8,
      source: { ...testManifest().source, tag: 'v1.2.0' },
    }),
  );
  await restart(controller);
  expect(updater.quitAndInstall).toHaveBeenCalledTimes(1);
  // A new download of the older release is not approved, because the feed names a newer one by now.
  rmSync(join(folder, 'state'));
  // The new controller matters as much as the deleted state: the first one could still remember
  // the manifest of 1.1.0 from when it was the newest.
  await download(start());
  expect(logged('update-held')).toEqual(['transient-fetch-failure']);
});

test('an approval is not one of what the updater has downloaded since', async () => {
  const controller = start();
  await download(controller);
  const newer = join(folder, 'cache/pending/setup-1.2.0.exe');
  writeFileSync(newer, 'Nobody has looked at this yet');
  // The updater would install its newest download, even if another one was approved.
  controller.onUpdateDownloaded({ version: '1.2.0', filePath: newer });
  await restart(controller);
  expect(updater.quitAndInstall).not.toHaveBeenCalled();
  // The download of 1.2.0 may be held for a reason of its own, as the feed still names 1.1.0, so
  // other entries are allowed here.
  expect(logged('update-held')).toContain('staged-file-changed');
});

// Each change comes after the approval. Touching the file leaves its content alone but moves its
// modification time, which was sealed with the approval. The other manifest keeps version, counter
// and hash and differs in issuedAt, so it still counts as the approved build, but its document no
// longer has the sealed digest: that makes it an identity mismatch.
test.each<[string, () => void, string, string]>([
  ['the file was touched', () => utimesSync(installer, 1, 1), 'update-held', 'staged-file-changed'],
  [
    'the window has closed',
    () => {
      wallClock = '2027-03-01T00:00:00Z';
    },
    'update-held',
    'security-docs-expired',
  ],
  [
    'the release was recalled',
    () => feed.publishDeny(testDenyDocument({ generation: 4, denied: [denialOf(RECALLED_BUILD)] })),
    'update-rejected',
    'denied',
  ],
  [
    'the release’s manifest is another',
    () => feed.publishHistory(testManifest({ issuedAt: '2027-01-02T00:00:00Z' })),
    'update-rejected',
    'identity-mismatch',
  ],
])('nothing is installed when %s', async (_, change, event, reason) => {
  const controller = start();
  await download(controller);
  change();
  await restart(controller);
  expect(updater.quitAndInstall).not.toHaveBeenCalled();
  expect(logged(event)).toEqual([reason]);
  const isRejected = event === 'update-rejected';
  // A hold can pass, so the offer and the file stay. A rejection takes both away.
  expect(controller.pendingStatus()).toEqual(isRejected ? null : { version: '1.1.0' });
  expect(existsSync(installer)).toBe(!isRejected);
});

test('a clock that is set back does not revive what has expired', async () => {
  const controller = start();
  await download(controller);
  wallClock = '2027-03-01T00:00:00Z';
  await restart(controller);
  wallClock = '2027-01-10T12:00:00Z';
  await restart(controller);
  expect(updater.quitAndInstall).not.toHaveBeenCalled();
  // What is sealed is the manifest's expiry, not the 1 March of the clock. A document counts as
  // expired when its expiry equals the trusted time, so with the clock back at 10 January the
  // sealed 31 January still refuses it.
  expect(await store.load()).toMatchObject({
    state: { lastTrustedTime: '2027-01-31T00:00:00.000Z' },
  });
});

test('a bad download goes, and an old one cannot come back', async () => {
  const controller = start();
  await download(controller, 'Something else');
  expect(logged('update-rejected')).toEqual(['hash-mismatch']);
  expect(existsSync(installer)).toBe(false);
  expect(announce).not.toHaveBeenCalled();

  // The rejection was about the file's content, so the same controller accepts the right content
  // for the same release.
  await download(controller);
  const older = testManifest({ releaseCounter: 6 });
  feed.publishCurrent(older);
  feed.publishHistory(older);
  // With counter 6 the manifest no longer counts as the approved build, so the reason is the
  // rollback and not an identity mismatch. A new controller is used because the old one could
  // still remember the earlier manifest.
  await download(start());
  expect(logged('update-rejected')).toEqual(['hash-mismatch', 'counter-rollback']);
});

test('the same reason to wait is told once, until something else happens', async () => {
  const controller = start();
  feed.documents.delete(securityDocumentUrl('manifest', TEST_TARGET));
  await download(controller);
  await download(controller);
  expect(logged('update-held')).toEqual(['transient-fetch-failure']);
  feed.publishCurrent(testManifest());
  await download(controller);
  // The good download in between ends the silence, so the same reason is logged again. Every
  // document is removed, because the controller may still hold the current manifest in memory and
  // not miss that one alone.
  feed.documents.clear();
  await download(controller);
  expect(logged('update-held')).toEqual(['transient-fetch-failure', 'transient-fetch-failure']);
});

test('without keys nothing is ever accepted, and that is told once', async () => {
  const controller = start({ trustedKeys: [] });
  await controller.reconcileThenCheck();
  await download(controller);
  await restart(controller);
  expect(logged('update-security-unconfigured')).toEqual(['unconfigured']);
  expect(updater.quitAndInstall).not.toHaveBeenCalled();
  // Three calls lead to one log entry, and the feed is not even asked for a document.
  expect(feed.asked).toEqual([]);
});

test('a recall that cannot be sealed holds all the same', async () => {
  const controller = start();
  await download(controller);
  feed.publishDeny(testDenyDocument({ generation: 4, denied: [denialOf(RECALLED_BUILD)] }));
  isKeyProtected = false;
  await restart(controller);
  expect(logged('update-recall-persist-failed')).toEqual(['denied']);
  expect(controller.pendingStatus()).toBeNull();
  expect(existsSync(installer)).toBe(false);

  isKeyProtected = true;
  // Generation 5 no longer denies the build, and the recall could not be sealed. The refusal
  // therefore rests on what this controller remembers, which is why no new one is started.
  feed.publishDeny(testDenyDocument({ generation: 5 }));
  await download(controller);
  expect(logged('update-rejected')).toEqual(['denied']);
});

test('a start removes downloads that nobody has approved', async () => {
  await download(start());
  await start().reconcileThenCheck();
  expect(existsSync(installer)).toBe(true);
  // Without the sealed approval, the same file is a leftover that nobody vouches for, and the next
  // start deletes it without logging anything.
  await store.clear();
  await start().reconcileThenCheck();
  expect(existsSync(installer)).toBe(false);
  expect(updater.check).toHaveBeenCalledTimes(2);
  expect(log).not.toHaveBeenCalled();
});

test('a start recalls what is denied by now', async () => {
  await download(start());
  feed.publishDeny(testDenyDocument({ generation: 4, denied: [denialOf(RECALLED_BUILD)] }));
  await start().reconcileThenCheck();
  expect(logged('update-rejected')).toEqual(['denied']);
  expect(existsSync(installer)).toBe(false);
  // The recall is sealed along with the generation, so the build stays refused even if a later
  // deny document leaves it out.
  expect(await store.load()).toMatchObject({
    state: { pendingApproved: false, denyGeneration: 4, recalledBuilds: [RECALLED_BUILD] },
  });
});

test('a state that cannot be read holds everything and is never replaced', async () => {
  writeFileSync(join(folder, 'state'), 'damaged');
  const controller = start();
  await controller.reconcileThenCheck();
  await download(controller);
  expect(logged('update-held')).toEqual(['sealed-state-unreadable']);
  // An unreadable state cannot show whether the file was approved, so it is kept. Nothing is
  // written over the damaged state either, and it still loads as unreadable.
  expect(existsSync(installer)).toBe(true);
  expect(await store.load()).toEqual({ kind: 'unreadable' });
});
