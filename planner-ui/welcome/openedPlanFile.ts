import { type PlanHeader, readPlanHeader } from '#engine/model/planHeader.ts';

/** What an opened file turned out to be: the plans in it, or a sentence that says why there are none. */
export type OpenedPlanFile =
  | { readonly ok: true; readonly plans: readonly PlanHeader[]; readonly issues: readonly string[] }
  | { readonly ok: false; readonly sentence: string; readonly issues: readonly string[] };

const MAX_BACKUP_JSON_CHARS = 10_000_000;

const BACKUP_KINDS: readonly unknown[] = [
  'corvanta.v2.backup',
  'brontal.v2.backup',
  'selvane.v2.backup',
];

/** Reads a file that a person has chosen or dropped. */
export async function readChosenFile(file: File): Promise<OpenedPlanFile> {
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
  if (text.length > MAX_BACKUP_JSON_CHARS) {
    return refusal('It is larger than any plan file. Please choose another file.');
  }
  let content: unknown;
  try {
    content = JSON.parse(text);
  } catch {
    return refusal('It is not a plan file, or it was damaged. Please choose another file.');
  }
  if (!isRecord(content)) return readSinglePlan(content);
  if (BACKUP_KINDS.includes(content['kind'])) return readBackup(content);
  return readSinglePlan('plan' in content ? content['plan'] : content);
}

function readSinglePlan(plan: unknown): OpenedPlanFile {
  const read = readPlanHeader(plan);
  if (read.ok) return { ok: true, plans: [read.header], issues: [] };
  return refusal('There is no readable plan in it. Please choose another file.', read.issues);
}

/** A plan that cannot be read costs only itself, not the others of its backup. */
function readBackup({ backupVersion, plans }: Record<string, unknown>): OpenedPlanFile {
  if (backupVersion !== 1 || !Array.isArray(plans)) {
    return refusal(
      'It is a backup of a kind that this version does not know. Please open it with the version that saved it.',
    );
  }
  const read = plans.map((plan) => readPlanHeader(plan));
  const readable = read.flatMap((plan) => (plan.ok ? [plan.header] : []));
  const issues = read.flatMap((plan, index) =>
    plan.ok ? [] : plan.issues.map((issue) => `Plan ${index + 1}: ${issue}`),
  );
  if (readable.length > 0) return { ok: true, plans: readable, issues };
  return refusal('There is no readable plan in this backup. Please choose another file.', issues);
}

function refusal(sentence: string, issues: readonly string[] = []): OpenedPlanFile {
  return { ok: false, sentence, issues };
}

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}
