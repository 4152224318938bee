import type { YearConversion } from '../../decisions/candidate.ts';
import type { ProjectionResult } from '../../projection/simulate/simulatePlan.ts';
import type { ExactLedgerValidation } from './schedule.ts';

/**
 * A winning schedule that nobody can carry out yet, because it does not say whose accounts it
 * converts. If no schedule won, this is the best of those that could not be fully calculated.
 */
export interface RetirementActionReadinessVeto {
  readonly reason: 'identityIncomplete';
  readonly vetoedWinnerSource: 'candidate' | 'milp';
  /** Null for the solver's schedule, as is the label. */
  readonly vetoedCandidateId: string | null;
  readonly vetoedCandidateLabel: string | null;
  readonly vetoedConversions: readonly YearConversion[];
  readonly vetoedValidation: ExactLedgerValidation;
  readonly vetoedResult: ProjectionResult;
}

/**
 * Years whose premium tax credit cannot be calculated, so that nobody knows what a conversion would
 * gain.
 */
export interface AcaActionabilityVeto {
  readonly baselineNonActionableYears: readonly number[];
  /** Does not repeat `baselineNonActionableYears`. */
  readonly candidateNonActionableYears: readonly number[];
  readonly supportCodes: readonly string[];
  readonly vetoedCandidateIds: readonly string[];
  readonly vetoedMilp: boolean;
}
