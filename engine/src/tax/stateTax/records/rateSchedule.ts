/*
 * Turns terse table rows into bracket records, and gives single and joint filers one and the same
 * figure.
 */
import type { PerStatus } from '../../../params/lawPack.ts';
import type { StateBracketRow } from './stateRecord.ts';

type PrintedRow = readonly [lowerBound: number, ratePct: number, baseTax?: number];

/** A rate schedule, row by row as tax tables print it. */
export function schedule(...rows: readonly PrintedRow[]): readonly StateBracketRow[] {
  // A missing base tax leaves out the key instead of setting it to undefined.
  return rows.map(([lowerBound, ratePct, baseTax]) =>
    baseTax === undefined ? { lowerBound, ratePct } : { lowerBound, ratePct, baseTax },
  );
}

export function bothStatuses<Figure>(figure: Figure): PerStatus<Figure> {
  return { single: figure, marriedFilingJointly: figure };
}
