import type { IraProRata } from '../../ira/basis/iraProRata.ts';
import type { RothBasisState } from '../../ira/basis/rothOrdering.ts';
import type { RothPoolKey } from '../../ira/basis/rothPoolKey.ts';
import type { InheritedRothPools } from '../../ira/inherited/inheritedRothPoolState.ts';
import type { DeferredFirstRmd } from '../../ira/required/ownerRmdPlan.ts';
import type {
  RuntimeApplication,
  RuntimeJournal,
  RuntimeOccurrence,
} from '../../journal/runtimeJournal.ts';
import type { WeightVector } from '../../markets/assetClasses.ts';
import type { AssetAllocationPolicy } from '../../model/accountCommon.ts';
import type { BalanceAccount } from '../../model/balanceAccounts.ts';
import type { UsdCents } from '../../model/fieldKinds.ts';
import type { HecmLine } from './property/hecmLine.ts';
import type { YearExpenses } from './yearExpenses.ts';

/**
 * The state that the second half of a year's calculation may change. Before that half runs again, a
 * transaction restores the state in the same objects. Money is in the year's dollars, and maps are
 * keyed by id, unless a name or type says otherwise. `magiHistory` is keyed by year.
 */
export interface PassState extends RuntimeJournal {
  /**
   * One for each row of the plan's accounts that can hold money. Rows of one id are one account.
   */
  readonly balances: readonly BalanceRow[];
  /** In the order of `balances`. Null: the row has a single expected return. */
  readonly allocationTrack: readonly (AllocationTrack | null)[];
  readonly propertyValues: Map<string, number>;
  readonly hecmStates: Map<string, HecmLine>;
  readonly insuranceCashValues: Map<string, number>;
  /** After-tax money in an owner's traditional IRAs. An owner without any is missing or has 0. */
  readonly iraBasisByOwner: Map<string, number>;
  /** The after-tax money in an owner's IRAs while the distributions of a year use it up. */
  readonly iraProRata: Map<string, IraProRata>;
  /** Keyed by pool: all Roth IRAs of an owner, or a single Roth account in an employer's plan. */
  readonly rothBasis: Map<RothPoolKey, RothBasisState>;
  readonly rothAssumedContributionRemaining: Map<RothPoolKey, number>;
  readonly rothCounterfactualFreeCoverConsumed: Map<RothPoolKey, number>;
  readonly inheritedRothPools: InheritedRothPools;
  readonly seppAmortAmount: Map<string, number>;
  readonly deferredFirstRmdByApplicablePlan: Map<string, DeferredFirstRmd>;
  readonly namedQcdOffsetConsumedByDonor: Map<string, UsdCents>;
  readonly namedQcdOffsetHistoryUnprovable: Set<string>;
  readonly magiHistory: Map<number, number>;
  readonly warnings: Set<string>;
  /**
   * Replaced every year, as are `retirementRuntimeOccurrences` and `retirementRuntimeApplications`.
   */
  expenses: YearExpenses;
  retirementRuntimeOccurrences: RuntimeOccurrence[];
  retirementRuntimeApplications: RuntimeApplication[];
  readonly scalars: RunScalars;
}

export interface BalanceRow {
  /** Replaced between two years if the account passes to a surviving spouse. */
  account: BalanceAccount;
  balance: number;
  costBasis: number;
}

export interface AllocationTrack {
  readonly policy: AssetAllocationPolicy;
  /** Replaced, never written into. */
  weights: WeightVector;
}

export interface RunScalars {
  nextRetirementRuntimeMutationOrdinal: number;
  /** Cash for which the plan has no account. It earns nothing. */
  unassignedCash: number;
  priorYearPortfolioReturnPct: number;
  /** Losses of earlier years that are still to be deducted. */
  capitalLossPool: number;
  /** Medical costs paid out of pocket that an HSA may still pay back. */
  hsaReimbursablePool: number;
  /** The first year whose costs were not all paid. */
  depletionYear: number | null;
  conversionNontaxable: number;
  healthcare: number;
  qualifiedMedicalThisYear: number;
  /** The most that HSAs with the treatment `capByMedicalExpenses` may pay untaxed this year. */
  hsaQualifiedCap: number;
  requiredSpendingBase: number;
  targetSpendingBase: number;
}

export const OPENING_SCALARS: Readonly<RunScalars> = {
  nextRetirementRuntimeMutationOrdinal: 1,
  unassignedCash: 0,
  priorYearPortfolioReturnPct: 0,
  capitalLossPool: 0,
  hsaReimbursablePool: 0,
  depletionYear: null,
  conversionNontaxable: 0,
  healthcare: 0,
  qualifiedMedicalThisYear: 0,
  hsaQualifiedCap: 0,
  requiredSpendingBase: 0,
  targetSpendingBase: 0,
};
