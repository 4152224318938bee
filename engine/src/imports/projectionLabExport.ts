import type { JsonRecord } from '../foundation/jsonValues.ts';
import { MAX_IMPORT_JSON_CHARS, MAX_PROJECTIONLAB_RECORDS } from './importLimits.ts';
import {
  asArray,
  asRecord,
  TOO_MANY_RECORDS_MESSAGE,
  UNRECOGNIZED_MESSAGE,
} from './projectionLabReaders.ts';

/** The sections of a ProjectionLab data export that a plan can take something from. */
export interface ProjectionLabExport {
  readonly accounts: readonly ExportedRecord[];
  readonly incomes: readonly ExportedRecord[];
  readonly expenses: readonly ExportedRecord[];
  /** The milestones of the first plan in the export. */
  readonly milestones: readonly ExportedRecord[];
  readonly user: ExportedRecord;
}

export interface ExportedRecord {
  readonly record: JsonRecord;
  /** The record's place in the export, such as `currentFinances.accounts[3]`. */
  readonly path: string;
}

export type ProjectionLabRead =
  | { readonly ok: true; readonly sections: ProjectionLabExport }
  | { readonly ok: false; readonly message: string };

export function readProjectionLabExport(json: string): ProjectionLabRead {
  if (json.length > MAX_IMPORT_JSON_CHARS) {
    return refusal('File is too large to be a ProjectionLab export.');
  }
  let root: unknown;
  try {
    root = JSON.parse(json);
  } catch {
    return refusal('This file is not valid JSON.');
  }
  if (!isProjectionLabExport(root)) return refusal(UNRECOGNIZED_MESSAGE);
  const { currentFinances } = root;
  const { accounts, expenses } = currentFinances;
  const incomesKey = asArray(currentFinances['incomeSources']) ? 'incomeSources' : 'incomes';
  const incomes = currentFinances[incomesKey];
  const [plan] = exportedRecords(root['plans'], 'plans');
  const milestones = plan?.record['milestones'];
  const lists = [accounts, incomes, expenses, root['plans'], milestones];
  const count = lists.reduce<number>((sum, list) => sum + (asArray(list)?.length ?? 0), 0);
  if (count > MAX_PROJECTIONLAB_RECORDS) return refusal(TOO_MANY_RECORDS_MESSAGE);
  const userKey = asRecord(root['user']) ? 'user' : 'profile';
  return {
    ok: true,
    sections: {
      accounts: exportedRecords(accounts, 'currentFinances.accounts'),
      incomes: exportedRecords(incomes, `currentFinances.${incomesKey}`),
      expenses: exportedRecords(expenses, 'currentFinances.expenses'),
      milestones: exportedRecords(milestones, `${plan?.path}.milestones`),
      user: { record: asRecord(root[userKey]) ?? {}, path: userKey },
    },
  };
}

const refusal = (message: string) => ({ ok: false, message }) as const;

/** Whether a JSON document has the form of a ProjectionLab export. */
export function isProjectionLabExport(
  root: unknown,
): root is JsonRecord & { readonly currentFinances: JsonRecord } {
  const currentFinances = asRecord(asRecord(root)?.['currentFinances']);
  return asArray(currentFinances?.['accounts']) !== undefined;
}

function exportedRecords(list: unknown, path: string): ExportedRecord[] {
  return (asArray(list) ?? []).flatMap((value, index) => {
    const record = asRecord(value);
    return record ? { record, path: `${path}[${index}]` } : [];
  });
}
