import { writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import { sampleArchive } from '#archive-parser/archive/testing/sampleArchive.ts';
import { FakeKeyStore } from '../keys/testing/fakeKeyStore.ts';
import { made } from '../library/testing/adoptedRun.ts';
import { openedLibrary } from '../library/testing/startedLibrary.ts';
import { libraryFile } from '../library/testing/testLibrary.ts';
import { deleteAfterVerifiedExport } from '../offboarding/deleteAfterExport.ts';
import { offboardingServices } from '../offboarding/offboardingServices.ts';
import { exportedFirm, FIRM, MILLER } from '../offboarding/testing/exportedFirm.ts';
import { applyCompleteRestore } from '../restore/applyRestore.ts';
import { previewCompleteRestorePathIsolated } from '../restore/previewRestore.ts';
import { createPreviewTokenStore } from '../restore/previewTokens.ts';
import { readingBackend } from './testing/readingBackend.ts';

test('a library is restored while an AI application reads, which then sees the restored one', async () => {
  const { library, store, window } = await openedLibrary();
  made(store().createClient({ name: 'Hale' }));
  const { ask } = await readingBackend(library);
  expect(await householdsOf(ask)).toEqual(['Hale']);

  const sourcePath = join(dirname(libraryFile()), 'lee.zqcomplete');
  writeFileSync(
    sourcePath,
    sampleArchive({ texts: { clients: ['{"id":"lee","name":"Lee"}\n', 1] } }),
  );
  const restoring = { library, tokens: createPreviewTokenStore() };
  const asked = { sourcePath, window, actor: null };
  const preview = await previewCompleteRestorePathIsolated(restoring, asked);
  if (!preview.ok) throw new Error(preview.reason);
  const { previewToken } = preview;
  const seen = new Set<string>();
  const applying = applyCompleteRestore(restoring, { previewToken, window, actor: null });
  let isApplied = false;
  void applying.finally(() => {
    isApplied = true;
  });
  while (!isApplied) seen.add(String(await householdsOf(ask)));
  expect(await applying).toMatchObject({ ok: true });
  expect(await householdsOf(ask)).toEqual(['Hale', 'Lee']);
  seen.delete('Hale,Lee');
  expect([...seen]).toEqual(['Hale', 'undefined']);
});

test.each([
  ['a client', MILLER, ['Hale']],
  ['a firm', FIRM, []],
])('%s is removed while an AI application has the library open', async (_what, scope, left) => {
  const { library, request } = await exportedFirm(scope);
  const { ask } = await readingBackend(library);
  expect((await ask('/library/plans/none')).body.error).toBe('NOT_FOUND');
  const { tokens, asked } = request();
  const receipt = await deleteAfterVerifiedExport(offboardingServices(library), tokens, asked);
  expect(receipt.status).toBe('completed');
  expect(await householdsOf(ask)).toEqual(left);
});

test('a backend that was paused by a planner that was killed goes on with the next one', async () => {
  const keyStore = new FakeKeyStore();
  const { library, folder, end } = await openedLibrary(undefined, keyStore);
  const { post, errorOf } = await readingBackend(library);
  await post('/control/quiesce');
  end();
  expect(await errorOf('/library/clients')).toBe('BACKEND_QUIESCED');
  await openedLibrary(folder, keyStore);
  await expect.poll(() => errorOf('/library/clients')).toBeUndefined();
});

async function householdsOf(
  ask: Awaited<ReturnType<typeof readingBackend>>['ask'],
): Promise<string[] | undefined> {
  const { clients } = (await ask('/library/clients')).body;
  return clients?.map(({ name }) => name);
}
