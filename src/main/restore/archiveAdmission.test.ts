import { spawn } from 'node:child_process';
import { existsSync, mkdtempSync, readdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import {
  type ValidatedArchive,
  validateArchive,
} from '#archive-parser/archive/archiveValidation.ts';
import { openFileSeekable } from '#archive-parser/archive/seekableSource.ts';
import { archiveAdmissionSpoolPath } from '#archive-parser/archive/spoolMetadata.ts';
import { openValidatedIrArchive } from '#archive-parser/archive/spoolReader.ts';
import { sampleArchive } from '#archive-parser/archive/testing/sampleArchive.ts';
import { openAuditLedger } from '../auditLedger/auditLedger.ts';
import { AUDIT_LEDGER_FILENAME } from '../auditLedger/auditLedgerOpen.ts';
import { exportLibrary } from '../export/exportLibrary.ts';
import { LIBRARY_DB_FILENAME } from '../library/database/libraryCore.ts';
import { fillLibrary } from '../library/testing/fullLibrary.ts';
import { TEST_KEY, testLibrary } from '../library/testing/testLibrary.ts';
import { type AdmissionInput, admitCompleteArchiveIsolated } from './archiveAdmission.ts';
import { type ParserTask, startConfined } from './parserProcess.ts';
import { cleanupArchiveAdmissionSpoolRoot, discardArchiveAdmission } from './spoolFolders.ts';

const SOUND = sampleArchive();

function picked(archive: Uint8Array = SOUND) {
  const folder = mkdtempSync(join(tmpdir(), 'admission-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const archivePath = join(folder, 'picked.zqcomplete');
  writeFileSync(archivePath, archive);
  return { folder, archivePath, spoolRoot: join(folder, 'spools') };
}

/** Runs other code in the parser's place, under the same restrictions. */
const parserThat = (code: string) => (task: ParserTask) =>
  startConfined(['--eval', `const request = JSON.parse(process.argv[1]); ${code}`], task);

const answering = (answer: string) => parserThat(`process.stdout.write(JSON.stringify(${answer}))`);

const recordsOf = ({ components }: Pick<ValidatedArchive, 'components'>) =>
  [...components].map(([storeId, component]) => {
    const records: unknown[] = [];
    component.forEachRecord((record) => records.push(record));
    return [storeId, records];
  });

test('a whole library is read from its spool, until that is discarded', async () => {
  const input = picked();
  const file = join(input.folder, LIBRARY_DB_FILENAME);
  const library = testLibrary({ file });
  const ledger = openAuditLedger({
    file: join(input.folder, AUDIT_LEDGER_FILENAME),
    key: TEST_KEY,
  });
  fillLibrary(library, ledger);
  ledger.close();
  const archivePath = join(input.folder, 'whole.zqcomplete');
  const { destinationKind, generation, filledShare, ...summary } = exportLibrary({
    userDataFolder: input.folder,
    key: TEST_KEY,
    destinationPath: archivePath,
    purpose: 'manual',
    exporter: { appVersion: '1', engineVersion: '1', plannerUiVersion: '1' },
  });

  const { spoolRoot } = input;
  const admission = await admitCompleteArchiveIsolated({ archivePath, spoolRoot });
  expect(admission).toMatchObject(summary);
  const spoolPath = archiveAdmissionSpoolPath(spoolRoot, admission.capabilityId);
  const archive = openFileSeekable(archivePath);
  onTestFinished(archive.close);
  expect(recordsOf(openValidatedIrArchive(spoolPath, admission))).toEqual(
    recordsOf(validateArchive(archive)),
  );

  discardArchiveAdmission(spoolRoot, admission);
  discardArchiveAdmission(spoolRoot, admission);
  expect(readdirSync(spoolRoot)).toEqual([]);
});

test.each<[string, Uint8Array | undefined, Partial<AdmissionInput>, string]>([
  ['a truncated archive', SOUND.subarray(0, -1), {}, 'unsupported_format'],
  [
    'a client without a name',
    sampleArchive({ texts: { clients: ['{"id":"lee"}\n', 1] } }),
    {},
    'schema_invalid',
  ],
  ['no file', undefined, { archivePath: '/nowhere' }, 'unsupported_format'],
  ['a device', undefined, { archivePath: '/dev/zero' }, 'unsupported_format'],
  [
    'a parser that cannot be started',
    undefined,
    { startParser: () => spawn('/nowhere') },
    'resource_limit',
  ],
  ['a parser that ends', undefined, { startParser: parserThat('') }, 'resource_limit'],
  [
    'a parser that hangs with half a spool',
    undefined,
    {
      deadlineMs: 1_000,
      startParser: parserThat(`
        require('fs').mkdirSync(request.spoolRoot + '/' + request.requestId + '.zqir');
        for (;;);
      `),
    },
    'resource_limit',
  ],
  [
    'a parser that takes all memory',
    undefined,
    {
      maxHeapMb: 20,
      startParser: parserThat('const all = []; for (;;) all.push(new Array(10_000).fill({}))'),
    },
    'resource_limit',
  ],
  [
    'a parser that never stops talking',
    undefined,
    { startParser: parserThat(`for (;;) require('fs').writeSync(1, 'no answer ')`) },
    'resource_limit',
  ],
  [
    'an answer that is no JSON',
    undefined,
    { startParser: parserThat(`process.stdout.write('no answer\\n')`) },
    'unsupported_format',
  ],
  [
    'an answer to somebody else',
    undefined,
    {
      startParser: answering(
        `{ ...request, spoolRoot: undefined, requestId: '0'.repeat(32), ok: false, code: 'schema_invalid' }`,
      ),
    },
    'unsupported_format',
  ],
  [
    'an archive whose records the disk has no room for',
    undefined,
    {
      startParser: answering(
        `{ ...request, spoolRoot: undefined, ok: false, code: 'storage_error' }`,
      ),
    },
    'no room',
  ],
  [
    'an answer with more than belongs there',
    undefined,
    { startParser: answering(`{ ...request, ok: false, code: 'schema_invalid' }`) },
    'unsupported_format',
  ],
])('%s is refused, and nothing is left', async (_what, archive, changed, code) => {
  const input = { ...picked(archive), ...changed };
  await expect(admitCompleteArchiveIsolated(input)).rejects.toThrow(code);
  expect(readdirSync(input.spoolRoot)).toEqual([]);
});

test('the parser may write its spool, and nothing else', async () => {
  const { folder, archivePath, spoolRoot } = picked();
  const stray = JSON.stringify(join(folder, 'stray'));
  const attempts = {
    read: `fs.readFileSync(${JSON.stringify(archivePath)})`,
    write: `fs.writeFileSync(${stray}, '')`,
    'write beside its spool': `fs.writeFileSync(request.spoolRoot + '/stray', '')`,
    'make a database': `new (require('node:sqlite').DatabaseSync)(${stray})`,
    'start a process': `require('child_process').execFileSync(process.execPath, ['-v'])`,
    'start a thread': `new (require('worker_threads').Worker)('', { eval: true })`,
    'reach the network': `await fetch('http://127.0.0.1:8080').catch(({ cause }) => { throw cause })`,
  };
  for (const [what, attempt] of Object.entries(attempts)) {
    const startParser = parserThat(`(async () => {
      const fs = require('fs');
      let code = 'conflict_requires_action';
      try { ${attempt} } catch (error) {
        const isRefused = ['ERR_ACCESS_DENIED', 'ERR_UNKNOWN_BUILTIN_MODULE'].includes(error.code);
        if (isRefused) code = 'unsafe_entry';
      }
      const { protocolVersion, requestId } = request;
      process.stdout.write(JSON.stringify({ protocolVersion, requestId, ok: false, code }));
    })()`);
    const admission = admitCompleteArchiveIsolated({ archivePath, spoolRoot, startParser });
    await expect(admission, what).rejects.toThrow('unsafe_entry');
  }
});

test('a link in place of the folder for spools is refused', async () => {
  const input = picked();
  symlinkSync(input.folder, input.spoolRoot);
  await expect(admitCompleteArchiveIsolated(input)).rejects.toThrow('resource_limit');
});

test('a start removes forgotten spools, and nothing that is not one', async () => {
  const input = picked();
  await admitCompleteArchiveIsolated(input);
  const note = join(input.spoolRoot, 'note');
  writeFileSync(note, '');
  cleanupArchiveAdmissionSpoolRoot(input.spoolRoot);
  expect(readdirSync(input.spoolRoot)).toEqual(['note']);
  rmSync(note);
  cleanupArchiveAdmissionSpoolRoot(input.spoolRoot);
  expect(existsSync(input.spoolRoot)).toBe(false);
});
