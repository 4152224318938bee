import { z } from 'zod';
import { type Refusal, refuse } from '#archive-parser/records/answers.ts';
import { request } from '../channelTable.ts';

/** What is removed: one client, or the whole firm. */
export type OffboardingScope = z.output<typeof offboardingScope>;
const offboardingScope = z.union([
  z.strictObject({ kind: z.literal('firm') }),
  z.object({ kind: z.literal('client'), clientId: z.string().min(1).max(80) }),
]);

const scopeOfPreview = z.union([
  z.object({ scope: offboardingScope }).transform(({ scope }) => scope),
  offboardingScope,
]);

const attestation = z.strictObject({
  scope: offboardingScope,
  attestedFirmName: z.string().min(1).max(120),
});

/**
 * The confirmation of a deletion: facts about its export that the page has shown, and texts that
 * the user has typed.
 */
export type OffboardingConfirmation = z.output<typeof confirmation>;
const confirmation = z.strictObject({
  exportId: z.string().min(1).max(80),
  fileName: z.string().min(1).max(240),
  manifestHashSuffix: z.string().regex(/^[0-9a-f]{8}$/),
  scope: offboardingScope,
  typedName: z.string().min(1).max(120),
  typedAcknowledgment: z.string().max(120),
});

const deletion = z.strictObject({
  exportReceiptToken: z.string().min(16).max(128),
  confirmation,
});

/** Removing a client, or the whole firm. Earlier backups stay. */
export const offboardingChannels = {
  previewOffboarding: request('desktop:library:preview-offboarding', scopeOfPreview).answers<
    (OffboardingPreview & { readonly ok: true }) | Refusal
  >(refuse('invalid_input')),
  /**
   * Asks where to save an export of the whole library, and writes it. `deleteAfterVerifiedExport`
   * is possible only after that.
   */
  startOffboarding: request('desktop:library:start-offboarding', attestation).answers<
    StartedOffboarding | Refusal
  >(refuse('invalid_input')),
  deleteAfterVerifiedExport: request(
    'desktop:library:delete-after-verified-export',
    deletion,
  ).answers<OffboardingAnswer>(refuse('invalid_input')),
  /** Finishes a deletion of which a part has failed. */
  retryOffboardingCleanup: request(
    'desktop:library:retry-offboarding-cleanup',
  ).answers<OffboardingAnswer>(),
  /** Returns the receipt of the last deletion. Null if there is none that can be read. */
  getOffboardingRecovery: request(
    'desktop:library:get-offboarding-recovery',
  ).answers<OffboardingReceipt | null>(),
};

export interface OffboardingPreview {
  readonly scope: OffboardingScope;
  /**
   * How many records of the client each store contains. For the firm, these are the sums over all
   * clients.
   */
  readonly clientBoundCounts: Readonly<Record<string, number>>;
  /** Whether the firm's own stores and `packet-configs` contain anything now. */
  readonly firmLevelRemaining: readonly { readonly storeId: string; readonly present: boolean }[];
  /** What remains outside the library after a client is deleted, such as backups. */
  readonly knownResidues: readonly { readonly kind: string; readonly pathCategory: string }[];
  /** The export before the deletion is not encrypted: anybody who has the file can read it. */
  readonly plaintextWarning: true;
}

export interface StartedOffboarding {
  readonly ok: true;
  /** Permits one deletion. Expires after half an hour, or when the library changes. */
  readonly exportReceiptToken: string;
  readonly exportId: string;
  readonly createdAtUtc: string;
  readonly fileName: string;
  readonly destinationKind: 'user-selected';
  readonly manifestSha256: string;
  /** The last eight digits of `manifestSha256`, by which people recognize the export. */
  readonly manifestHashSuffix: string;
  readonly totalBytes: number;
  readonly componentCount: number;
  readonly logicalCount: number;
}

export type OffboardingAnswer =
  { readonly ok: true; readonly receipt: OffboardingReceipt } | Refusal;

export interface OffboardingReceipt {
  readonly exportId: string;
  readonly completedAtUtc: string;
  /** `deferred` means that the progress is unknown. Such a receipt is only shown, never stored. */
  readonly status: 'completed' | 'completed-with-residue' | 'degraded' | 'incomplete' | 'deferred';
  readonly scope: OffboardingScope;
  readonly filePathCategory: string;
  readonly fileNameHash: string;
  readonly fileNameExtension: string;
  readonly manifestSha256: string;
  readonly countsBefore: Readonly<Record<string, number>>;
  readonly countsAfter: Readonly<Record<string, number>>;
  readonly cleaned: readonly OffboardingCleanupResult[];
  /** Places where copies may remain. The program does not delete them, so the firm has to. */
  readonly externalResponsibilities: readonly string[];
  readonly receiptName: string;
  readonly degradationReasons?: readonly string[];
}

export interface OffboardingCleanupResult {
  readonly kind: string;
  readonly ok: boolean;
  readonly detail?: string;
}
