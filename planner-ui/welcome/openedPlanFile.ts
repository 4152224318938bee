import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { migratePlanToCurrent, type PlanMigration } from '#engine/migration/migratePlan.ts';
import type { PlanRepair } from '#engine/migration/planRepairs.ts';
import type { Plan } from '#engine/model/plan.ts';

export interface OpenedPlan {
  readonly plan: Plan;
  /** What had to be changed so that the plan could be read. */
  readonly repairs: readonly PlanRepair[];
}

/** What an opened file turned out to be: the plans in it, or a sentence that says why there are none. */
export type OpenedPlanFile =
  | { readonly ok: true; readonly plans: readonly OpenedPlan[]; readonly issues: readonly string[] }
  | { readonly ok: false; readonly sentence: string; readonly issues: readonly string[] };

const MAX_BACKUP_JSON_CHARS = 10_000_000;
const TOO_LARGE = 'It is larger than any plan file. Please choose another file.';

const BACKUP_KINDS: readonly unknown[] = [
  'corvanta.v2.backup',
  'brontal.v2.backup',
  'selvane.v2.backup',
];

/** Reads a file that a person has chosen or dropped. */
export async function readChosenFile(file: File): Promise<OpenedPlanFile> {
  // Read whole, a film would fill the memory. No character takes more than three bytes.
  if (file.size > 3 * MAX_BACKUP_JSON_CHARS) return refusal(TOO_LARGE);
  let text: string;
  try {
    text = await file.text();
  } catch {
    return refusal('It may be a folder, or it was moved. Please look for it and choose it again.');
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
  if (!isPlainRecord(content)) return readSinglePlan(content);
  if (BACKUP_KINDS.includes(content['kind'])) return readBackup(content);
  return readSinglePlan('plan' in content ? content['plan'] : content);
}

function readSinglePlan(content: unknown): OpenedPlanFile {
  const read = migratePlanToCurrent(content);
  if (read.ok) return { ok: true, plans: [read], issues: [] };
  return refusal(refusalSentence(read), refusalIssues(read));
}

/** A plan that cannot be read costs only itself, not the others of its backup. */
function readBackup({ backupVersion, plans }: Record<string, unknown>): OpenedPlanFile {
  if (backupVersion !== 1 || !Array.isArray(plans)) {
    return refusal(
      'It is a backup of a kind that this version does not know. Please open it with the version that saved it.',
    );
  }
  const read = plans.map((plan) => migratePlanToCurrent(plan));
  const readable = read.filter((plan) => plan.ok);
  const issues = read.flatMap((plan, index) => {
    if (plan.ok) return [];
    const details = refusalIssues(plan);
    return (details.length > 0 ? details : [refusalSentence(plan)]).map(
      (issue) => `Plan ${index + 1}: ${issue}`,
    );
  });
  if (readable.length > 0) return { ok: true, plans: readable, issues };
  return refusal('There is no readable plan in this backup. Please choose another file.', issues);
}

type Refusal = Extract<PlanMigration, { ok: false }>;

function refusalSentence({ reason }: Refusal): string {
  switch (reason) {
    case 'newer_than_app':
      return 'A newer version of Corvanta Kestrix saved it. Please update the program, then open it again.';
    case 'invalid_after_migration':
      return 'There is a plan in it, but not all of it can be read.';
    default:
      return 'There is no readable plan in it. Please choose another file.';
  }
}

function refusalIssues(refused: Refusal): readonly string[] {
  return refused.reason === 'invalid_after_migration' ? refused.issues : [];
}

function refusal(sentence: string, issues: readonly string[] = []): OpenedPlanFile {
  return { ok: false, sentence, issues };
}
