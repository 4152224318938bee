import { isPlainRecord } from '#engine/foundation/jsonValues.ts';

/** Stand for the names of plans and versions that cannot be read. */
export const CORRUPTED_PLAN_NAME = 'Unreadable plan';
export const CORRUPTED_VERSION_NAME = 'Unreadable version';

/** The data about a stored plan that lists show. */
export interface PlanSummary extends PlanMeta {
  readonly id: string;
  readonly clientId: string;
  readonly createdAtIso: string;
  readonly updatedAtIso: string;
  readonly corrupted?: true;
}

/** Describes an earlier text of a plan, without the text itself. */
export interface PlanVersionSummary extends PlanMeta {
  readonly id: string;
  /** When the text was saved. For a draft, when another text replaced it. */
  readonly savedAtIso: string;
  readonly corrupted?: true;
}

/** An earlier text of a plan, or its draft, in the form that library backups use. */
export interface PlanHistoryEntry {
  readonly json: string;
  readonly savedAtIso: string;
}

export interface PlanMeta {
  readonly name: string;
  readonly schemaVersion: number;
}

/**
 * Reads the name and schema version from a plan's document, or from the copy stored beside it. Null
 * if one of them is missing or invalid.
 */
export function readPlanMeta(value: unknown): PlanMeta | null {
  if (!isPlainRecord(value)) return null;
  const { name, schemaVersion } = value;
  if (typeof name !== 'string' || typeof schemaVersion !== 'number') return null;
  return Number.isFinite(schemaVersion) ? { name, schemaVersion } : null;
}

/** The id in a plan's document. Null if it is missing or blank. */
export function planIdOf(document: unknown): string | null {
  const id = isPlainRecord(document) ? document['id'] : null;
  return typeof id === 'string' && id.trim() !== '' ? id : null;
}
