import { parseJson } from '#archive-parser/records/recordKinds.ts';
import { migratePlanToCurrent } from '#engine/migration/migratePlan.ts';
import type { Plan } from '#engine/model/plan.ts';

/**
 * Reads the plan in a stored record. `label` names the record in sentences: "The locked baseline".
 * Throws a `StoredPlanError` if the text cannot be read as a plan.
 */
export function parseStoredPlan(json: string, label: string): Plan {
  const document = parseJson(json);
  if (document === undefined) {
    throw new StoredPlanError('unparseable', `${label} is not valid plan JSON.`);
  }
  const read = migratePlanToCurrent(document);
  if (!read.ok) {
    const message = `${label} does not match the current plan schema (${read.reason}).`;
    throw new StoredPlanError('schema', message);
  }
  if (read.repairs.length > 0) {
    const kinds = read.repairs.map(({ kind }) => kind).join(', ');
    // biome-ignore lint/suspicious/noConsole: developers find the repairs on the console
    console.info(`[corvanta] ${label} loaded with repairs: ${kinds}`);
  }
  return read.plan;
}

/** `message` is a sentence that can be shown to the user. */
export class StoredPlanError extends Error {
  override readonly name = 'StoredPlanError';
  readonly kind: 'unparseable' | 'schema';

  constructor(kind: StoredPlanError['kind'], message: string) {
    super(message);
    this.kind = kind;
  }
}
