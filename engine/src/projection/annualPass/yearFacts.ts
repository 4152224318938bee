import type { InheritedClass } from '../../ira/inherited/inheritedClasses.ts';
import type { RmdFirstYearDeferral } from '../../ira/required/ownerRmdPlan.ts';
import type { OwnedIraAnnuityContract } from '../../ira/sourceSeries/annuityContracts.ts';
import type { AssetClassParamsById } from '../../markets/assetClassDefaults.ts';
import type { RothAccount, TraditionalAccount } from '../../model/balanceAccounts.ts';
import type { Person, ResidencySegment } from '../../model/household.ts';
import type { InheritedAccount } from '../../model/inheritedAccount.ts';
import type { Plan } from '../../model/planSchema.ts';
import type { RetirementActionRequest } from '../../model/retirementActions.ts';
import type { InflationPath } from '../../params/indexing.ts';
import type { PackFilingStatus, ParameterPack } from '../../params/lawPack.ts';
import type { FilingStatus } from '../../tax/filingStatus.ts';
import type { TaxCalculator } from '../../tax/taxCalculator.ts';
import type { AdditionalBracketFill } from '../bracketFillLever.ts';
import type { GoalScheduler } from '../goalScheduler.ts';
import type { AnnualCounterfactual } from '../simulate/simulateOptions.ts';
import type { BalanceRow } from './passState.ts';

/**
 * The facts that all years of a run share. After a spouse's death, `passToSurvivor` replaces those
 * that depend on who owns the accounts.
 */
export interface RunFacts {
  readonly plan: Plan;
  readonly startYear: number;
  readonly endYear: number;
  /** The balances of `RunState`, one for each account id, in the order of their first rows. */
  readonly annualIdKeyedBalances: readonly BalanceRow[];
  readonly balanceById: ReadonlyMap<string, BalanceRow>;
  readonly personById: ReadonlyMap<string, Person>;
  /** The first person of the plan. */
  readonly primary: Person;
  /** The people in an order that does not depend on their order in the plan. */
  readonly canonicalPeople: readonly Person[];
  readonly lifeAgeOf: (person: Person) => number;
  readonly taxCalculator: TaxCalculator;
  readonly inflFactorFrom: InflationPath;
  readonly healthInflFactorFrom: InflationPath;
  /** Inflation from a year to the next, as a fraction. */
  readonly inflRateAt: (year: number) => number;
  /**
   * Percentage points that the market adds to the return of accounts without asset classes, except
   * cash.
   */
  readonly returnShockAt: (year: number) => number;
  readonly classShockAt: (year: number, classIndex: number) => number;
  readonly classParams: AssetClassParamsById;
  /** Absent if the `flexibility` of every goal is `fixed`. */
  readonly goalScheduler: GoalScheduler | undefined;
  readonly inheritedClasses: ReadonlyMap<string, InheritedClass>;
  /** The IRAs that a surviving spouse inherited directly, and may make their own. */
  readonly inheritedBySpouse: readonly InheritedBySpouse[];
  readonly additionalBracketFill: AdditionalBracketFill | undefined;
  readonly convertsOnlyIras: boolean;
  readonly estimatesIraBasis: boolean;
  readonly annualCounterfactual: AnnualCounterfactual | undefined;
  readonly isOptimizerProbeWanted: boolean;
  readonly rmdFirstYearDeferrals: readonly RmdFirstYearDeferral[];
  readonly retirementActionsByYear: ReadonlyMap<number, readonly RetirementActionRequest[]>;
  readonly resolvedPiaByStreamId: ReadonlyMap<string, number>;
  /**
   * The annuities that owned IRAs pay for. `annuityContractPoolOwner` contains the owners of these
   * IRAs by annuity id.
   */
  readonly annuityStagingCandidates: readonly OwnedIraAnnuityContract[];
  readonly annuityContractPoolOwner: ReadonlyMap<string, string>;
  readonly surplusDepositTarget: BalanceRow | null;
  /**
   * The accounts that a late spouse left to the survivor. No early withdrawal from the traditional
   * and Roth ones is penalized.
   */
  readonly leftByLateSpouse: ReadonlySet<string>;
}

export interface InheritedBySpouse {
  readonly account: TraditionalAccount | RothAccount;
  readonly inherited: Readonly<InheritedAccount>;
}

/** A calendar year as it opens. */
export interface YearFacts {
  readonly year: number;
  readonly peopleStates: readonly PersonYear[];
  readonly stateOf: (personId: string) => PersonYear;
  readonly anyAlive: boolean;
  readonly aliveCount: number;
  readonly filingStatusForYear: FilingStatus;
  readonly taxFilingStatusForYear: PackFilingStatus;
  readonly stateResidency: readonly ResidencySegment[];
  readonly pack: ParameterPack;
  readonly limitGrowth: number;
  readonly incomeTaxGrowth: number;
  readonly stateIndexingGrowth: number;
  /** The factor by which prices have grown since the projection's first year. */
  readonly inflFactor: number;
  readonly startOfYearPositionalBalances: readonly number[];
  readonly startOfYearBalance: ReadonlyMap<string, number>;
  readonly startOfYearAnnuityContractValue: ReadonlyMap<string, number>;
  /**
   * Inherited accounts that become a surviving spouse's own during the year, as far as this is
   * known when the year begins.
   */
  readonly electionYearAccountIds: ReadonlySet<string>;
}

/** A calendar year with all that its run knows. */
export interface YearOfRun extends RunFacts, YearFacts {}

export interface PersonYear {
  readonly personId: string;
  readonly ageAttained: number;
  /** Still true in the year of death. */
  readonly alive: boolean;
  /** The age attained in the year of death. */
  readonly lifeAge: number;
}
