import { z } from 'zod';
import { type Refusal, refuse } from '#archive-parser/records/answers.ts';
import { request } from '../channelTable.ts';

/** What is removed from the computer: one client with all its records, or everything of the firm. */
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

/** What a person has compared and typed before a deletion. */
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

/** Removing a client, or the whole firm, from this computer. */
export const offboardingChannels = {
  previewOffboarding: request('desktop:library:preview-offboarding', scopeOfPreview).answers<
    (OffboardingPreview & { readonly ok: true }) | Refusal
  >(refuse('invalid_input')),
  /** Asks where to write the export on which the deletion will rest, then writes it. */
  startOffboarding: request('desktop:library:start-offboarding', attestation).answers<
    StartedOffboarding | Refusal
  >(refuse('invalid_input')),
  deleteAfterVerifiedExport: request(
    'desktop:library:delete-after-verified-export',
    deletion,
  ).answers<OffboardingAnswer>(refuse('invalid_input')),
  /** Runs the steps of a firm's cleanup that failed. */
  retryOffboardingCleanup: request(
    'desktop:library:retry-offboarding-cleanup',
  ).answers<OffboardingAnswer>(),
  /** What became of the last deletion, if there was one. */
  getOffboardingRecovery: request(
    'desktop:library:get-offboarding-recovery',
  ).answers<OffboardingReceipt | null>(),
};

export interface OffboardingPreview {
  readonly scope: OffboardingScope;
  /** How many records of each store would go. */
  readonly clientBoundCounts: Readonly<Record<string, number>>;
  /** What belongs to the firm. It stays where a client goes. */
  readonly firmLevelRemaining: readonly { readonly storeId: string; readonly present: boolean }[];
  /** Copies that no deletion reaches. */
  readonly knownResidues: readonly { readonly kind: string; readonly pathCategory: string }[];
  /** The export that comes first can be read by everybody. */
  readonly plaintextWarning: true;
}

export interface StartedOffboarding {
  readonly ok: true;
  /** Serves one deletion, for half an hour and until the library changes. */
  readonly exportReceiptToken: string;
  readonly exportId: string;
  readonly createdAtUtc: string;
  readonly fileName: string;
  readonly destinationKind: 'user-selected';
  readonly manifestSha256: string;
  /** Its last eight digits. */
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
  /** A deferred one is shown, and never stored. */
  readonly status: 'completed' | 'completed-with-residue' | 'degraded' | 'incomplete' | 'deferred';
  readonly scope: OffboardingScope;
  readonly filePathCategory: string;
  readonly fileNameHash: string;
  readonly fileNameExtension: string;
  readonly manifestSha256: string;
  readonly countsBefore: Readonly<Record<string, number>>;
  readonly countsAfter: Readonly<Record<string, number>>;
  readonly cleaned: readonly OffboardingCleanupResult[];
  /** Copies that the firm itself has to see to. */
  readonly externalResponsibilities: readonly string[];
  readonly receiptName: string;
  readonly degradationReasons?: readonly string[];
}

export interface OffboardingCleanupResult {
  readonly kind: string;
  readonly ok: boolean;
  readonly detail?: string;
}
