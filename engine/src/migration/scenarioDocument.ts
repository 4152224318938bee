import { cloneJson, isPlainRecord, type JsonRecord } from '../foundation/jsonValues.ts';
import { legacyDeepMerge } from '../scenarios/legacyOverride.ts';
import { decodeScenarioPointer } from '../scenarios/pointer.ts';
import { removeAt, setAt } from '../scenarios/valuesAtPaths.ts';

/** The household, expenses and assumptions of the plan that a scenario describes. */
export function scenarioDocument(
  { household, expenses, assumptions }: JsonRecord,
  patch: JsonRecord,
): JsonRecord {
  const base = { household, expenses, assumptions };
  const { operations } = patch;
  if (!Array.isArray(operations)) return legacyDeepMerge(base, patch);
  const document: JsonRecord = cloneJson(base);
  for (const { op, path, value } of operations.filter(isPlainRecord)) {
    // Refuses names that all records inherit: a stored path must not write to those.
    const segments = typeof path === 'string' ? decodeScenarioPointer(path) : null;
    if (segments === null) continue;
    if (op === 'set') setAt(document, segments, value);
    if (op === 'remove') removeAt(document, segments);
  }
  return document;
}
