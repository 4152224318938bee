import type { ForcedDistributions } from './annualPass/forcedDistributions/forcedDistributions.ts';
import type { ActionSettlement } from './annualPass/namedActions/settlement.ts';
import type { RunState } from './annualPass/runState.ts';
import type { WithdrawalsByCategory } from './annualPass/withdrawals/withdrawalPlan.ts';
import { annualRuntimeJournalCapturePhase } from './annualPass/yearEnd/runtimeJournalCapture.ts';
import { annualSnapshot } from './annualPass/yearEnd/yearSnapshot.ts';
import { assembleYearCashFlow } from './cashFlow/assembleYearCashFlow.ts';
import { publishedEntityFacts } from './publishedEntityFacts.ts';
import type { ClosedYear } from './simulate/closeYear.ts';
import type { YearToClose } from './simulate/yearToClose.ts';
import { attributeShortfall, type LayeredShortfall } from './spendingLayers.ts';
import type { YearResult } from './yearResult.ts';

/** Writes a closed year down. */
export function annualYearResultAssembly(
  { half, forced, conversions, character, capture }: YearToClose,
  closed: ClosedYear,
  settlement: ActionSettlement | null,
  state: RunState,
): YearResult {
  const { facts, income, spending, savings, socialSecurity, guaranteed } = half;
  const { evaluation, federal, growth } = closed;
  const { plan, year } = facts;
  const { incomes } = income;
  const { healthcareExpenses: health } = spending;
  const { expenses } = state;
  const snapshot = annualSnapshot({
    ...state,
    publishedBalances: facts.annualIdKeyedBalances,
    unassignedCash: state.scalars.unassignedCash,
  });
  const journal = annualRuntimeJournalCapturePhase(plan.id, year, forced, state);
  const shortfall = layeredShortfall(half.spending, closed, state);
  const { tax, penalties, netting } = evaluation;
  const issues = [...half.hecmOpeningIssues, ...closed.property.hecmIssues];
  return {
    year,
    inflationScale: facts.inflFactor,
    people: facts.peopleStates.map(({ personId, ageAttained, alive }) => ({
      personId,
      ageAttained,
      alive,
    })),
    filingStatus: facts.filingStatusForYear,
    incomes,
    expenses,
    contributions: savings.contributions,
    ownedNonRothIraContributions: savings.ownedNonRothIraContributions,
    ownedNonRothIraBalancesBeforeGrowth: growth.ownedNonRothIraBalancesBeforeGrowth,
    ownedNonRothIraPhysicalBalancesBeforeGrowth: growth.ownedNonRothIraPhysicalBalancesBeforeGrowth,
    ownedNonRothIraPhysicalOpeningBalances: growth.ownedNonRothIraPhysicalOpeningBalances,
    ...publishedEntityFacts(
      plan.accounts,
      facts.primary.id,
      closed.assumedRothBasis,
      character.form8606Consequential,
    ),
    qualifiedAnnuityPayments: guaranteed.qualifiedAnnuityPayments,
    socialSecurityStreams: socialSecurity.socialSecurityStreams,
    employerMatch: savings.employerMatch,
    rmd: forced.rmdTotal,
    ...(forced.electionYearOwnerRmdObligations.length > 0 && {
      electionYearOwnerRmdObligations: forced.electionYearOwnerRmdObligations,
    }),
    rmdShortfallExciseTax: forced.rmdShortfallExciseTax,
    rmdShortfallExciseDetails: forced.rmdShortfallExciseResults,
    sepp: forced.seppTotal,
    inheritedDistribution: forced.inheritedTotal,
    inheritedTraditionalDistribution: forced.inheritedOrdinaryIncome,
    ...(facts.inheritedClasses.size > 0 && { inheritedAccounts: closed.inheritedAccounts }),
    qcd: forced.qcd,
    rothConversion: conversions.totalRothConversion,
    ...(conversions.allocation && {
      aggregateRothConversionAllocationBalances: conversions.allocation.balances,
      aggregateRothConversionAllocationDesired: conversions.allocation.desired,
    }),
    ...journal,
    ownedNonRothIraPostGrowthSource: growth.ownedNonRothIraPostGrowthSource,
    ...actionMembers(forced, settlement),
    penalties,
    magi: federal.magi,
    ...(closed.aca && { aca: closed.aca }),
    medicarePremiums: health.medicarePremiums,
    irmaaSurcharge: health.irmaaSurcharge,
    irmaaTier: health.irmaaTier,
    irmaaLookbackMagi: health.irmaaMagi,
    irmaaLookbackMagiSource: health.irmaaLookbackMagiSource,
    irmaaLookbackMagiYear: health.irmaaLookbackMagiYear,
    irmaaNextTierThreshold: health.irmaaNextTierThreshold,
    advisoryFederalTax: { input: federal.input, detail: federal.detail },
    amt: federal.detail.alternativeMinimumTax,
    ltcgZeroHeadroom: federal.detail.zeroRateLtcgHeadroom,
    ssEarningsTestWithheld: socialSecurity.ssEarningsTestWithheld,
    ssdiPaid: socialSecurity.ssdiPaid,
    tax,
    ...(closed.spousalElections.length > 0 && {
      spousalElectionAtYearEnd: closed.spousalElections,
    }),
    ...(state.ownerTreatmentRouting.size > 0 && {
      spousalOwnerTreatment: Array.from(
        state.ownerTreatmentRouting,
        ([accountId, ownerTreatment]) => ({ accountId, ownerTreatment }),
      ),
    }),
    hecmComputation: { status: issues.length > 0 ? 'incomplete' : 'complete', issues },
    taxComputation: closed.taxComputation,
    acceptedTaxInput: evaluation.taxInput,
    withdrawals: reportedWithdrawals(closed, forced),
    realizedGains:
      evaluation.withdrawalPlan.realizedGains +
      income.rebalanceRealizedGains +
      forced.retirementActionCapitalGainOrLoss,
    taxableYield: incomes.taxableYield,
    taxExemptInterest: federal.input.taxExemptInterest ?? 0,
    capitalLossUsedAgainstGains: netting.usedAgainstGains,
    capitalLossUsedAgainstOrdinary: netting.usedAgainstOrdinary,
    capitalLossCarryforwardRemaining: netting.remaining,
    surplusInvested: closed.surplus,
    shortfall: closed.shortfallAfterHecm,
    ...shortfall,
    guardrailAction: spending.guardrailAction,
    flexibleGoals: spending.goalOutcomeCounts,
    balances: snapshot.balanceRecord,
    investableTotal: snapshot.investableTotal,
    insuranceCashValue: snapshot.insuranceCashValueTotal,
    ladderValue: income.ladderValueTotal,
    deathBenefit: closed.property.deathBenefitPaid,
    hecmDraw: closed.hecmDraw,
    hecmLoanBalance: snapshot.hecmLoanTotal,
    netWorth:
      snapshot.investableTotal +
      snapshot.propertyTotal -
      snapshot.debtTotal +
      snapshot.insuranceCashValueTotal +
      income.ladderValueTotal -
      snapshot.hecmEffectiveDebt,
    ...(capture &&
      half.yearSites && {
        cashFlow: assembleYearCashFlow({
          half,
          forced,
          closed,
          state,
          capture,
          sites: half.yearSites,
        }),
      }),
    netPortfolioNeed: Math.max(0, expenses.total + tax + penalties - incomes.total),
    unassignedCash: snapshot.unassignedCash,
  };
}

/** What became of the year's planned actions. */
function actionMembers(
  { namedActions }: ForcedDistributions,
  settlement: ActionSettlement | null,
): Partial<YearResult> {
  if (namedActions === null || settlement === null) return {};
  const { withdrawals, conversions, gifts, prerequisites } = namedActions;
  const { publication, linkedGroups } = settlement;
  return {
    ...(withdrawals && { retirementActionExecution: withdrawals }),
    ...(publication && { retirementActionPublication: publication }),
    ...(linkedGroups && { conversionLinkedWithdrawalGroupExecution: linkedGroups }),
    ...(conversions && { rothConversionActionExecution: conversions }),
    ...(prerequisites && { qcdActionPrerequisites: prerequisites.evidence }),
    ...(gifts && { qcdActionExecution: gifts }),
  };
}

/** All that left the portfolio, whether spending asked for it or not. */
function reportedWithdrawals(
  { evaluation, unassignedCashSpent }: ClosedYear,
  forced: ForcedDistributions,
): WithdrawalsByCategory {
  const needed = evaluation.withdrawalPlan.byCategory;
  return {
    cash: needed.cash + forced.retirementActionCash + unassignedCashSpent,
    taxable:
      needed.taxable +
      forced.retirementActionEquityCompensation +
      forced.retirementActionTaxableProceeds,
    traditional:
      needed.traditional +
      forced.rmdTotal +
      forced.seppTotal +
      forced.inheritedTotal -
      forced.inheritedRothForced,
    roth: needed.roth + forced.inheritedRothForced,
    hsa: needed.hsa,
    total:
      needed.total +
      forced.rmdTotal +
      forced.seppTotal +
      forced.inheritedTotal +
      forced.retirementActionProceeds +
      unassignedCashSpent,
  };
}

/** With the goals that were given up. */
function layeredShortfall(
  spending: YearToClose['half']['spending'],
  { shortfallAfterHecm }: ClosedYear,
  { expenses, scalars }: RunState,
): LayeredShortfall {
  const missing = attributeShortfall({
    requiredSpending: scalars.requiredSpendingBase,
    targetSpending: scalars.targetSpendingBase,
    idealSpending: spending.idealSpendingBase,
    excessSpending: spending.excessSpendingBase,
    fundedSpending: expenses.total,
    withdrawalShortfall: shortfallAfterHecm,
  });
  // The expenses tell what was wished for, the bases what was to be funded.
  const skipped = {
    required: expenses.requiredSpending - scalars.requiredSpendingBase,
    target: expenses.targetSpending - scalars.targetSpendingBase,
    ideal: expenses.idealSpending - spending.idealSpendingBase,
    excess: expenses.excessSpending - spending.excessSpendingBase,
  };
  return {
    requiredShortfall: missing.requiredShortfall + skipped.required,
    targetShortfall: missing.targetShortfall + skipped.target,
    idealShortfall: missing.idealShortfall + skipped.ideal,
    excessShortfall: missing.excessShortfall + skipped.excess,
  };
}
