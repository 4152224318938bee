import { isPlainRecord, stringField } from '#engine/foundation/jsonValues.ts';
import { migratePlanToCurrent, type PlanMigration } from '#engine/migration/migratePlan.ts';
import { normalizeCurrentPlan } from '#engine/migration/normalizePlan.ts';
import type { PlanRepair } from '#engine/migration/planRepairs.ts';
import type { Plan } from '#engine/model/plan.ts';
import type { OpenPlanFileAnswer } from '#window-bridge/desktopApi.ts';
import { type BackupEntry, MAX_BACKUP_JSON_CHARS, readBackupContent } from '../plans/planBackup.ts';
import { type PlanFault, planFault } from './planFault.ts';

export interface OpenedPlan {
  readonly plan: Plan;
  /** What the user is told about the plan's migration. */
  readonly repairs: readonly PlanRepair[];
}

/**
 * Why a file or a plan could not be imported. If there are `faults`, `sentence` introduces them.
 */
export interface Refusal {
  readonly sentence: string;
  readonly faults: readonly PlanFault[];
}

interface RefusedPlan extends Refusal {
  readonly name: string;
}

/** The plans of a file, or the reason why they could not be read or stored. */
export type OpenedPlanFile = { readonly refusedPlans: readonly RefusedPlan[] } & (
  | { readonly ok: true; readonly plans: readonly OpenedPlan[] }
  | ({ readonly ok: false } & Refusal)
);

const TOO_LARGE = 'It is larger than any plan file. Please choose another file.';
const UNREADABLE = 'It may be a folder, or it was moved. Please look for it and choose it again.';

/** Says why the desktop process did not return the file that the user chose. */
export function unreachedFile(
  reason: Extract<OpenPlanFileAnswer, { ok: false }>['reason'],
): OpenedPlanFile {
  switch (reason) {
    case 'too_large':
      return refusal(TOO_LARGE);
    case 'complete_backup_use_settings':
      return refusal(
        'It is a backup of the whole program, not of plans alone. Please choose another file.',
      );
    default:
      return refusal(UNREADABLE);
  }
}

export async function readDroppedFile(file: File): Promise<OpenedPlanFile> {
  // Checked before reading, because a huge file such as a film would fill the memory. A UTF-16 unit
  // takes at most three bytes in UTF-8.
  if (file.size > 3 * MAX_BACKUP_JSON_CHARS) return refusal(TOO_LARGE);
  let text: string;
  try {
    text = await file.text();
  } catch {
    return refusal(UNREADABLE);
  }
  return readPlanFile(text);
}

/** Reads the text of a file that holds one plan, or a backup of several. */
export function readPlanFile(text: string): OpenedPlanFile {
  if (text.length > MAX_BACKUP_JSON_CHARS) return refusal(TOO_LARGE);
  let content: unknown;
  try {
    content = JSON.parse(text);
  } catch {
    return refusal('It is not a plan file, or it was damaged. Please choose another file.');
  }
  const backup = readBackupContent(content);
  if (backup.ok) return readPlans(backup.entries);
  if (backup.reason === 'unsupported_version') {
    return refusal(
      'It is a backup of a kind that this version does not know. Please open it with the version that saved it.',
    );
  }
  return readSinglePlan(isPlainRecord(content) && 'plan' in content ? content['plan'] : content);
}

function readSinglePlan(content: unknown): OpenedPlanFile {
  const read = migratePlanToCurrent(content);
  if (read.ok) return { ok: true, plans: [read], refusedPlans: [] };
  return { ok: false, ...planRefusal(read, content), refusedPlans: [] };
}

function readPlans(entries: readonly BackupEntry[]): OpenedPlanFile {
  const readable: OpenedPlan[] = [];
  const refusedPlans: RefusedPlan[] = [];
  for (const [index, { content, read }] of entries.entries()) {
    if (read.ok) readable.push(read);
    else refusedPlans.push({ name: planName(content, index), ...planRefusal(read, content) });
  }
  if (readable.length > 0) return { ok: true, plans: readable, refusedPlans };
  const sentence = 'There is no readable plan in this backup.';
  return { ok: false, sentence, faults: [], refusedPlans };
}

function planName(content: unknown, index: number): string {
  const name = isPlainRecord(content) ? stringField(content, 'name').trim() : '';
  return name === '' ? `Plan ${index + 1}` : name;
}

function planRefusal(read: Extract<PlanMigration, { ok: false }>, content: unknown): Refusal {
  switch (read.reason) {
    case 'newer_than_app':
      return {
        sentence:
          'A newer version of Corvanta Kestrix saved it. Please update the program, then open it again.',
        faults: [],
      };
    case 'invalid_after_migration': {
      // The issues name accounts by their positions in `raw`, which can differ from those in
      // `content`.
      const { raw } = normalizeCurrentPlan(content);
      return {
        sentence:
          'Please correct this in the program that made the file, save it there, and open it again:',
        faults: read.issues.map((issue) => planFault(issue, raw)),
      };
    }
    default:
      return { sentence: 'It holds nothing that could be read as a plan.', faults: [] };
  }
}

function refusal(sentence: string): OpenedPlanFile {
  return { ok: false, sentence, faults: [], refusedPlans: [] };
}
