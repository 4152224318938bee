import { isPlainRecord } from '#engine/foundation/jsonValues.ts';

/** In how many random markets a plan lasted when that was worked out last. */
export interface KeptRate {
  /** The fingerprint of all that the rate follows from: for another question it says nothing. */
  readonly question: string;
  /** From 0 to 1. */
  readonly rate: number;
  readonly pathCount: number;
}

/** Null for anything else. */
export function readKeptRate(value: unknown): KeptRate | null {
  if (!isPlainRecord(value)) return null;
  const { question, rate, pathCount } = value;
  const isRate = typeof rate === 'number' && rate >= 0 && rate <= 1;
  if (typeof question !== 'string' || !isRate || typeof pathCount !== 'number') return null;
  return { question, rate, pathCount };
}
