/*
 * Turns a year of the projection that is about to close into an `OptimizerProbe`, and amends that
 * probe in two later steps. The first step needs the funded withdrawals and the closed taxes. It
 * splits the traditional balances by ownership and nets the money moved for each account in whole
 * ledger cents. Income that the probe publishes in a field of its own, such as required
 * distributions, is taken out of the ordinary income base so that it does not appear there as
 * well. The later steps add cash that arrives after funding and replace taxable fractions, each in
 * a copy of the probe.
 */
import { addAmount } from '../foundation/addAmount.ts';
import { compareCodeUnits } from '../foundation/codeUnitOrder.ts';
import type { AnnualIraReplay } from '../ira/basis/annualReplay.ts';
import { hasSpouseTreatAsOwnElection } from '../ira/treatAsOwn.ts';
import type { AnnualRetirementRuntimeEventKind } from '../journal/runtimeJournal.ts';
import {
  planDollarsMoveNoLedgerCent,
  planDollarsToLedgerCents,
  signedLedgerCentTotalToPlanDollars,
} from '../model/exactCents.ts';
import { acaParametersForCoverageYear } from '../params/lookups.ts';
import {
  conversionSources,
  conversionTaxableFraction,
  isConvertibleThisYear,
} from './annualPass/conversions/conversionSources.ts';
import type { YearAcaResult } from './annualPass/healthcare/marketplacePublication.ts';
import { ssa44ActiveInYear } from './annualPass/healthcare/ssa44.ts';
import type { NamedActionPhase } from './annualPass/namedActions/namedActionPhase.ts';
import type { PropertyClose } from './annualPass/property/propertyAndInsuranceClose.ts';
import type { RunState } from './annualPass/runState.ts';
import type { YearOfRun } from './annualPass/yearFacts.ts';
import type { AccountMovement, OptimizerProbe } from './optimizerProbe.ts';
import type { FederalClose } from './simulate/closeTaxes.ts';
import type { FundingEvaluation } from './simulate/yearFunding.ts';
import type { YearToClose } from './simulate/yearToClose.ts';
import type { YearResult } from './yearResult.ts';

/**
 * Collects a year's figures for the optimizer. Must be called before the year's withdrawals are
 * taken out of their accounts, because it reads the balances.
 */
export function annualOptimizerProbePublication(
  closing: YearToClose,
  state: RunState,
  { withdrawalPlan, effects }: FundingEvaluation,
  federal: FederalClose,
  aca: YearAcaResult | null,
): OptimizerProbe {
  const { half, forced, conversions, taxBase } = closing;
  const { facts, income, savings } = half;
  const { incomes } = income;
  const accounts = traditionalAccounts(closing, state, withdrawalPlan.byAccountId);
  // Basis that came out with the required distributions is not income, so only the rest is
  // taxable.
  const rmdTaxable = Math.max(0, forced.rmds.total - forced.untaxed.ofRmds);
  // The remapped part carries a proportional share of the taxable amount. With 10,000 distributed,
  // 8,000 of it taxable and 2,500 remapped, the share is 2,500 × 8,000 / 10,000 = 2,000. A year
  // without required distributions skips the division, which would give NaN.
  const remapTaxable =
    forced.rmds.total > 0 ? (accounts.remapped * rmdTaxable) / forced.rmds.total : 0;
  // The gifts can offset no more than the taxable distributions. The untaxed rest of the remapped
  // part is added, 500 in the example above.
  const excluded =
    Math.min(forced.gifts.qcdIncomeOffset, rmdTaxable) + accounts.remapped - remapTaxable;
  const { taxableSocialSecurity } = federal.detail;
  const ownRmdTaxable = Math.max(0, rmdTaxable - remapTaxable);
  // Own, inherited and remapped distributions are removed. With a gift offset of 1,000 in the
  // example, `excluded` is 1,500 and `ownRmdTaxable` 6,000, so 4,500 + 2,500 = 7,000 comes off:
  // the 8,000 taxable less the 1,000 given. Taxable Social Security is added after the floor of 0,
  // so a negative remainder cannot reduce it.
  const ordinaryIncomeBase =
    Math.max(
      0,
      taxBase.ordinaryIncome -
        (ownRmdTaxable - excluded) -
        forced.inherited.ordinaryIncome -
        accounts.remapped,
    ) + taxableSocialSecurity;
  // A net capital loss counts as 0 here, so it does not reduce the qualified dividends.
  const capitalGainsBase = Math.max(0, taxBase.capitalResult) + incomes.qualifiedDividends;
  const { traditional, taxable } = withdrawalPlan.byCategory;
  const foreignAddback = federal.input.foreignExclusionAddback ?? 0;
  // Gross distributions of the year, both required and withdrawn for funding. The sum is also the
  // denominator of the taxable fraction below, and `probeAfterSettlement` takes a 0 as the sign
  // that nothing was distributed.
  const distributed = forced.rmds.total + accounts.withdrawn;
  // Both taxable fractions need a fallback, because a year that converts or distributes nothing
  // has no movement to measure. Conversions then use the balances that could have been converted,
  // and withdrawals use the balances that remain in the owners' accounts.
  return {
    year: facts.year,
    committedActionAccountMovement: committedMovement(forced.byName),
    exogenousStrategyAccountMovement: strategyMovement(half, state),
    exogenousStrategyProceeds: forced.sepps.total,
    unbucketedAssetCash: income.propertySaleProceedsTotal,
    forcedDistributionOrdinaryIncomeExclusion: Math.max(0, excluded),
    forcedDistributionCashDiversion: Math.min(forced.gifts.qcdFromRmd, forced.rmds.total),
    committedConversionOrdinaryIncome: Math.max(
      0,
      forced.byName.converted.gross - forced.byName.converted.nontaxable,
    ),
    committedActionProceeds: forced.byName.withdrawn.proceeds,
    ordinaryIncomeBase,
    spendingNeed: state.expenses.total + savings.contributions,
    exogenousCash: incomes.total - income.taxableYieldReinvested,
    traditionalInflow: savings.traditionalInflow,
    otherInflow: savings.otherInflow,
    taxableInflow: savings.taxableInflow,
    ssBenefits: incomes.socialSecurity,
    taxableSsBase: taxableSocialSecurity,
    ssProvisionalIncomeAddbacks: taxBase.taxExemptInterest + foreignAddback,
    magiTaxExemptInterest: taxBase.taxExemptInterest,
    capitalGainsBase,
    acaConversionMagiHeadroom: conversionHeadroom(facts.year, aca),
    incumbentModeledMagiBeforeTaxableWithdrawalGains:
      ordinaryIncomeBase +
      capitalGainsBase +
      (forced.rmds.total - forced.untaxed.ofRmds) -
      excluded +
      forced.inherited.ordinaryIncome +
      conversions.totalRothConversionTaxable +
      traditional -
      effects.nontaxable,
    incumbentTaxableWithdrawal: taxable,
    acaModeledAllowablePtc: aca?.modeledAllowablePtc ?? null,
    acaCliffState: aca?.cliffState ?? null,
    incumbentRothConversion: conversions.totalRothConversion,
    rothConversionTaxableFraction: share(
      conversions.totalRothConversionTaxable,
      conversions.totalRothConversion,
      () => taxedShareOfSources(closing, state),
    ),
    rmd: Math.max(0, forced.rmds.total - accounts.remapped),
    rmdTaxable: ownRmdTaxable,
    incumbentTraditionalDistribution: distributed,
    traditionalWithdrawalTaxableFraction: share(
      forced.rmds.total - forced.untaxed.ofRmds + accounts.withdrawn - effects.nontaxable,
      distributed,
      () => share(accounts.remainingTaxable, accounts.remaining),
    ),
    startTraditional: accounts.opening,
    inheritedDistribution: forced.inherited.ordinaryIncome + accounts.remapped,
    startInheritedTraditional: accounts.openingInherited,
    peopleAged65Plus: taxBase.peopleAged65Plus,
    ssa44IrmaaRedetermination: ssa44ActiveInYear(facts, facts.year),
  };
}

/**
 * `part / whole`, limited to the range from 0 to 1. If `whole` is 0, `otherwise` decides, and by
 * default everything counts as taxed.
 */
function share(part: number, whole: number, otherwise: () => number = () => 1): number {
  // The clamp matters when the untaxed part exceeds the whole: a part of -50 gives 0. `otherwise`
  // is a function so that the fallback is computed only when it is needed.
  return whole > 0 ? Math.min(1, Math.max(0, part / whole)) : otherwise();
}

/** The share of a conversion that would be taxed, for a year that converts nothing. */
function taxedShareOfSources({ half, forced }: YearToClose, state: RunState): number {
  // Balances weight the fractions: 60,000 taxed in full and 40,000 taxed by half give 80,000 /
  // 100,000 = 0.8. Without any source the gross is 0, and `share` answers 1.
  const sources = conversionSources(half.facts, state.iraProRata, forced);
  const taxed = sources.reduce((sum, row) => sum + row.balance * row.taxableFraction, 0);
  const gross = sources.reduce((sum, row) => sum + row.balance, 0);
  return share(taxed, gross);
}

/**
 * Sums the traditional accounts in one pass. The opening balances cover every such account, split
 * by whether it is inherited, while the other sums cover only accounts that count as the owner's
 * this year.
 */
function traditionalAccounts(
  { half: { facts }, forced }: YearToClose,
  state: RunState,
  withdrawn: ReadonlyMap<string, number>,
) {
  const sums = {
    opening: 0,
    openingInherited: 0,
    /**
     * Required distributions from inherited accounts that a surviving spouse treats as their own.
     * They are published in `inheritedDistribution`, not in `rmd`.
     */
    remapped: 0,
    withdrawn: 0,
    remaining: 0,
    remainingTaxable: 0,
  };
  for (const { account, balance } of facts.annualIdKeyedBalances) {
    if (account.type !== 'traditional') continue;
    // An account without a balance at the start of the year counts as 0.
    const opening = facts.startOfYearBalance.get(account.id) ?? 0;
    if (account.inherited === undefined) sums.opening += opening;
    else sums.openingInherited += opening;
    // This check must follow the opening sums: an inherited account that is not the owner's this
    // year still belongs in `openingInherited`, but in none of the sums below.
    if (!forced.owned.isOwnersThisYear(account)) continue;
    const obligation = forced.owners.rmdObligationByAccount.get(account.id) ?? 0;
    // An obligation too small to move a ledger cent is ignored, so a rounding remainder is not
    // published as an inherited distribution.
    if (hasSpouseTreatAsOwnElection(account) && !planDollarsMoveNoLedgerCent(obligation)) {
      sums.remapped += obligation;
    }
    // Only aggregated IRAs share their owner's pro-rata pool; for other accounts the fraction is
    // asked for without a pool. An account that names no owner belongs to the primary person.
    const pool = forced.owned.isAggregatedIraThisYear(account)
      ? state.iraProRata.get(account.ownerPersonId ?? facts.primary.id)
      : undefined;
    sums.withdrawn += withdrawn.get(account.id) ?? 0;
    sums.remaining += balance;
    sums.remainingTaxable += balance * conversionTaxableFraction(pool);
  }
  return sums;
}

/**
 * Nets the executed named actions for each account. Withdrawals and gifts only debit their
 * sources, while a conversion also credits its Roth account. Amounts are already ledger cents
 * here, and a phase without results gives an empty list.
 */
function committedMovement({ results }: NamedActionPhase): AccountMovement[] {
  const cents = new Map<string, number>();
  for (const { allocations } of results?.withdrawals?.evidence ?? []) {
    for (const part of allocations) addAmount(cents, part.sourceAccountId, -part.executedAmount);
  }
  for (const conversion of results?.conversions?.evidence ?? []) {
    for (const part of conversion.allocations) {
      addAmount(cents, part.sourceAccountId, -part.executedAmount);
    }
    // The credit comes from its own field of the evidence and is not derived from the debits
    // above.
    addAmount(cents, conversion.destinationRothAccountId, conversion.destinationCreditAmount);
  }
  for (const gift of results?.gifts?.evidence ?? []) {
    addAmount(cents, gift.sourceAccountId, -gift.executedAmount);
  }
  return movements(cents);
}

/**
 * The direction in which each kind of event moves money for its account. `strategyMovement` skips
 * kinds that are not listed, so a new kind has no effect there until it gets a sign.
 */
const STRATEGY_SIGNS: Partial<Record<AnnualRetirementRuntimeEventKind, 1 | -1>> = {
  legacyQcd: -1,
  automaticSeppDistribution: -1,
  rolloverInflow: 1,
};

/**
 * Nets what the strategies moved, from two sources: the events recorded during the run and the
 * debits that the income step lists separately.
 */
function strategyMovement({ income }: YearToClose['half'], state: RunState): AccountMovement[] {
  const cents = new Map<string, number>();
  for (const {
    kind,
    sourceAccountId,
    grossAmountPlanDollars,
  } of state.retirementRuntimeOccurrences) {
    const sign = STRATEGY_SIGNS[kind];
    if (sign === undefined || sourceAccountId === null) continue;
    // Amounts become cents before they are added up. This keeps the totals whole, which
    // `movements` relies on, because `BigInt` throws on a fraction.
    addAmount(cents, sourceAccountId, sign * planDollarsToLedgerCents(grossAmountPlanDollars));
  }
  for (const { accountId, amountPlanDollars } of income.exogenousStrategyDebits) {
    addAmount(cents, accountId, -planDollarsToLedgerCents(amountPlanDollars));
  }
  return movements(cents);
}

/**
 * Publishes the net totals in dollars. An account whose debits and credits cancel out, such as
 * -500 and 500 cents, is dropped. Sorting by id makes the result independent of the order in which
 * the movements were collected.
 */
const movements = (cents: ReadonlyMap<string, number>): AccountMovement[] =>
  [...cents]
    .filter(([, amount]) => amount !== 0)
    .sort(([a], [b]) => compareCodeUnits(a, b))
    .map(([accountId, amount]) => ({
      accountId,
      amount: signedLedgerCentTotalToPlanDollars(BigInt(amount)),
    }));

/**
 * How far the household's income is below the limit for a premium tax credit. 0 if it is above,
 * null if no credit was priced.
 */
function conversionHeadroom(year: number, aca: YearAcaResult | null): number | null {
  // This also covers a null `aca`, since the optional chain then gives undefined.
  if (aca?.readiness !== 'actionable') return null;
  const { federalPovertyLine, householdMagi } = aca;
  if (federalPovertyLine === null || householdMagi === null) return null;
  const { maxFplPctForCredit } = acaParametersForCoverageYear(year).params.aca;
  // The limit is a percentage of the poverty line. With a line of 15,000, a limit of 400 percent
  // and a MAGI of 50,000, the headroom is 60,000 - 50,000 = 10,000.
  return Math.max(0, (federalPovertyLine * maxFplPctForCredit) / 100 - householdMagi);
}

/**
 * Adds the cash from sold property and life insurance that arrives after the year has been funded.
 */
export function withClosingAssetCash(
  probe: OptimizerProbe,
  { legacyPropertySaleDeposited, deathBenefitPaid }: PropertyClose,
): OptimizerProbe {
  // This comes on top of the sale proceeds already in the probe, so applying the same close twice
  // would count the cash twice.
  const late = legacyPropertySaleDeposited + deathBenefitPaid;
  return { ...probe, unbucketedAssetCash: probe.unbucketedAssetCash + late };
}

/**
 * Updates the taxable fractions of withdrawals and conversions with the settled Form 8606. Only
 * years without such movements need this: in the others, the movements themselves show the
 * fraction.
 */
export function probeAfterSettlement(
  probe: OptimizerProbe,
  facts: YearOfRun,
  { ownerReplays }: AnnualIraReplay,
  { balances }: YearResult,
): OptimizerProbe {
  const fractions = new Map(
    ownerReplays.map(({ ownerPersonId, annualBasisRatio }) => {
      // The ratio is the untaxed share: 2,000 of basis in 10,000 leaves a taxable fraction of 0.8.
      // The minimum of 1 keeps an empty denominator from dividing by 0, so 0 / 0 becomes a
      // fraction of 1.
      const { numeratorMinorUnits, denominatorMinorUnits } = annualBasisRatio;
      return [ownerPersonId, 1 - numeratorMinorUnits / Math.max(1, denominatorMinorUnits)];
    }),
  );
  const { primary, annualIdKeyedBalances } = facts;
  // Averages the taxable fractions of the owners' own accounts, weighted by the balances in the
  // year's result. Null if the counted accounts hold nothing, which leaves the earlier fraction in
  // place.
  const weighted = (
    isCounted: (account: (typeof annualIdKeyedBalances)[0]['account']) => boolean,
  ) => {
    let total = 0;
    let taxable = 0;
    for (const { account } of annualIdKeyedBalances) {
      if (account.type !== 'traditional' || account.inherited || !isCounted(account)) continue;
      const balance = balances[account.id] ?? 0;
      // An owner without a replay has no settled basis to apply, so the balance counts as fully
      // taxable. The same holds below for accounts that are not IRAs.
      const ofOwner = fractions.get(account.ownerPersonId ?? primary.id) ?? 1;
      total += balance;
      taxable += balance * (account.kind === 'ira' ? ofOwner : 1);
    }
    return total > 0 ? taxable / total : null;
  };
  const ofWithdrawals = probe.incumbentTraditionalDistribution > 0 ? null : weighted(() => true);
  const ofConversions =
    probe.incumbentRothConversion > 0
      ? null
      : weighted((account) => isConvertibleThisYear(facts, account));
  // Spreading `false` adds no property, so a null keeps the fraction that the probe already has.
  return {
    ...probe,
    ...(ofWithdrawals !== null && { traditionalWithdrawalTaxableFraction: ofWithdrawals }),
    ...(ofConversions !== null && { rothConversionTaxableFraction: ofConversions }),
  };
}
