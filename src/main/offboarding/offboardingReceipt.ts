import { createHash } from 'node:crypto';
import { extname, join } from 'node:path';
import { parseJson } from '#archive-parser/records/recordKinds.ts';
import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import type { OffboardingReceipt } from '#window-bridge/library/offboardingApi.ts';
import {
  type DeletionIntentJournal,
  isOffboardingScope,
  type OffboardingFiles,
} from './deletionJournal.ts';

export const OFFBOARDING_RECOVERY_NOTICE_FILE = 'offboarding-recovery-notice.json';
const OFFBOARDING_RECOVERY_NOTICE_FORMAT = 'corvanta.offboarding-recovery-notice';

/**
 * Places where copies of a firm's data may remain. The program does not delete them, so the firm
 * has to.
 */
export const EXTERNAL_COPY_RESPONSIBILITIES = [
  'Exports and backups that were saved or copied elsewhere',
  'Backups that other programs make of this computer',
  'Reports and files that were sent to clients or colleagues',
] as const;

const STORED_STATUSES = ['completed', 'completed-with-residue', 'degraded', 'incomplete'] as const;
type StoredStatus = (typeof STORED_STATUSES)[number];

/** Identifies a file in a receipt without its name. */
export function fileNameFingerprint(fileName: string) {
  return {
    filePathCategory: 'user-selected',
    fileNameHash: createHash('sha256').update(fileName).digest('hex'),
    fileNameExtension: extname(fileName),
  };
}

export function receiptOf(
  journal: DeletionIntentJournal,
  outcome: Pick<OffboardingReceipt, 'completedAtUtc' | 'countsAfter' | 'cleaned'> & {
    readonly status: StoredStatus;
    readonly degradationReasons?: readonly string[];
  },
): OffboardingReceipt {
  const { exportId, scope, fileName = '', manifestSha256, countsBefore } = journal;
  const { completedAtUtc, status, countsAfter, cleaned, degradationReasons = [] } = outcome;
  return {
    exportId,
    completedAtUtc,
    status,
    scope,
    ...fileNameFingerprint(fileName),
    manifestSha256,
    countsBefore,
    countsAfter,
    cleaned,
    externalResponsibilities: [...EXTERNAL_COPY_RESPONSIBILITIES],
    receiptName: receiptNameOf(status, exportId),
    ...(degradationReasons.length > 0 && { degradationReasons }),
  };
}

/** Returns the receipt of a deletion that was confirmed, but deleted nothing. */
export function incompleteReceipt(journal: DeletionIntentJournal): OffboardingReceipt {
  return receiptOf(journal, {
    completedAtUtc: journal.writtenAtUtc,
    status: 'incomplete',
    countsAfter: {},
    cleaned: [],
  });
}

function receiptNameOf(status: StoredStatus, exportId: string): string {
  const kind = status === 'degraded' || status === 'incomplete' ? status : 'receipt';
  // The id may come from a file, so characters that are unsafe in a file name are removed.
  const id = exportId.replace(/[^A-Za-z0-9._-]/g, '').slice(0, 100);
  return `offboarding-${kind}-${id}.json`;
}

/**
 * Returns the receipt of a deletion whose progress is unknown, because the library is closed or the
 * journal cannot be read.
 */
export function recoverDeferredOffboarding(): OffboardingReceipt {
  return {
    exportId: '',
    completedAtUtc: '',
    status: 'deferred',
    scope: { kind: 'firm' },
    filePathCategory: 'user-selected',
    fileNameHash: '',
    fileNameExtension: '',
    manifestSha256: '',
    countsBefore: {},
    countsAfter: {},
    cleaned: [],
    externalResponsibilities: [],
    receiptName: '',
  };
}

/**
 * Stores a receipt in a file of its own, and a copy where `readOffboardingRecoveryNotice` finds the
 * latest one.
 */
export function persistDeletionReceipt(
  files: OffboardingFiles,
  folder: string,
  receipt: OffboardingReceipt,
): void {
  files.replaceFile(join(folder, receipt.receiptName), `${JSON.stringify(receipt, null, 2)}\n`);
  const notice = { format: OFFBOARDING_RECOVERY_NOTICE_FORMAT, formatVersion: 1, receipt };
  files.replaceFile(join(folder, OFFBOARDING_RECOVERY_NOTICE_FILE), `${JSON.stringify(notice)}\n`);
}

/** Returns the latest stored receipt, or null if there is none that can be read. */
export function readOffboardingRecoveryNotice(
  files: OffboardingFiles,
  folder: string,
): OffboardingReceipt | null {
  try {
    const notice = parseJson(files.readText(join(folder, OFFBOARDING_RECOVERY_NOTICE_FILE)));
    if (!isPlainRecord(notice)) return null;
    const { format, formatVersion, receipt } = notice;
    const isKnown = format === OFFBOARDING_RECOVERY_NOTICE_FORMAT && formatVersion === 1;
    return isKnown ? parseRecoveryReceipt(receipt) : null;
  } catch {
    return null;
  }
}

function parseRecoveryReceipt(raw: unknown): OffboardingReceipt | null {
  if (!isPlainRecord(raw)) return null;
  const texts = ['exportId', 'completedAtUtc', 'fileNameHash', 'manifestSha256', 'receiptName'];
  const isReadable =
    texts.every((name) => typeof raw[name] === 'string') &&
    STORED_STATUSES.some((status) => status === raw['status']) &&
    isOffboardingScope(raw['scope']) &&
    Array.isArray(raw['cleaned']) &&
    Array.isArray(raw['externalResponsibilities']);
  return isReadable ? (raw as unknown as OffboardingReceipt) : null;
}
