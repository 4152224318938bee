/** One of the three things that are worked out of the chosen card, as far as it is. */
export interface CalculationPhase<Value> {
  readonly status: 'idle' | 'running' | 'current' | 'error';
  /** Null unless it is current. */
  readonly value: Value | null;
  readonly error: string | null;
  /** 0 for what was known before. */
  readonly elapsedMs: number;
  readonly source: 'cache' | 'computed' | null;
}
