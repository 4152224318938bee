import { cloneJson, type JsonRecord } from '../../../foundation/jsonValues.ts';

/**
 * A copy of a document that differs in one place, named like `years.0.tax`. Undefined takes it out.
 */
export function changedAt<Document>(document: Document, place: string, value: unknown): Document {
  const copy = cloneJson(document);
  const names = place.split('.');
  const member = names.pop() ?? '';
  const parent = names.reduce((at, name) => at[name] as JsonRecord, copy as JsonRecord);
  if (!(member in parent) && value === undefined) throw new Error(`nothing stands at ${place}`);
  if (value === undefined) delete parent[member];
  else parent[member] = value;
  return copy;
}
