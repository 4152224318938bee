import {
  cpSync,
  existsSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { sha256Hex } from '#archive-parser/records/recordDigests.ts';
import { openAuditLedger } from '../auditLedger/auditLedger.ts';
import { AUDIT_LEDGER_FILENAME } from '../auditLedger/auditLedgerOpen.ts';
import { getOrCreateDataKey, readExistingDataKey } from '../keys/dataKeyCustody.ts';
import { FakeKeyStore } from '../keys/testing/fakeKeyStore.ts';
import { openLibraryStore } from '../library/libraryStore.ts';
import { activateStaging } from './activateStaging.ts';
import { recoverActivationJournal } from './activationRecovery.ts';
import { liveActivationServices, recoverActivationJournalAtStartup } from './liveActivation.ts';
import { createNodeRestoreFileAccess, type RestoreFileAccess } from './restoreFiles.ts';
import { createStagingGeneration, discardStaging } from './stagingGeneration.ts';

const codec = { keyStore: new FakeKeyStore(), ensureOsKeyProtection: async () => true };
const now = () => new Date('2026-03-04T05:06:07.089Z');

function newFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'activation-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  return folder;
}

function addClient(libraryFile: string, auditFile: string | null, key: Uint8Array, name: string) {
  const library = openLibraryStore({ file: libraryFile, key });
  library.createClient({ name });
  library.close();
  if (!auditFile) return;
  const ledger = openAuditLedger({ file: auditFile, key });
  ledger.append({ eventType: 'grant', connectionId: name, connectionLabel: null });
  ledger.close();
}

/**
 * Creates a library with the client Ann, and a staged one to which Bob was added. On a new machine,
 * the staged one has only Bob. If `isSound` is false, the staged one cannot be opened.
 */
async function preparedRestore({ hasLedger = true, isNewMachine = false, isSound = true }) {
  const folder = newFolder();
  const key = await getOrCreateDataKey(codec, folder);
  const ledgerFile = join(folder, AUDIT_LEDGER_FILENAME);
  addClient(join(folder, 'library.db'), hasLedger ? ledgerFile : null, key, 'Ann');
  const staging = await createStagingGeneration(folder, isNewMachine ? null : key);
  const { library, audit } = staging;
  addClient(library.staging, hasLedger ? audit.staging : null, staging.key, 'Bob');
  if (!isSound) {
    rmSync(library.staging);
    addClient(library.staging, null, new Uint8Array(32), 'Eve');
  }
  return { folder, staging };
}

/**
 * Lists the clients of the live library and the connections in its ledger. Opens both files with
 * the folder's own key.
 */
async function liveNames(folder: string): Promise<string> {
  const key = await readExistingDataKey(codec, folder);
  const library = openLibraryStore({ file: join(folder, 'library.db'), key });
  const names = library.listClients().map(({ name }) => name);
  library.close();
  const file = join(folder, AUDIT_LEDGER_FILENAME);
  if (!existsSync(file)) return names.sort().join();
  const ledger = openAuditLedger({ file, key });
  const events = ledger.list().map(({ connectionId }) => connectionId);
  ledger.close();
  return `${names.sort().join()} / ${events.sort().join()}`;
}

interface Failure {
  /** Whether the failing step still does its work. */
  readonly isDone: boolean;
  /** Whether all later steps fail, too. */
  readonly isPowerLost: boolean;
}

const FAILURES: readonly Failure[] = [
  { isDone: false, isPowerLost: true },
  { isDone: false, isPowerLost: false },
  { isDone: true, isPowerLost: false },
];

function failingAt(failingStep: number, { isDone, isPowerLost }: Failure) {
  let steps = 0;
  const hasFailed = () => steps >= failingStep;
  const files = new Proxy(createNodeRestoreFileAccess(), {
    get:
      (target, name: keyof RestoreFileAccess) =>
      (...paths: [string, string]) => {
        if (isPowerLost && hasFailed()) throw new Error('no power');
        if (name === 'exists' || name === 'readText') return target[name](paths[0]);
        steps += 1;
        if (steps !== failingStep) return target[name](...paths);
        if (isDone) target[name](...paths);
        throw new Error('the disk failed');
      },
  });
  return { files, hasFailed };
}

/**
 * For each of the `FAILURES`, runs `work` again and again, each time on the folder as it was at the
 * beginning. Step 1 fails in the first run, step 2 in the second, and so on, until no step is left
 * to fail.
 */
async function withEachStepFailing<Answer>(
  folder: string,
  work: (files: RestoreFileAccess) => Promise<Answer>,
  check: (answer: Answer) => Promise<void>,
): Promise<void> {
  const start = newFolder();
  cpSync(folder, start, { recursive: true });
  for (const failure of FAILURES) {
    let hasFailed = true;
    for (let step = 1; hasFailed; step += 1) {
      rmSync(folder, { recursive: true });
      cpSync(start, folder, { recursive: true });
      const disk = failingAt(step, failure);
      const answer = await work(disk.files);
      hasFailed = disk.hasFailed();
      await check(answer);
    }
  }
}

/**
 * Returns a function that tells whether the folder's files are in a state that it has not seen
 * before.
 */
function newStates(folder: string): () => boolean {
  const known = new Set<string>();
  return () => {
    const state = readdirSync(folder)
      .map((name) => `${name} ${sha256Hex(readFileSync(join(folder, name)))}`)
      .join();
    return known.size < known.add(state).size;
  };
}

test.each([
  ['a copy of the library', {}, 'Ann / Ann', 'Ann,Bob / Ann,Bob'],
  ['a library under a new key', { isNewMachine: true }, 'Ann / Ann', 'Bob / Bob'],
  ['a library without a ledger', { hasLedger: false }, 'Ann', 'Ann,Bob'],
  ['a library that does not open', { isSound: false, isNewMachine: true }, 'Ann / Ann', null],
])(
  'one whole library is live, whichever step of activating %s fails, and of its recovery',
  async (_what, kind, before, restored) => {
    const { folder, staging } = await preparedRestore(kind);
    const services = { ...liveActivationServices(codec, folder), now };
    const found = new Set<string>();
    const isNewEnd = newStates(folder);
    const isNewInterruption = newStates(folder);

    const expectWholeAfterStart = async () => {
      if (!isNewEnd()) return;
      expect(await recoverActivationJournalAtStartup(codec, folder, '1', now())).not.toBe(
        'blocked',
      );
      found.add(await liveNames(folder));
      expect(readdirSync(folder).filter((name) => /restore-(?!failure)|prev-/.test(name))).toEqual(
        [],
      );
    };
    await withEachStepFailing(
      folder,
      (files) =>
        activateStaging(staging, { ...services, files }).then(
          () => restored,
          ({ code }) => (code === 'activation_failed' ? before : 'unconfirmed'),
        ),
      async (answer) => {
        if (isNewInterruption()) {
          await withEachStepFailing(
            folder,
            (files) => recoverActivationJournal({ ...services, files }),
            expectWholeAfterStart,
          );
        }
        await expectWholeAfterStart();
        if (answer !== 'unconfirmed') expect(await liveNames(folder)).toBe(answer);
      },
    );
    expect([...found].sort()).toEqual([before, restored].filter((names) => names !== null));
  },
);

test('while anybody has the library open, nothing moves', async () => {
  const { folder, staging } = await preparedRestore({});
  const key = await readExistingDataKey(codec, folder);
  const open = openLibraryStore({ file: join(folder, 'library.db'), key });
  open.createClient({ name: 'Cid' });
  const activation = activateStaging(staging, { ...liveActivationServices(codec, folder), now });
  await expect(activation).rejects.toThrow('activation_failed');
  expect(open.listClients().map(({ name }) => name)).toEqual(['Ann', 'Cid']);
  open.close();
  discardStaging(staging);
  expect(readdirSync(folder).filter((name) => /restore|prev/.test(name))).toEqual([]);
});

test('copies the library as it is, also what still stands in its log', async () => {
  const folder = newFolder();
  const key = await getOrCreateDataKey(codec, folder);
  const live = openLibraryStore({ file: join(folder, 'library.db'), key });
  live.createClient({ name: 'Ann' });
  const { library, key: stagedKey } = await createStagingGeneration(folder, key);
  live.createClient({ name: 'Bob' });
  live.close();
  expect(statSync(library.staging).mode & 0o777).toBe(0o600);
  const copy = openLibraryStore({ file: library.staging, key: stagedKey });
  expect(copy.listClients().map(({ name }) => name)).toEqual(['Ann']);
  copy.close();
});

test('a folder that was copied meanwhile is recovered by itself', async () => {
  const { folder, staging } = await preparedRestore({});
  const services = liveActivationServices(codec, folder);
  const amongMoves = failingAt(8, { isDone: false, isPowerLost: true });
  await expect(
    activateStaging(staging, { ...services, files: amongMoves.files, now }),
  ).rejects.toThrow('activation_recovery_blocked');
  const copy = newFolder();
  cpSync(folder, copy, { recursive: true });
  for (const place of [copy, folder]) {
    expect(await recoverActivationJournalAtStartup(codec, place, '1', now())).toBe('completed');
    expect(await liveNames(place)).toBe('Ann,Bob / Ann,Bob');
  }
});

test('a start undoes what had not begun, and says so', async () => {
  const { folder, staging } = await preparedRestore({ isNewMachine: true });
  const services = liveActivationServices(codec, folder);
  const untilJournal = failingAt(6, { isDone: false, isPowerLost: true });
  await expect(
    activateStaging(staging, { ...services, files: untilJournal.files, now }),
  ).rejects.toThrow('activation_recovery_blocked');
  expect(existsSync(services.journalPath)).toBe(true);

  expect(await recoverActivationJournalAtStartup(codec, folder, '1', now())).toBe('rolled-back');
  expect(await recoverActivationJournalAtStartup(codec, folder, '1', now())).toBe('absent');
  expect(await liveNames(folder)).toBe('Ann / Ann');
  expect(readdirSync(folder).sort()).toEqual([
    'audit-ledger.db',
    'library-key.bin',
    'library.db',
    'restore-failure-2026-03-04T05-06-07-089Z.json',
  ]);
});
