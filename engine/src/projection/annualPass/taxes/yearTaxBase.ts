import type { PensionAndAnnuityIncome } from '../../../income/pensionAndAnnuityIncome.ts';
import { stateForYear } from '../../../model/household.ts';
import type { SocialSecurityYearResult } from '../../../socialSecurity/socialSecurityYear.ts';
import {
  applyAcceptedNjIraBasisToYearFacts,
  applyAcceptedPensionBasisToYearFacts,
  type NjIraAddition,
} from '../../../tax/acceptedBasis.ts';
import { stateHouseholdFactsOfYear } from '../../../tax/annualStateHouseholdFacts.ts';
import { njIraOwnerPoolsForYear } from '../../../tax/hsaAndNjIraYearFacts.ts';
import { knownAmount, unknownAmount } from '../../../tax/knownMoney.ts';
import { deriveAnnualStateRailroadBenefits } from '../../../tax/railroadBenefits.ts';
import type { RetirementDistributionFact } from '../../../tax/retirementDistributionFacts.ts';
import type { StateTaxInput } from '../../../tax/stateTax/stateTaxTypes.ts';
import { storedStateFacts } from '../../../tax/storedStateFacts.ts';
import type { FederalHouseholdFacts, ItemizedDeductions, TaxInput } from '../../../tax/taxInput.ts';
import type { ForcedDistributions } from '../forcedDistributions/forcedDistributions.ts';
import type { StateFacts } from '../forcedDistributions/stateCharacterization.ts';
import type { RunState } from '../runState.ts';
import type { YearSavings } from '../savings/contributionReconciliation.ts';
import type { YearSpending } from '../spending/expenseAssembly.ts';
import type { YearOfRun } from '../yearFacts.ts';
import type { YearIncome } from '../yearIncome.ts';

export type YearTaxInput = StateTaxInput & Pick<TaxInput, 'householdFactsOf'>;

/**
 * What a year's taxes are priced from, before its conversions and the withdrawals that pay for its
 * costs are added. Planned withdrawals are included.
 */
export interface YearTaxBase {
  readonly ordinaryIncome: number;
  readonly privateRetirementIncome: number;
  /** The year's capital gains so far; below 0 for a loss. */
  readonly capitalResult: number;
  readonly taxExemptInterest: number;
  readonly itemizedDeductions: ItemizedDeductions;
  readonly agesAlive: readonly number[];
  readonly peopleAged65Plus: number;
  readonly residenceState: string;
  /** The members of a tax input that no conversion and no further withdrawal changes. */
  readonly input: Omit<YearTaxInput, 'ordinaryIncome' | 'capitalGains'>;
  /**
   * What state taxes need to know of the distributions so far. Planned conversions are already
   * included.
   */
  readonly stateRetirementDistributions: readonly RetirementDistributionFact[];
}

export interface YearBeforeConversion {
  readonly facts: YearOfRun;
  readonly income: YearIncome;
  readonly spending: YearSpending;
  readonly savings: YearSavings;
  readonly socialSecurity: SocialSecurityYearResult;
  readonly guaranteed: PensionAndAnnuityIncome;
}

export function yearTaxBase(
  half: YearBeforeConversion,
  state: RunState,
  forced: ForcedDistributions,
): YearTaxBase {
  const { facts, income, spending, savings } = half;
  const { plan, year } = facts;
  const { incomes } = income;
  const forcedIncome = forcedIncomeOf(forced);
  const agesAlive = facts.peopleStates
    .filter(({ alive }) => alive)
    .map(({ ageAttained }) => ageAttained);
  const peopleAged65Plus = agesAlive.filter((age) => age >= 65).length;
  const residenceState = stateForYear(plan.household, year);
  const itemizedDeductions = itemizedDeductionsOf(facts);
  const taxExemptInterest = taxExemptInterestOf(incomes.taxExemptInterest, spending);
  const { broad, niit } = spending.annualFederalTaxFactsResolution;
  const { incomeTaxGrowth, stateIndexingGrowth } = facts;
  const stateRetirementDistributions = stateDistributions(income, state, forced, facts);
  return {
    ordinaryIncome:
      income.ordinaryIncome -
      savings.preTaxContributions +
      forcedIncome +
      forced.byName.withdrawn.equityCompensation,
    privateRetirementIncome: income.privateRetirementOrdinary + forcedIncome,
    capitalResult:
      income.oneTimeGains +
      income.rebalanceRealizedGains +
      forced.byName.withdrawn.capitalGainOrLoss,
    taxExemptInterest,
    itemizedDeductions,
    agesAlive,
    peopleAged65Plus,
    residenceState,
    stateRetirementDistributions,
    input: {
      year,
      filingStatus: facts.filingStatusForYear,
      taxableInterestIncome: incomes.taxableInterest + income.ladderTaxableInterest,
      taxExemptInterest,
      foreignExclusionAddback: broad.generalFederalAmount,
      ...(niit.resolvedAmount !== broad.generalFederalAmount && {
        niitSection911A1NetAddback: niit.resolvedAmount,
      }),
      usGovernmentInterest: income.ladderTaxableInterest,
      ordinaryDividends: incomes.ordinaryDividends,
      qualifiedDividends: incomes.qualifiedDividends,
      ssBenefits: incomes.socialSecurity,
      peopleAged65Plus,
      inflationScale: incomeTaxGrowth,
      ...(stateIndexingGrowth !== incomeTaxGrowth && { stateIndexingScale: stateIndexingGrowth }),
      state: residenceState,
      stateResidency: facts.stateResidency,
      publicPensionIncome: income.publicPensionOrdinary,
      agesAlive,
      itemizedDeductions,
      stateNjIraOwnerPools: njIraPools(half, state),
      stateQcdEventFacts: qcdEventFacts(facts, forced.forStates),
      householdFactsOf: householdFactsOf(half, taxExemptInterest),
    },
  };
}

/**
 * What the year's distributions add to income, without qualified gifts to charity and money that
 * was taxed before.
 */
const forcedIncomeOf = ({
  rmds,
  sepps,
  untaxed,
  inherited,
  gifts,
  giftDraws,
  annuityBasisReturns,
}: ForcedDistributions): number =>
  rmds.total -
  untaxed.ofRmds +
  (sepps.total - untaxed.ofSepps) +
  inherited.ordinaryIncome -
  gifts.qcdIncomeOffset +
  (gifts.qcdNonQualifiedOrdinaryIncome + giftDraws.taxable) -
  annuityBasisReturns.total;

function itemizedDeductionsOf({ plan, inflFactor }: YearOfRun): ItemizedDeductions {
  const deductions = plan.strategies.itemizedDeductions;
  return {
    stateAndLocalTaxes: (deductions?.stateAndLocalTaxes ?? 0) * inflFactor,
    mortgageInterest: deductions?.mortgageInterest ?? 0,
    charitable: (deductions?.charitable ?? 0) * inflFactor,
  };
}

/**
 * The year's tax-exempt interest. A marketplace contract can state more of it than the plan's
 * accounts pay.
 */
function taxExemptInterestOf(generated: number, { healthcareExpenses }: YearSpending): number {
  const { acaActive, acaContract } = healthcareExpenses;
  const stated = acaActive ? (acaContract?.taxExemptInterest.amount ?? 0) : 0;
  return Math.max(generated, stated);
}

function stateDistributions(
  income: YearIncome,
  state: RunState,
  forced: ForcedDistributions,
  facts: YearOfRun,
): readonly RetirementDistributionFact[] {
  const returned = forced.annuityBasisReturns.byAccount;
  const ofIncome =
    returned.size === 0
      ? income.stateRetirementDistributions
      : income.stateRetirementDistributions.map((fact) => ({
          ...fact,
          federallyIncludedAmount: Math.max(
            0,
            fact.federallyIncludedAmount - (returned.get(fact.accountId ?? '') ?? 0),
          ),
        }));
  const distributions = [...ofIncome, ...forced.forStates.distributions];
  return withAcceptedPensionBasis(distributions, state, facts);
}

/**
 * Adds to distributions the basis of their accounts: money that the state has taxed already. In a
 * year with a move, each state has its own record of it.
 */
export function withAcceptedPensionBasis(
  distributions: readonly RetirementDistributionFact[],
  { acceptedStatePensionBasis }: RunState,
  { stateResidency, year }: YearOfRun,
): readonly RetirementDistributionFact[] {
  let completed = distributions;
  for (const { state } of stateResidency) {
    completed =
      applyAcceptedPensionBasisToYearFacts(completed, state, year, acceptedStatePensionBasis) ??
      completed;
  }
  return completed;
}

function njIraPools({ facts, savings }: YearBeforeConversion, state: RunState) {
  const { plan, year } = facts;
  const evidence = storedStateFacts(plan).iraBasisEvidence.get(year) ?? [];
  const additions: NjIraAddition[] = plan.household.people.map(({ id: ownerPersonId }) => {
    const rows = evidence.filter((row) => row.ownerPersonId === ownerPersonId);
    const afterYear = rows.map((row) => row.postYearContributionsThroughFilingDeadline);
    const isKnown = rows.length > 0 && afterYear.every((amount) => amount !== undefined);
    const contributed = savings.iraContributionsByOwner.get(ownerPersonId) ?? 0;
    return {
      ownerPersonId,
      amount: isKnown
        ? knownAmount(afterYear.reduce<number>((sum, amount) => sum + (amount ?? 0), contributed))
        : unknownAmount(),
    };
  });
  const pools = njIraOwnerPoolsForYear(plan, year);
  return applyAcceptedNjIraBasisToYearFacts(pools, year, state.acceptedStateNjIraBasis, additions);
}

function qcdEventFacts({ stateResidency }: YearOfRun, { gifts }: StateFacts) {
  const isResidentAllYear = stateResidency.length === 1 && stateResidency[0]?.months === 12;
  if (!isResidentAllYear) return gifts;
  return gifts?.map((event) =>
    event.residency === 'unknown' ? { ...event, residency: 'fullYearResident' as const } : event,
  );
}

/**
 * Returns a function that describes the household for state taxes, given the figures of its federal
 * return.
 */
function householdFactsOf(
  { facts, income, socialSecurity, guaranteed }: YearBeforeConversion,
  taxExemptInterest: number,
): (federal: Readonly<Required<FederalHouseholdFacts>>) => FederalHouseholdFacts {
  const railroadBenefits = deriveAnnualStateRailroadBenefits(guaranteed);
  const claimantPersonIds = facts.peopleStates
    .filter(({ alive }) => alive)
    .map(({ personId }) => personId);
  const factsFor = stateHouseholdFactsOfYear({
    plan: facts.plan,
    taxYear: facts.year,
    filingStatus: facts.filingStatusForYear,
    socialSecurityStreams: socialSecurity.socialSecurityStreams,
    railroadBenefits,
    claimantPersonIds,
    wagesByPerson: income.wagesByPerson,
  });
  return (federal) =>
    factsFor({
      agi: federal.federalAgi,
      deductionUsed: federal.federalDeductionUsed,
      seniorDeduction: federal.federalSeniorDeduction,
      taxableIncome: federal.federalTaxableIncome,
      taxableSocialSecurity: federal.federallyIncludedSocialSecurity,
      taxExemptInterest,
    }).householdFacts;
}
