import { compareCodeUnits } from '#engine/foundation/codeUnitOrder.ts';

/**
 * Sorts the members of objects, and replaces or removes what JSON cannot express, so that equal
 * documents have equal texts on every machine.
 */
export function normalizeJson(value: unknown): unknown {
  if (value === undefined || value === null) return value;
  if (typeof value === 'string' || typeof value === 'boolean') return value;
  if (typeof value === 'number') return Number.isFinite(value) ? value : null;
  if (Array.isArray(value)) return value.map((item) => normalizeJson(item) ?? null);
  if (typeof value !== 'object') return String(value);
  return Object.fromEntries(
    Object.entries(value)
      .filter(([, member]) => member !== undefined)
      .sort(([a], [b]) => compareCodeUnits(a, b))
      .map(([name, member]) => [name, normalizeJson(member)]),
  );
}
