import { PARAMETER_PROVENANCE, type ParameterSource } from '#engine/params/provenance.ts';

/** Where a value comes from. */
export type Provenance = 'user-set' | 'app-default' | 'published-source';

/**
 * A value on the assumptions card. The JSON export writes the properties of rows and groups in the
 * order in which the code creates them.
 */
export interface AssumptionRow {
  readonly id: string;
  readonly label: string;
  readonly value: string;
  readonly provenance: Provenance;
  /** The id of a `ParameterSource`. */
  readonly sourceId?: string | undefined;
}

export interface AssumptionGroup {
  readonly id: string;
  readonly label: string;
  readonly note?: string;
  readonly rows: readonly AssumptionRow[];
}

export function userOrDefault(value: unknown, byDefault: unknown): Provenance {
  return JSON.stringify(value) === JSON.stringify(byDefault) ? 'app-default' : 'user-set';
}

export const pct = (figure: number): string => `${figure}%`;

export const sourceOf = ({ sourceId }: AssumptionRow): ParameterSource | undefined =>
  PARAMETER_PROVENANCE.find(({ id }) => id === sourceId);
