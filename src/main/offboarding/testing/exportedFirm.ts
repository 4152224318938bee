/*
 * Prepares what the deletion tests start from: a running program with a filled library, an export
 * of it, and a way to ask for the deletion. `exportedFirm` fills the library before it exports,
 * and keeps the receipt's values for `request`, which turns them into a token and a matching
 * confirmation. Programs started here share one key store, so a later one can open a folder that
 * an earlier one left behind.
 */
import { basename, dirname, join } from 'node:path';
import type { OffboardingScope } from '#window-bridge/library/offboardingApi.ts';
import { OFFBOARDING_TYPED_ACKNOWLEDGMENT } from '#window-bridge/library/offboardingTexts.ts';
import { exportLibrary } from '../../export/exportLibrary.ts';
import { readExistingDataKey } from '../../keys/dataKeyCustody.ts';
import { FakeKeyStore } from '../../keys/testing/fakeKeyStore.ts';
import { fillLibrary } from '../../library/testing/fullLibrary.ts';
import { openedLibrary } from '../../library/testing/startedLibrary.ts';
import { libraryFile } from '../../library/testing/testLibrary.ts';
import type { ClientConnections } from '../../optionalServices.ts';
import { FakeWindow } from '../../testing/fakeWindow.ts';
import type { DeletionRequest } from '../deleteAfterExport.ts';
import { createExportReceiptTokenStore, manifestHashSuffix } from '../exportReceiptTokens.ts';
import { expectedTypedName } from '../typedConfirmation.ts';

export const MILLER: OffboardingScope = { kind: 'client', clientId: 'miller' };
export const FIRM: OffboardingScope = { kind: 'firm' };
const window = new FakeWindow({ bounds: {} } as never);

const keyStore = new FakeKeyStore();
/**
 * Also serves as the restart in tests: end one program, then start another in the same folder or
 * in a copy.
 */
export const started = (folder: string, neighbours?: Parameters<typeof openedLibrary>[2]) =>
  openedLibrary(folder, keyStore, neighbours);

/**
 * Creates a firm with two clients, and an export of it. The client "miller" has records of every
 * kind.
 */
export async function exportedFirm(
  scope: OffboardingScope,
  folder = dirname(libraryFile()),
  integrations: ClientConnections | null = null,
) {
  const program = await started(folder, { integrations });
  const { library, store } = program;
  const ledger = library.auditLedger.getOrMakeAuditLedger();
  // The ledger may be null, and the library could then not be filled completely.
  if (!ledger) throw new Error('no ledger');
  fillLibrary(store(), ledger);
  store().restoreClient({ id: 'hale', name: 'Hale' });
  // The export gets this name for both scopes, also when the whole firm is to be deleted.
  const destinationPath = join(dirname(libraryFile()), 'miller.zqcomplete');
  const key = await readExistingDataKey(library.codec, folder);
  const exporter = { appVersion: '7', engineVersion: '1', plannerUiVersion: '1' };
  const receipt = exportLibrary({
    userDataFolder: folder,
    key,
    destinationPath,
    purpose: 'offboarding',
    exporter,
  });
  const { exportId, manifestSha256, generation } = receipt;
  const fileName = basename(destinationPath);
  // Worked out now, while the store is open, so that `request` can still be called after the
  // program has ended.
  const typedName = expectedTypedName(store(), scope);

  /** Returns a deletion request, as if the page had just made the export. */
  function request(changes: Partial<DeletionRequest['confirmation']> = {}) {
    // Each request has a token store of its own, so its token is unknown to the stores of other
    // requests.
    const tokens = createExportReceiptTokenStore();
    const made = { exportId, fileName, destinationPath, manifestSha256, generation, scope };
    const session = tokens.issue({ ...made, window, attestedFirmName: 'Hale & Co' });
    // `changes` comes last and wins, so a test can spoil a single field, such as `typedName`, and
    // keep the rest valid.
    const confirmation = {
      exportId,
      fileName,
      manifestHashSuffix: manifestHashSuffix(manifestSha256),
      scope,
      typedName,
      typedAcknowledgment: OFFBOARDING_TYPED_ACKNOWLEDGMENT,
      ...changes,
    };
    return { tokens, asked: { exportReceiptToken: session.token, confirmation, window } };
  }
  return { ...program, folder, destinationPath, request };
}
