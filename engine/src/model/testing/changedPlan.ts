import { isPlainRecord, type JsonRecord } from '../../foundation/jsonValues.ts';
import { parsePlan } from '../parsePlan.ts';
import { samplePlan } from './samplePlan.ts';

/**
 * Returns the sample plan with the changes, valid or not. Records are merged, and undefined deletes
 * a member. A list replaces the plan's list. To change single rows, give a record whose names are
 * the ids of rows; a new id adds a row.
 */
export function changedPlan(changes: JsonRecord): unknown {
  return merged(samplePlan(), changes);
}

/** What `parsePlan` finds wrong with the sample plan after the changes. */
export function issuesOf(changes: JsonRecord): readonly string[] {
  const parse = parsePlan(changedPlan(changes));
  return parse.ok ? [] : parse.issues;
}

function merged(value: unknown, changes: unknown): unknown {
  if (!isPlainRecord(changes)) return changes;
  const record = Array.isArray(value)
    ? Object.fromEntries(value.map((row) => [row.id, row]))
    : { ...(value as JsonRecord | undefined) };
  for (const [name, change] of Object.entries(changes)) {
    if (change === undefined) delete record[name];
    else if (Array.isArray(value)) record[name] = merged(record[name] ?? { id: name }, change);
    else record[name] = merged(record[name], change);
  }
  return Array.isArray(value) ? Object.values(record) : record;
}
