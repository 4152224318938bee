import { CompleteExportError } from '#archive-parser/archive/exportFailure.ts';
import type { LibraryStore } from '../library/libraryStore.ts';
import {
  type ExportReceiptSession,
  manifestHashSuffix,
  type OffboardingScope,
} from './exportReceiptTokens.ts';

export const OFFBOARDING_TYPED_ACKNOWLEDGMENT = 'EXTERNAL COPIES ARE OUTSIDE CORVANTA CONTROL';

/** What a person has compared and typed before a deletion. */
export interface OffboardingConfirmation {
  readonly exportId: string;
  readonly fileName: string;
  readonly manifestHashSuffix: string;
  readonly scope: OffboardingScope;
  readonly typedName: string;
  readonly typedAcknowledgment: string;
}

/** Throws unless the confirmation speaks of this very export, and both texts are typed exactly. */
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

/** The page shows it above the field. Empty for a client that is not there, which matches nothing. */
export function expectedTypedName(store: LibraryStore, scope: OffboardingScope): string {
  if (scope.kind === 'firm') return store.getFirmProfile()?.name.trim() || 'this firm';
  return store.listClients().find(({ id }) => id === scope.clientId)?.name ?? '';
}
