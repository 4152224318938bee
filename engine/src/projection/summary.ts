import type { EstateBeneficiary } from '../model/accountCommon.ts';
import {
  resolveEstateDestination,
  selectedLogicalBalanceAccounts,
} from '../model/accountIdentity.ts';
import type { BalanceAccount } from '../model/balanceAccounts.ts';
import { dobYear } from '../model/household.ts';
import type { Plan } from '../model/planSchema.ts';
import { estateTraditionalTaxableBase } from './estateTaxableBase.ts';
import {
  type HouseholdRetirement,
  householdRetirement,
  type PersonRetirement,
} from './householdRetirement.ts';
import type { SimulateOptions } from './simulate/simulateOptions.ts';
import { type ProjectionResult, simulatePlan } from './simulate/simulatePlan.ts';
import { balancesByCategory, spendingWithTaxAndPenalties, taxAndPenalties } from './yearFigures.ts';
import type { YearResult } from './yearResult.ts';

export interface SummaryOptions {
  /**
   * Projects the plan without conversions, whose tax would distort the FI figures. Null: a year
   * with conversions is priced as it is.
   */
  readonly conversionFreeRun: (() => ProjectionResult) | null;
}

/**
 * The main results of a whole projection. The estate is in nominal dollars, FI figures in today's.
 */
export interface ProjectionSummary {
  readonly lifetimeTaxesAndPenalties: number;
  readonly lifetimeRothConversions: number;
  readonly endingInvestable: number;
  readonly endingNetWorth: number;
  /** The estate without the tax that heirs pay and without what charities receive. */
  readonly endingAfterTaxEstate: number;
  readonly endingEstateHeirTax: number;
  readonly endingEstateToCharity: number;
  readonly estateBreakdown: readonly EstateRow[];
  readonly endingByCategory: Readonly<Record<EstateCategory, number>>;
  readonly depletionYear: number | null;
  readonly warnings: readonly string[];
  readonly savingsRates: readonly { readonly year: number; readonly ratePct: number }[];
  readonly averagePreRetirementSavingsRatePct: number;
  /**
   * The portfolio that is needed for financial independence (FI). Null, like the next three, if
   * nobody retires in the plan. `fiYear` and `fiAge` are also null if the portfolio never reaches
   * `fiNumber`.
   */
  readonly fiNumber: number | null;
  readonly fiYear: number | null;
  readonly fiAge: number | null;
  readonly coastFireNumber: number | null;
  readonly fiBasis: FiBasis;
}

export type EstateCategory = 'cash' | 'taxable' | 'traditional' | 'roth' | 'hsa';

export interface EstateRow {
  readonly accountId: string;
  readonly name: string;
  readonly category: EstateCategory;
  readonly grossBalance: number;
  readonly destination: EstateBeneficiary['destination'];
  readonly taxablePretaxBase: number;
  readonly heirTaxRatePct: number;
  readonly charityAmount: number;
  readonly heirTax: number;
  readonly netToHeirs: number;
}

export interface FiBasis {
  /**
   * The year on whose spending `fiNumber` is based. Also given if `fiNumber` is null because nobody
   * retires.
   */
  readonly spendingYear: number | null;
  readonly spendingSource:
    | 'noRetirementInPlan'
    | 'baseAnnual'
    | 'projection'
    | 'conversionTaxIncluded'
    | 'conversionFreeProjection';
  readonly personId: string | null;
  readonly retirementYear: number | null;
  readonly retirementRule: PersonRetirement['rule'] | null;
  readonly personLastYearAlive: number | null;
  readonly notRetiring: HouseholdRetirement['notRetiring'];
}

export function summarizeProjection(
  plan: Plan,
  result: ProjectionResult,
  options: SummaryOptions,
): ProjectionSummary {
  const { years, endingNetWorth, depletionYear, warnings } = result;
  const last = years.at(-1);
  const ending = last ? balancesByCategory(plan, last) : null;
  const estateBreakdown = last ? estateRows(plan, result, last) : [];
  const endingEstateHeirTax = sumOf(estateBreakdown, ({ heirTax }) => heirTax);
  const endingEstateToCharity = sumOf(estateBreakdown, ({ charityAmount }) => charityAmount);
  const households = householdRetirement(plan, result.startYear);
  const savingsRates = years.map((year) => ({ year: year.year, ratePct: savingsRatePct(year) }));
  const retirementYear = households.retirement?.year ?? Number.POSITIVE_INFINITY;
  const working = savingsRates.filter(({ year }) => year < retirementYear);
  return {
    lifetimeTaxesAndPenalties: sumOf(years, taxAndPenalties),
    lifetimeRothConversions: sumOf(years, ({ rothConversion }) => rothConversion),
    endingInvestable: result.endingInvestable,
    endingNetWorth,
    endingAfterTaxEstate: endingNetWorth - endingEstateToCharity - endingEstateHeirTax,
    endingEstateHeirTax,
    endingEstateToCharity,
    estateBreakdown,
    endingByCategory: {
      cash: ending?.cash ?? 0,
      taxable: (ending?.taxable ?? 0) + (ending?.equityComp ?? 0),
      traditional: ending?.traditional ?? 0,
      roth: ending?.roth ?? 0,
      hsa: ending?.hsa ?? 0,
    },
    depletionYear,
    warnings,
    savingsRates,
    averagePreRetirementSavingsRatePct:
      working.length === 0 ? 0 : sumOf(working, ({ ratePct }) => ratePct) / working.length,
    ...financialIndependence(plan, result, households, options),
  };
}

function estateRows(plan: Plan, result: ProjectionResult, last: YearResult): EstateRow[] {
  const { traditional } = balancesByCategory(plan, last);
  const { heirTaxRatePct: flatRatePct, heirTaxByClass = {} } = plan.assumptions;
  return selectedLogicalBalanceAccounts(plan.accounts).flatMap((account) => {
    const { id: accountId, name, type } = account;
    const grossBalance = last.balances[accountId] ?? 0;
    if (grossBalance <= 0) return [];
    const { destination, charityPct } = resolveEstateDestination(account);
    const isTaxed = type === 'traditional' || type === 'hsa';
    const heirTaxRatePct = (isTaxed ? heirTaxByClass[type] : undefined) ?? flatRatePct;
    const taxablePretaxBase = taxableBase(type, grossBalance, destination, traditional, result);
    const charity = destination === 'charity' ? Math.min(1, charityPct / 100) : 0;
    const charityAmount = grossBalance * charity;
    const heirTax =
      destination === 'spouse' ? 0 : taxablePretaxBase * (1 - charity) * (heirTaxRatePct / 100);
    return {
      accountId,
      name,
      category: type === 'equityComp' ? 'taxable' : type,
      grossBalance,
      destination,
      taxablePretaxBase,
      heirTaxRatePct,
      charityAmount,
      heirTax,
      netToHeirs: grossBalance - charityAmount - heirTax,
    };
  });
}

/**
 * The part of an account's balance that would be income of its heirs. A spouse continues a health
 * savings account untaxed; for anybody else all of it is income.
 */
function taxableBase(
  type: BalanceAccount['type'],
  balance: number,
  destination: EstateBeneficiary['destination'],
  endingTraditional: number,
  { endingNondeductibleIraBasis }: ProjectionResult,
): number {
  if (type === 'hsa') return destination === 'spouse' ? 0 : balance;
  if (type !== 'traditional') return 0;
  return estateTraditionalTaxableBase(balance, endingTraditional, endingNondeductibleIraBasis);
}

function savingsRatePct(year: YearResult): number {
  const savings = year.contributions + year.employerMatch + year.surplusInvested;
  const { total } = year.incomes;
  return total > 0 ? Math.min(100, Math.max(0, (savings / total) * 100)) : 0;
}

const DEFAULT_WITHDRAWAL_RATE_PCT = 4;

function financialIndependence(
  plan: Plan,
  result: ProjectionResult,
  { retirement, notRetiring }: HouseholdRetirement,
  { conversionFreeRun }: SummaryOptions,
): Pick<ProjectionSummary, 'fiNumber' | 'fiYear' | 'fiAge' | 'coastFireNumber' | 'fiBasis'> {
  const { startYear, years } = result;
  const { assumptions, household, expenses } = plan;
  const inflation = assumptions.inflationPct / 100;
  const deflated = (amount: number, year: number) => amount / (1 + inflation) ** (year - startYear);
  const basis = (spendingYear: number | null, spendingSource: FiBasis['spendingSource']) => ({
    spendingYear,
    spendingSource,
    personId: retirement?.personId ?? null,
    retirementYear: retirement?.year ?? null,
    retirementRule: retirement?.rule ?? null,
    personLastYearAlive: retirement?.lastYearAlive ?? null,
    notRetiring,
  });
  const wanted = Math.max(startYear, retirement?.year ?? startYear);
  const projected = years.find(({ year }) => year === wanted) ?? years[0];
  if (retirement === null) {
    const fiBasis = basis(projected?.year ?? null, 'noRetirementInPlan');
    return { fiNumber: null, fiYear: null, fiAge: null, coastFireNumber: null, fiBasis };
  }

  const isConverting = projected !== undefined && years.some(asksForConversion);
  const priced =
    isConverting && conversionFreeRun ? yearOf(conversionFreeRun(), projected.year) : projected;
  const spending = priced
    ? deflated(spendingWithTaxAndPenalties(priced), priced.year)
    : expenses.baseAnnual;
  const ratePct = assumptions.safeWithdrawalRatePct ?? DEFAULT_WITHDRAWAL_RATE_PCT;
  const fiNumber = spending / (ratePct / 100);
  const fiYear =
    years.find(({ year, investableTotal }) => deflated(investableTotal, year) >= fiNumber)?.year ??
    null;
  const person = household.people.find(({ id }) => id === retirement.personId);
  const realReturn = assumptions.defaultReturnPct / 100 - inflation;
  const yearsToGrow = Math.max(0, retirement.year - startYear);
  const convertedSource = conversionFreeRun ? 'conversionFreeProjection' : 'conversionTaxIncluded';
  return {
    fiNumber,
    fiYear,
    fiAge: fiYear !== null && person ? fiYear - dobYear(person.dob) : null,
    coastFireNumber: fiNumber / (1 + realReturn) ** yearsToGrow,
    fiBasis: projected
      ? basis(projected.year, isConverting ? convertedSource : 'projection')
      : basis(null, 'baseAnnual'),
  };
}

/** Whether a year converted money, or the plan's strategy asked for it in vain. */
const asksForConversion = (year: YearResult): boolean =>
  year.rothConversion > 0 || year.aggregateRothConversionAllocationDesired !== undefined;

function yearOf({ years }: ProjectionResult, wanted: number): YearResult {
  const found = years.find(({ year }) => year === wanted);
  if (found) return found;
  throw new Error(`The conversion-free run has no year ${wanted}, the FI number's spending year`);
}

/**
 * The plan without its Roth conversions, and without the withdrawals that pay their tax. This tax
 * is paid once, and is no yearly cost.
 */
export function withoutRothConversions(plan: Plan): Plan {
  const { retirementActions } = plan.strategies;
  const fundingIds = new Set(
    retirementActions.map((action) =>
      action.kind === 'rothConversion' && action.taxFunding.kind === 'linkedWithdrawal'
        ? action.taxFunding.withdrawalActionId
        : null,
    ),
  );
  return {
    ...plan,
    strategies: {
      ...plan.strategies,
      rothConversion: { mode: 'none' },
      retirementActions: retirementActions.filter(
        ({ kind, actionId }) =>
          kind !== 'rothConversion' &&
          kind !== 'legacyAggregateRothConversion' &&
          !fundingIds.has(actionId),
      ),
    },
  };
}

export function conversionFreeRun(plan: Plan, options: SimulateOptions): () => ProjectionResult {
  const others = { ...options };
  delete others.captureAnnualCashFlow;
  delete others.captureOptimizerInputs;
  delete others.annualCounterfactual;
  return () => simulatePlan(withoutRothConversions(plan), others);
}

function sumOf<Item>(items: readonly Item[], amountOf: (item: Item) => number): number {
  return items.reduce((sum, item) => sum + amountOf(item), 0);
}
