/*
 * Turns the working data of a simulated year into the flat `YearResult` that is published.
 * `annualYearResultAssembly` runs once the year is closed: it reads the phases' outputs and the
 * run's state, takes a snapshot of the balances, and copies or sums the figures. Two helpers add
 * the members that only some years have, and two others work out the withdrawals by category and
 * the shortfall by layer. The balances and several totals are read from `state` as it stands, so
 * the call has to come before the next year changes it.
 */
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

/**
 * Builds the result of a closed year. Members that every year has come first, because members that
 * follow a spread are slow to add.
 */
export function annualYearResultAssembly(
  closing: YearToClose,
  closed: ClosedYear,
  settlement: ActionSettlement | null,
  state: RunState,
): YearResult {
  const { half, forced, conversions, character } = closing;
  const { facts, income, spending, savings, socialSecurity, guaranteed } = half;
  const { evaluation, federal, growth } = closed;
  const { plan, year } = facts;
  const { incomes } = income;
  const { medicare } = spending.healthcareExpenses;
  // The result holds this very object and not a copy, so changing it in place afterwards would
  // change the published year too.
  const { expenses } = state;
  // The balances, the investable total, the loan total and the net worth all come from this one
  // snapshot, which keeps them consistent with each other. The ladders' value is passed in because
  // it comes from the income phase.
  const snapshot = annualSnapshot(state, facts.annualIdKeyedBalances, income.ladderValueTotal);
  // `legacyQcdCharacterizations` follows the spread, so the list from `giftDraws` is the one that
  // counts.
  const journal = annualRuntimeJournalCapturePhase(
    plan.id,
    year,
    { ...forced.gifts, legacyQcdCharacterizations: forced.giftDraws.legacyQcdCharacterizations },
    state,
  );
  const entities = publishedEntityFacts(
    plan.accounts,
    facts.primary.id,
    closed.assumedRothBasis,
    character.form8606Consequential,
  );
  const shortfall = layeredShortfall(half.spending, closed, state);
  // The tax, the penalties and the use of losses come from `evaluation`, whereas `magi`, `amt` and
  // `ltcgZeroHeadroom` below come from the separate federal return in `federal`. With another tax
  // calculator in the plan, `amt` is therefore not necessarily a part of `tax`.
  const { tax, penalties, netting } = evaluation;
  // Issues from the opening of the year and from its close are joined, and a single one makes the
  // status `incomplete`.
  const issues = [...half.hecmOpeningIssues, ...closed.property.hecmIssues];
  // `netPortfolioNeed` is cut off at zero. Expenses of 60,000 and tax of 8,000 against an income
  // of 50,000 leave a need of 18,000, while an income of 70,000 gives 0 and not -2,000. The sum in
  // `realizedGains` has no such floor, because named withdrawals can contribute a loss.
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
    ownedRothIraPoolActivity: entities.ownedRothIraPoolActivity,
    employerRothAccountActivity: entities.employerRothAccountActivity,
    ownedTraditionalIraAggregateActivity: entities.ownedTraditionalIraAggregateActivity,
    qualifiedAnnuityPayments: guaranteed.qualifiedAnnuityPayments,
    socialSecurityStreams: socialSecurity.socialSecurityStreams,
    employerMatch: savings.employerMatch,
    rmd: forced.rmds.total,
    rmdShortfallExciseTax: forced.rmdShortfallExciseTax,
    rmdShortfallExciseDetails: forced.rmdShortfallExciseResults,
    sepp: forced.sepps.total,
    inheritedDistribution: forced.inherited.total,
    inheritedTraditionalDistribution: forced.inherited.ordinaryIncome,
    qcd: forced.qcd,
    rothConversion: conversions.totalRothConversion,
    retirementRuntimeSource: journal.retirementRuntimeSource,
    retirementRuntimeApplicationSource: journal.retirementRuntimeApplicationSource,
    ownedNonRothIraPostGrowthSource: growth.ownedNonRothIraPostGrowthSource,
    penalties,
    magi: federal.magi,
    medicarePremiums: medicare.premiums,
    irmaaSurcharge: medicare.irmaaSurcharge,
    irmaaTier: medicare.irmaaTier,
    irmaaLookbackMagi: medicare.lookback.magi,
    irmaaLookbackMagiSource: medicare.lookback.source,
    irmaaLookbackMagiYear: medicare.lookback.year,
    irmaaNextTierThreshold: medicare.nextTierThreshold,
    advisoryFederalTax: { input: federal.input, detail: federal.detail },
    amt: federal.detail.alternativeMinimumTax,
    ltcgZeroHeadroom: federal.detail.zeroRateLtcgHeadroom,
    ssEarningsTestWithheld: socialSecurity.ssEarningsTestWithheld,
    ssdiPaid: socialSecurity.ssdiPaid,
    tax,
    hecmComputation: { status: issues.length > 0 ? 'incomplete' : 'complete', issues },
    taxComputation: closed.taxComputation,
    acceptedTaxInput: evaluation.taxInput,
    withdrawals: reportedWithdrawals(closed, forced),
    realizedGains:
      evaluation.withdrawalPlan.realizedGains +
      income.rebalanceRealizedGains +
      forced.byName.withdrawn.capitalGainOrLoss,
    taxableYield: incomes.taxableYield,
    taxExemptInterest: federal.input.taxExemptInterest ?? 0,
    capitalLossUsedAgainstGains: netting.usedAgainstGains,
    capitalLossUsedAgainstOrdinary: netting.usedAgainstOrdinary,
    capitalLossCarryforwardRemaining: netting.remaining,
    surplusInvested: closed.surplus,
    shortfall: closed.shortfallAfterHecm,
    requiredShortfall: shortfall.requiredShortfall,
    targetShortfall: shortfall.targetShortfall,
    idealShortfall: shortfall.idealShortfall,
    excessShortfall: shortfall.excessShortfall,
    guardrailAction: spending.guardrails.guardrailAction,
    flexibleGoals: spending.goalOutcomeCounts,
    balances: snapshot.balanceRecord,
    investableTotal: snapshot.investableTotal,
    insuranceCashValue: snapshot.insuranceCashValueTotal,
    ladderValue: income.ladderValueTotal,
    deathBenefit: closed.property.deathBenefitPaid,
    hecmDraw: closed.hecmDraw,
    hecmLoanBalance: snapshot.hecmLoanTotal,
    netWorth: snapshot.netWorth,
    netPortfolioNeed: Math.max(0, expenses.total + tax + penalties - incomes.total),
    unassignedCash: state.scalars.unassignedCash,
    ...membersOfSomeYears(closing, closed, state),
    ...actionMembers(forced, settlement),
  };
}

function membersOfSomeYears(
  { half, forced, conversions, capture }: YearToClose,
  closed: ClosedYear,
  state: RunState,
): Partial<YearResult> {
  const { electionYearOwnerRmdObligations } = forced.inherited;
  // Spreading false, null or undefined adds no member, so what does not apply is absent instead of
  // being present as undefined. The test for `inheritedAccounts` is whether the year has inherited
  // classes, not whether the list has entries. A cash flow needs both `capture` and the year's
  // sites. The owner treatments are copied from the run's map into new rows, which later changes
  // to the map do not reach.
  return {
    ...(electionYearOwnerRmdObligations.length > 0 && { electionYearOwnerRmdObligations }),
    ...(half.facts.inheritedClasses.size > 0 && { inheritedAccounts: closed.inheritedAccounts }),
    ...(conversions.allocation && {
      aggregateRothConversionAllocationBalances: conversions.allocation.balances,
      aggregateRothConversionAllocationDesired: conversions.allocation.desired,
    }),
    ...(closed.aca && { aca: closed.aca }),
    ...(closed.spousalElections.length > 0 && {
      spousalElectionAtYearEnd: closed.spousalElections,
    }),
    ...(state.ownerTreatmentRouting.size > 0 && {
      spousalOwnerTreatment: Array.from(
        state.ownerTreatmentRouting,
        ([accountId, ownerTreatment]) => ({ accountId, ownerTreatment }),
      ),
    }),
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
  };
}

/** The members of the result that contain the outcomes of the year's planned actions. */
function actionMembers(
  { byName }: ForcedDistributions,
  settlement: ActionSettlement | null,
): Partial<YearResult> {
  // Both the actions' results and their settlement are needed. If either is null, nothing is
  // published about actions, not even the part that exists.
  if (byName.results === null || settlement === null) return {};
  const { withdrawals, conversions, gifts, prerequisites } = byName.results;
  const { publication, linkedGroups } = settlement;
  // Each kind of action is published on its own, so a year with conversions but no gifts has no
  // gift members. Of the prerequisites, only the evidence is passed on.
  return {
    ...(withdrawals && { retirementActionExecution: withdrawals }),
    ...(publication && { retirementActionPublication: publication }),
    ...(linkedGroups && { conversionLinkedWithdrawalGroupExecution: linkedGroups }),
    ...(conversions && { rothConversionActionExecution: conversions }),
    ...(prerequisites && { qcdActionPrerequisites: prerequisites.evidence }),
    ...(gifts && { qcdActionExecution: gifts }),
  };
}

/**
 * The year's withdrawals, whether spending asked for them or not. Gifts out of IRAs are included
 * only as far as they were paid out of required distributions.
 */
function reportedWithdrawals(
  { evaluation, unassignedCashSpent }: ClosedYear,
  forced: ForcedDistributions,
): WithdrawalsByCategory {
  // Inherited distributions arrive as one total, so the Roth part is moved out of `traditional`
  // and into `roth`. If spending takes 5,000 from traditional accounts, required distributions are
  // 20,000, and 12,000 is inherited with 2,000 of it from Roth, then `traditional` is 35,000,
  // `roth` is 2,000 and `total` is 37,000. Named withdrawals enter the categories as three parts
  // but the total as `proceeds`, so a new kind of proceeds has to be added to a category as well,
  // or the sums drift apart.
  const needed = evaluation.withdrawalPlan.byCategory;
  return {
    cash: needed.cash + forced.byName.withdrawn.cash + unassignedCashSpent,
    taxable:
      needed.taxable +
      forced.byName.withdrawn.equityCompensation +
      forced.byName.withdrawn.taxableProceeds,
    traditional:
      needed.traditional +
      forced.rmds.total +
      forced.sepps.total +
      forced.inherited.total -
      forced.inherited.fromRoth,
    roth: needed.roth + forced.inherited.fromRoth,
    hsa: needed.hsa,
    total:
      needed.total +
      forced.rmds.total +
      forced.sepps.total +
      forced.inherited.total +
      forced.byName.withdrawn.proceeds +
      unassignedCashSpent,
  };
}

/** The year's shortfall by layer of spending, including goals that were given up. */
function layeredShortfall(
  spending: YearToClose['half']['spending'],
  { shortfallAfterHecm }: ClosedYear,
  { expenses, scalars }: RunState,
): LayeredShortfall {
  // The layers passed here leave out the goals that were given up. Those are added separately
  // below and would count twice if they were part of these amounts. The required and target layers
  // come from the run's state, the other two from the spending phase.
  const missing = attributeShortfall({
    requiredSpending: scalars.requiredSpendingBase,
    targetSpending: scalars.targetSpendingBase,
    idealSpending: spending.idealSpendingBase,
    excessSpending: spending.excessSpendingBase,
    fundedSpending: expenses.total,
    withdrawalShortfall: shortfallAfterHecm,
  });
  // The layers in `expenses` include the goals that were given up. The members that end in `Base`
  // do not.
  const skipped = {
    required: expenses.requiredSpending - scalars.requiredSpendingBase,
    target: expenses.targetSpending - scalars.targetSpendingBase,
    ideal: expenses.idealSpending - spending.idealSpendingBase,
    excess: expenses.excessSpending - spending.excessSpendingBase,
  };
  // A layer lacks what could not be paid plus what was given up. If the target layer is 12,000 in
  // `expenses` and 9,000 without the goals given up, 3,000 was skipped; with another 1,000 unpaid,
  // its shortfall is 4,000.
  return {
    requiredShortfall: missing.requiredShortfall + skipped.required,
    targetShortfall: missing.targetShortfall + skipped.target,
    idealShortfall: missing.idealShortfall + skipped.ideal,
    excessShortfall: missing.excessShortfall + skipped.excess,
  };
}
