import { CompleteExportError } from '#archive-parser/archive/exportFailure.ts';
import type {
  OffboardingConfirmation,
  OffboardingScope,
} from '#window-bridge/library/offboardingApi.ts';
import {
  OFFBOARDING_TYPED_ACKNOWLEDGMENT,
  typeableName,
  UNNAMED_FIRM,
} from '#window-bridge/library/offboardingTexts.ts';
import type { LibraryStore } from '../library/libraryStore.ts';
import { type ExportReceiptSession, manifestHashSuffix } from './exportReceiptTokens.ts';

/**
 * Throws unless the confirmation names exactly this export, and the user has typed the name and the
 * acknowledgment exactly.
 */
export function validateOffboardingConfirmation(
  { exportId, fileName, manifestSha256, scope }: ExportReceiptSession,
  confirmation: OffboardingConfirmation,
  store: LibraryStore,
): void {
  const isOfThisExport =
    confirmation.exportId === exportId &&
    confirmation.fileName === fileName &&
    confirmation.manifestHashSuffix === manifestHashSuffix(manifestSha256) &&
    idOf(confirmation.scope) === idOf(scope);
  if (!isOfThisExport) throw new CompleteExportError('export_stale_regenerate_required');

  const expectedName = expectedTypedName(store, scope);
  const isConfirmed =
    expectedName !== '' &&
    confirmation.typedName === expectedName &&
    confirmation.typedAcknowledgment === OFFBOARDING_TYPED_ACKNOWLEDGMENT;
  if (!isConfirmed) throw new CompleteExportError('advisor_required');
}

const idOf = (scope: OffboardingScope) => (scope.kind === 'client' ? scope.clientId : null);

/**
 * Returns the name that the user has to type to confirm a deletion. Empty if the client does not
 * exist: no typed name is then accepted.
 */
export function expectedTypedName(store: LibraryStore, scope: OffboardingScope): string {
  if (scope.kind === 'firm') return typeableName(store.getFirmProfile()?.name) || UNNAMED_FIRM;
  return typeableName(store.listClients().find(({ id }) => id === scope.clientId)?.name);
}
