import type { RuntimeApplication, RuntimeOccurrence } from '../../journal/runtimeJournal.ts';

// The records of a projected year from which owners' Forms 8606 can be calculated again. They are
// published without having been validated.

interface CapturedYear {
  readonly planId: string;
  readonly taxYear: number;
}

/** The year's movements, sorted by `canonicalRuntimeOccurrenceOrder`. */
export interface RetirementRuntimeSource extends CapturedYear {
  readonly status: 'runtimeOccurrenceSourcesCaptured';
  readonly captureBoundary: 'legacyAnnualPassCommittedBeforeYearResultPublication';
  readonly journalValidation: 'notRun';
  readonly runtimeOccurrences: readonly RuntimeOccurrence[];
  /** Null where no recurring gift came out of required distributions. */
  readonly nonmovingLegacyQcdOverlay: NonmovingLegacyQcdOverlay | null;
  readonly legacyQcdCharacterizations: readonly LegacyQcdCharacterization[];
}

/**
 * The recurring gift's part that was paid out of required distributions. The journal already has
 * those distributions, so this part is not a movement of its own.
 */
export interface NonmovingLegacyQcdOverlay {
  readonly status: 'nonmovingLegacyQcdCaptured';
  readonly kind: 'legacyQcd';
  readonly taxYear: number;
  readonly grossAmountPlanDollars: number;
  readonly ownerAttributions: readonly {
    readonly ownerPersonId: string;
    readonly routedGrossPlanDollars: number;
    readonly qualifiedLine7ExclusionPlanDollars: number;
  }[];
  readonly physicalMovement: 'notAdditionalMovement';
  readonly inventoryReplay: 'attributedToOwnedIraRequiredDistributionGrosses';
}

/** An IRA distribution for the recurring gift, and the part of it that is not a qualified gift. */
export interface LegacyQcdCharacterization {
  readonly producerOccurrenceKey: string;
  readonly ownerPersonId: string;
  readonly grossAmountPlanDollars: number;
  readonly nonQualifiedLine7GrossPlanDollars: number;
}

/** The year's `RuntimeApplication` records, in the order of `mutationOrdinal`. */
export interface RetirementRuntimeApplicationSource extends CapturedYear {
  readonly status: 'runtimeApplicationSourcesCaptured';
  readonly captureBoundary: 'atOwnedNonRothIraMutationSitesBeforeAnnualGrowth';
  readonly applicationValidation: 'notRun';
  readonly applications: readonly RuntimeApplication[];
}

export interface OwnedNonRothIraPostGrowthSource extends CapturedYear {
  readonly status: 'postGrowthOwnedNonRothIraBalancesCaptured';
  readonly captureBoundary: 'afterAllAnnualTransactionsAndGrowthBeforeYearResultPublication';
  readonly annualObservationValidation: 'notRun';
  /** Sorted by owner id. Accounts without an owner come first. */
  readonly ownerPools: readonly OwnedNonRothIraPool[];
}

export interface OwnedNonRothIraPool {
  readonly ownerPersonId: string | null;
  readonly accountBalances: readonly PhysicalIraBalance[];
  /** Only annuities that the pool paid for. */
  readonly annuityContractValues: readonly {
    readonly annuityAccountId: string;
    readonly fundingAccountId: string;
    readonly contractValueOpeningPlanDollars: number;
    readonly contractValuePlanDollars: number;
  }[];
}

/** The balance of one IRA. `balanceIndex` is its place among the plan's balance accounts. */
export interface PhysicalIraBalance {
  readonly sourceAccountId: string;
  readonly balanceIndex: number;
  readonly balancePlanDollars: number;
}
