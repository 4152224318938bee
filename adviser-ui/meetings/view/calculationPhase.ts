/**
 * The state of one of the three calculations for the chosen card: comparison, spending capacity or
 * risk.
 */
export interface CalculationPhase<Value> {
  readonly status: 'idle' | 'running' | 'current' | 'error';
  /** The result. Null if `status` is not `current`. */
  readonly value: Value | null;
  readonly error: string | null;
  /**
   * How long the calculation took, including the wait for a worker. 0 if there is no value, or if
   * it comes from the cache.
   */
  readonly elapsedMs: number;
  readonly source: 'cache' | 'computed' | null;
}
