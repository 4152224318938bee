import type { AnnuityExclusionState } from '../../income/annuityExclusion.ts';
import type { TipsLadderState } from '../../income/bondLadderIncome.ts';
import type { ModeledDistributionYear } from '../../ira/spousalElection/spousalElectionEvidence.ts';
import type { AcceptedBasisSnapshot } from '../../tax/acceptedBasis.ts';
import type { PassState } from './passState.ts';

/**
 * The state that each year of a run passes on to the next. The second half of a year's calculation
 * changes only the members of `PassState`.
 */
export interface RunState extends PassState {
  readonly debtBalances: Map<string, number>;
  readonly ltcBenefitYearsUsed: Map<string, number>;
  readonly withheldMonthsByPerson: Map<string, number>;
  readonly withheldSurvivorMonthsBySource: Map<string, number>;
  readonly withheldSpouseMonthsBySource: Map<string, number>;
  ladderStates: readonly TipsLadderState[];
  /**
   * The value of annuities that an owned IRA pays for. It is 0 before the purchase, and missing
   * once the annuity has ended.
   */
  readonly annuityContractValue: Map<string, number>;
  readonly annuityInvestmentInContract: Map<string, number>;
  readonly annuityExclusionState: Map<string, AnnuityExclusionState>;
  /**
   * What each person has paid into traditional IRAs from 70½ on during the projection. It lowers
   * what the recurring gift excludes from income.
   */
  readonly qcdSection219ByDonor: Map<string, number>;
  discretionaryMultiplier: number;
  /** Null, as is `startingRealPortfolio`, until a year sets it. */
  startingWithdrawalRate: number | null;
  startingRealPortfolio: number | null;
  /**
   * Whether a surviving spouse counts as the owner of an account that they inherited. Keyed by
   * account.
   */
  readonly ownerTreatmentRouting: Map<string, boolean>;
  readonly modeledSpousalHistory: Map<string, readonly ModeledDistributionYear[]>;
  acceptedStatePensionBasis: readonly AcceptedBasisSnapshot[];
  acceptedStateNjIraBasis: readonly AcceptedBasisSnapshot[];
  acceptedStateHsaBasis: readonly AcceptedBasisSnapshot[];
}
