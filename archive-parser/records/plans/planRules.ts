import { isPlainRecord } from '#engine/foundation/jsonValues.ts';

/** Stand for the names of plans and versions that cannot be read. */
export const CORRUPTED_PLAN_NAME = 'Unreadable plan';
export const CORRUPTED_VERSION_NAME = 'Unreadable version';

/** What lists tell of a stored plan. */
export interface PlanSummary extends PlanMeta {
  readonly id: string;
  readonly clientId: string;
  readonly createdAtIso: string;
  readonly updatedAtIso: string;
  readonly corrupted?: true;
}

/** An earlier text of a plan. */
export interface PlanVersionSummary extends PlanMeta {
  readonly id: string;
  /** When it became the plan's text. */
  readonly savedAtIso: string;
  readonly corrupted?: true;
}

/** An earlier text as a library backup has it. */
export interface PlanHistoryEntry {
  readonly json: string;
  readonly savedAtIso: string;
}

export interface PlanMeta {
  readonly name: string;
  readonly schemaVersion: number;
}

/** What a plan's text says of itself, and what is stored beside it; null where it is no plan. */
export function readPlanMeta(value: unknown): PlanMeta | null {
  if (!isPlainRecord(value)) return null;
  const { name, schemaVersion } = value;
  if (typeof name !== 'string' || typeof schemaVersion !== 'number') return null;
  return Number.isFinite(schemaVersion) ? { name, schemaVersion } : null;
}

/** The id by which a plan's text names itself; null where it has none. */
export function planIdOf(document: unknown): string | null {
  const id = isPlainRecord(document) ? document['id'] : null;
  return typeof id === 'string' && id.trim() !== '' ? id : null;
}
