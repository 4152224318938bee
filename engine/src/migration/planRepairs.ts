/**
 * Something that the user is told about the migration of a stored plan: a change, or contracts that
 * were kept.
 */
export type PlanRepair = {
  [Kind in keyof RepairDetails]: { readonly kind: Kind } & Readonly<RepairDetails[Kind]>;
}[keyof RepairDetails];

interface RepairDetails {
  accountOwnerBackFilled: OfAccount<{ ownerPersonId: string }>;
  guaranteedIncomeOwnerBackFilled: OfAccount<{
    accountType: 'pension' | 'annuity';
    ownerPersonId: string;
    basis: 'firstPerson' | 'fundingAccountOwner' | 'survivingSpouse' | 'livingPerson';
    purchaseYear?: number;
    /**
     * Whether naming the owner changes the plan's results. Without an owner, the payments followed
     * the person listed first.
     */
    movesFigures: boolean;
  }>;
  annuityOwnerMatchedToFundingAccount: OfAccount<OwnerChange & FundingAccount>;
  annuityOwnerNamedSurvivingSpouse: OfAccount<
    OwnerChange & FundingAccount & { purchaseYear: number }
  >;
  annuityOwnerNamedLivingPerson: OfAccount<
    OwnerChange & { purchaseYear: number; fromOwnerLastYearAlive: number }
  >;
  annuityPurchaseDropped: OfAccount<{
    annuitantPersonId: string;
    annuitantLastYearAlive: number;
    purchaseYear: number;
    fundingAccountId: string;
    fundingAccountName: string | null;
  }>;
  contributionSchedulePersonNamed: OfAccount<{ personId: string }>;
  lumpSumElectionDroppedSpouseTarget: OfAccount<{
    targetAccountId: string;
    targetAccountName: string;
    ownerPersonId: string;
    targetOwnerPersonId: string;
  }>;
  lumpSumElectionDroppedInheritedTarget: OfAccount<{
    targetAccountId: string;
    targetAccountName: string;
  }>;
  lumpSumElectionDroppedTargetUnavailable: OfAccount<{
    targetAccountId: string | null;
    targetAccountName: string | null;
  }>;
  lumpSumElectionDroppedElectionYearPassed: OfAccount<{ electionYear: number }>;
  lumpSumElectionDroppedUnreadableSaveDate: OfAccount<unknown>;
  qlacPurchaseStoodDown: OfAccount<StartAgeLimits>;
  deferredAnnuityPurchaseStoodDown: OfAccount<StartAgeLimits>;
  annuityPremiumRetargeted: OfAccount<{
    fromAccountId: string;
    fromAccountName: string;
    toAccountId: string;
    toAccountName: string;
  }>;
  annuityPurchaseStoodDown: OfAccount<{ fromAccountId: string; fromAccountName: string }>;
  sharedIdSeparated: OfAccount<{
    newAccountId: string;
    renamedType: string;
    keptName: string;
    keptType: string;
  }>;
  spendingPhasesPersonNamed: { personId: string };
  legacyScenarioConverted: { scenarioId: string; scenarioName: string };
  exampleContractsFollowPremiumField: OfExample & { previouslyLeftOut?: ContractYears };
  exampleContractsLeftOut: OfExample;
  exampleEnteredContractsNowPriced: OfExample;
  exampleEditedContractsKept: OfExample;
}

/** Id and name as stored. Empty if they were not strings. */
type OfAccount<Details> = { accountId: string; accountName: string } & Details;

interface OwnerChange {
  fromOwnerPersonId: string;
  toOwnerPersonId: string;
}

interface FundingAccount {
  fundingAccountId: string;
  fundingAccountName: string;
}

interface StartAgeLimits {
  startAge: number;
  latestPermittedStartAge: number;
  /** The limit that would apply if the annuity's `qlac` had the opposite value. */
  latestPermittedStartAgeIfToggled: number;
}

export interface ContractYears {
  contractCount: number;
  firstYear: number;
  lastYear: number;
}

type OfExample = { exampleSourceId: string } & ContractYears & {
    /** Present if the contracts belong to a scenario. */
    scenario?: { id: string; name: string };
  };
