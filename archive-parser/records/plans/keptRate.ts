import { isPlainRecord } from '#engine/foundation/jsonValues.ts';

/** The share of random markets in which a plan's money lasted, as it was last computed. */
export interface KeptRate {
  /**
   * The fingerprint of everything that the rate depends on. The rate is valid only for the same
   * fingerprint.
   */
  readonly question: string;
  /** From 0 to 1. */
  readonly rate: number;
  readonly pathCount: number;
}

/** Null if the value is invalid. */
export function readKeptRate(value: unknown): KeptRate | null {
  if (!isPlainRecord(value)) return null;
  const { question, rate, pathCount } = value;
  const isRate = typeof rate === 'number' && rate >= 0 && rate <= 1;
  if (typeof question !== 'string' || !isRate || typeof pathCount !== 'number') return null;
  return { question, rate, pathCount };
}
