/** The results of one plan in many markets. */
export interface MonteCarloRun {
  readonly startYear: number;
  readonly endYear: number;
  readonly paths: readonly MonteCarloPath[];
}

/**
 * The results of the plan in one market. Amounts are sums over all years, unless their name says
 * otherwise.
 */
export interface MonteCarloPath {
  /** In a buffer of its own, so that a worker can hand it over without copying. */
  readonly investableByYear: Float64Array<ArrayBuffer>;
  readonly endingInvestable: number;
  readonly endingNetWorth: number;
  readonly endingAfterTaxEstate: number;
  /** Null where the money lasts. */
  readonly depletionYear: number | null;
  readonly totalShortfall: number;
  readonly totalRequiredShortfall: number;
  readonly totalTargetShortfall: number;
  readonly requiredFloorMet: boolean;
  readonly targetLifestyleMet: boolean;
  /** The funded fraction of the intended target spending; 1 where none was intended. */
  readonly targetAttainmentPct: number;
  readonly averageAnnualTargetShortfall: number;
  readonly yearsBelowTarget: number;
  readonly idealIntended: number;
  readonly idealFunded: number;
  readonly excessIntended: number;
  readonly excessFunded: number;
  readonly flexibleGoals: FlexibleGoalTotals;
  /** In how many years the guardrails took each action. */
  readonly guardrailActionCounts: GuardrailActionCounts;
  readonly guardrailCutYears: number;
  readonly longestGuardrailCutSpellYears: number;
  /** The largest fraction of a year's `targetLifestyle` that guardrails cut. */
  readonly maxGuardrailCutDepth: number;
  /** Null where the plan has no bequest target. */
  readonly endingAboveBequestTarget: boolean | null;
}

/**
 * The members from `funded` to `skipped` count goals. A goal can count as deferred in several
 * years. The others are dollars.
 */
export interface FlexibleGoalTotals {
  readonly funded: number;
  readonly partiallyFunded: number;
  readonly deferred: number;
  readonly skipped: number;
  readonly fundedAmount: number;
  readonly unfundedAmount: number;
}

export interface GuardrailActionCounts {
  readonly cut: number;
  readonly raise: number;
  readonly hold: number;
}
