import { timingSafeEqual } from 'node:crypto';
import {
  CompleteExportError,
  wrapNonCompleteExport,
} from '#archive-parser/archive/exportFailure.ts';
import { writeActivationJournal } from './activationJournal.ts';
import {
  type ActivationOutcome,
  type ActivationServices,
  carryOutActivation,
  recoverActivationJournal,
} from './activationRecovery.ts';
import type { StagingGeneration } from './stagingGeneration.ts';

export interface StagedKeys {
  /** Seals the key into a new file. */
  write(key: Uint8Array, path: string): Promise<void>;
  read(path: string): Promise<Uint8Array>;
}

/**
 * Replaces the live library by a staged one. Both must be closed. If this throws
 * `activation_recovery_blocked`, the files stay as they are until the next start. After any other
 * error, the live library is the previous one.
 */
export async function activateStaging(
  staging: StagingGeneration,
  services: ActivationServices & { readonly keys: StagedKeys; readonly now: () => Date },
): Promise<void> {
  const { files, journalPath, keys, now } = services;
  if (files.exists(journalPath)) throw new CompleteExportError('activation_recovery_blocked');
  try {
    if (staging.hasFreshKey) await stageKey(staging, keys);
    for (const { live, staging: staged } of [staging.library, staging.audit]) {
      files.settleDatabase(staged);
      files.settleDatabase(live);
    }
    requireStagedFiles(staging, services);
  } catch (error) {
    throw wrapNonCompleteExport(error, 'activation_failed', {});
  }

  const outcome = await carryOut().catch(() => endFailedActivation(services));
  if (outcome === 'completed') return;
  const isBlocked = outcome === 'blocked';
  throw new CompleteExportError(isBlocked ? 'activation_recovery_blocked' : 'activation_failed');

  async function carryOut() {
    return carryOutActivation(writeActivationJournal(files, journalPath, staging, now()), services);
  }
}

async function endFailedActivation(services: ActivationServices): Promise<ActivationOutcome> {
  const outcome = await recoverActivationJournal(services);
  if (outcome !== 'absent') return outcome;
  try {
    // The staged files may be discarded only once the journal is deleted durably. Otherwise a power
    // failure could bring back a journal that names missing files.
    services.files.remove(services.journalPath);
    return 'rolled-back';
  } catch {
    return 'blocked';
  }
}

async function stageKey({ key, keyWrapper }: StagingGeneration, keys: StagedKeys): Promise<void> {
  await keys.write(key, keyWrapper.staging);
  const stored = await keys.read(keyWrapper.staging);
  const isSame = stored.length === key.length && timingSafeEqual(stored, key);
  stored.fill(0);
  if (!isSame) throw new Error('The staged key reads back as another one');
}

/**
 * Throws if no library is staged, or if there is a live ledger but no staged one: the old ledger
 * would stay beside the restored library.
 */
function requireStagedFiles(
  { library, audit }: StagingGeneration,
  { files }: ActivationServices,
): void {
  const isWhole =
    files.exists(library.staging) && (files.exists(audit.staging) || !files.exists(audit.live));
  if (!isWhole) throw new Error('The staged library is not whole');
}
