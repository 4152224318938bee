/*
 * Assembles what a year costs before it is funded: lifestyle layers, healthcare, system costs,
 * guardrails, goals and then the summary. The order matters, because the guardrails need the sum
 * of the system costs, and the goals need the guardrails' decision. Besides its result, the phase
 * writes debt balances, used benefit years, guardrail state, costs and the HSA cap into the shared
 * `RunState`. It must therefore run once per projected year: a second run would charge another
 * year of interest and payments on debts that are already reduced.
 */
import type { SpendingLayers } from '../../spendingLayers.ts';
import {
  type AnnualFederalTaxFactsResolution,
  resolveAnnualFederalTaxFacts,
} from '../healthcare/federalTaxFacts.ts';
import {
  annualHealthcareExpenses,
  type HealthcareExpenses,
  type HealthcareYear,
} from '../healthcare/healthcareExpenses.ts';
import type { AnnualCashFlowYearSitesBuffer } from '../ledger/cashFlowYearSites.ts';
import type { RunState } from '../runState.ts';
import { type SystemCosts, sumOfExpenses } from '../yearExpenses.ts';
import type { RunFacts, YearFacts } from '../yearFacts.ts';
import { abwHorizonYear } from './abwHorizon.ts';
import { ABW_DEFAULTS, abwExpectedRealReturnPct } from './abwPayment.ts';
import { annualInsurancePremiumRows, annualPropertyCarryingCosts } from './carryingCosts.ts';
import { annualDebtServiceRows } from './debtService.ts';
import { annualExpenseSummary, type ExpenseSummary } from './expenseSummary.ts';
import { annualGuardrailFundingPlan, type GuardrailFunding } from './guardrails.ts';
import { annualLifestyleLayers } from './lifestyleLayers.ts';
import { annualLongTermCarePlan } from './longTermCare.ts';
import { annualOneTimeGoalFundingPhase, type GoalOutcomeCounts } from './oneTimeGoals.ts';

export interface SpendingYear
  extends RunFacts,
    YearFacts,
    Pick<HealthcareYear, 'resolveMagiFor' | 'taxExemptInterest'> {
  /** Interest and dividends that their accounts do not reinvest. */
  readonly paidOutYield: number;
}

/** What a year costs before it is funded, and how firmly each part of it is needed. */
export interface YearSpending extends Omit<ExpenseSummary, 'expenses'> {
  /**
   * The portfolio's payment. Null if spending does not follow from the portfolio, or if nobody is
   * alive. If it is not null, the lifestyle is settled only when the year is funded.
   */
  readonly amortizedPayment: number | null;
  /**
   * The lifestyle before the guardrails hold any of it back. What is funded of it stands in
   * `guardrails`.
   */
  readonly layers: SpendingLayers;
  readonly guardrails: GuardrailFunding;
  readonly healthcareExpenses: HealthcareExpenses;
  readonly annualFederalTaxFactsResolution: AnnualFederalTaxFactsResolution;
  readonly goalOutcomeCounts: Readonly<GoalOutcomeCounts>;
}

const PART_D_WARNING =
  'An IRMAA tier with an unverified Part D surcharge was hit; Part D surcharge omitted for that tier.';

/** Turns the plan's wishes and obligations into the year's costs. */
export function annualExpenseAssemblyPhase(
  spending: SpendingYear,
  state: RunState,
  yearSites: AnnualCashFlowYearSitesBuffer | null,
): YearSpending {
  const { plan, year, anyAlive, goalScheduler } = spending;
  const { oneTimeGoals, spendingPolicy } = plan.expenses;
  const layers = lifestyleOfYear(spending, state);
  const healthcareExpenses = annualHealthcareExpenses(spending);
  if (healthcareExpenses.medicare.partDSurchargeUnverified) state.warnings.add(PART_D_WARNING);
  const systemCosts = systemCostsOfYear(spending, state, yearSites, healthcareExpenses);
  // Care that policies pay for is taken off here, and `ltcBenefit` is set to 0 in the sum below so
  // that it is not deducted a second time. A care cost of 2,500 with a benefit of 2,000 adds 500
  // to `systemRequired`.
  const netCare = systemCosts.careCost - systemCosts.ltcBenefit;
  const systemRequired = sumOfExpenses({ ...systemCosts, careCost: netCare, ltcBenefit: 0 });
  const guardrails = keepToGuardrails(spending, state, layers, systemRequired);
  // Goals are funded after the lifestyle. `remainingUpsideBudget` is what the ideal and excess
  // layers left over, so a goal that is brought forward cannot take money from them. Outcomes are
  // recorded only if there is a buffer for them.
  const goals = annualOneTimeGoalFundingPhase({
    year,
    inflFactor: spending.inflFactor,
    anyAlive,
    cutting: guardrails.cutting,
    canPullForwardGoals: guardrails.canPullForwardGoals,
    remainingUpsideBudget: guardrails.remainingUpsideBudget,
    oneTimeGoals,
    goalScheduler,
    commitGoalOutcome: yearSites ? (outcome) => yearSites.recordGoalOutcome(outcome) : undefined,
  });
  // The summary needs the full layers for the intended amounts and the funded ones for the actual
  // costs, hence both are spread in. `expenses` is split off because it goes into the run state,
  // while `bases` becomes part of the result.
  const { expenses: costs, ...bases } = annualExpenseSummary({
    ...layers,
    ...guardrails,
    ...goals,
    systemCosts,
    systemRequired,
  });

  state.expenses = costs;
  state.scalars.healthcare = systemCosts.healthcare;
  state.scalars.requiredSpendingBase = bases.requiredSpendingBase;
  state.scalars.targetSpendingBase = bases.targetSpendingBase;
  limitHsaWithdrawals(plan, state, healthcareExpenses, netCare);
  return {
    ...bases,
    amortizedPayment: spendingPolicy?.mode === 'abw' && anyAlive ? layers.targetLifestyle : null,
    layers,
    guardrails,
    healthcareExpenses,
    annualFederalTaxFactsResolution: resolveAnnualFederalTaxFacts({
      annualFederalTaxFacts: plan.annualFederalTaxFacts,
      year,
      acaContract: healthcareExpenses.acaContract,
      acaGeneralTaxCompatibilityEligible: healthcareExpenses.acaGeneralTaxCompatibilityEligible,
    }),
    goalOutcomeCounts: goals.goalOutcomeCounts,
  };
}

/**
 * Gathers the inputs of the lifestyle layers. Phases follow the age of the person in
 * `phasesAgeOf`, or else of the primary person. Yield that was paid out is added to the unassigned
 * cash, so that it counts as part of the portfolio. The amortization horizon is computed only in
 * `abw` mode; other modes get `endYear`. The named fields must stay after `...spending` to win
 * over members of the same name.
 */
function lifestyleOfYear(spending: SpendingYear, state: RunState): SpendingLayers {
  const { expenses } = spending.plan;
  const policy = expenses.spendingPolicy;
  const isAmortized = policy?.mode === 'abw';
  return annualLifestyleLayers({
    ...spending,
    expenses,
    phasesPersonAge: spending.stateOf(expenses.phasesAgeOf ?? spending.primary.id).ageAttained,
    peopleStateCount: spending.peopleStates.length,
    balances: state.balances,
    startOfYearBalances: spending.startOfYearPositionalBalances,
    portfolioCash: state.scalars.unassignedCash + spending.paidOutYield,
    abwActive: isAmortized,
    abwRealReturnPct: abwExpectedRealReturnPct(policy?.abw),
    abwTiltPct: policy?.abw?.tiltPct ?? ABW_DEFAULTS.tiltPct,
    abwHorizonYear: isAmortized ? abwHorizonYear(spending) : spending.endYear,
  });
}

/** The costs that are due whatever the household wishes for. */
function systemCostsOfYear(
  spending: SpendingYear,
  state: RunState,
  yearSites: AnnualCashFlowYearSitesBuffer | null,
  { healthcare, healthInflFactor }: HealthcareExpenses,
): SystemCosts {
  const { plan, year, startYear, stateOf } = spending;
  const { accounts, insurance, careEvents } = plan;

  let debtService = 0;
  // The rows are a finished array before the loop starts, so storing balances inside it cannot
  // change a later row. `nextBalance` is split off because the recorded row holds only the cost.
  for (const { nextBalance, ...row } of annualDebtServiceRows({
    accounts,
    balances: state.debtBalances,
    year,
  })) {
    // This opens the next year's calculation. A debt of 10,000 at 5 % with 200 paid a month costs
    // 2,400 now and is stored as 8,100. Without this write, the debt would never shrink.
    state.debtBalances.set(row.accountId, nextBalance);
    debtService += row.amount;
    yearSites?.recordDebtService(row);
  }

  let insurancePremiums = 0;
  for (const row of annualInsurancePremiumRows({ policies: insurance, resolveSubject: stateOf })) {
    insurancePremiums += row.amount;
    yearSites?.recordInsurancePremium(row);
  }

  const { careCost, ltcBenefit, benefitYearWrites, personRows } = annualLongTermCarePlan({
    careEvents,
    insurance,
    benefitYearsUsed: state.ltcBenefitYearsUsed,
    resolvePerson: stateOf,
    healthInflFactor,
    year,
    startYear,
    capturePersonRows: yearSites !== null,
  });
  // `yearsUsed` replaces the stored number, so it has to be the new total for the policy and not
  // an increment.
  for (const { policyId, yearsUsed } of benefitYearWrites) {
    state.ltcBenefitYearsUsed.set(policyId, yearsUsed);
  }
  for (const row of personRows) yearSites?.recordLongTermCare(row);

  let propertyCosts = 0;
  for (const row of annualPropertyCarryingCosts({ ...spending, accounts })) {
    propertyCosts += row.amount;
    yearSites?.recordPropertyCosts(row);
  }
  // Care cost and benefit stay separate here. The caller nets them where it needs to, and the
  // summary lists both.
  return { debtService, propertyCosts, healthcare, insurancePremiums, careCost, ltcBenefit };
}

/**
 * Cuts or raises discretionary spending as the guardrails ask, and stores their state for the next
 * year.
 */
function keepToGuardrails(
  spending: SpendingYear,
  state: RunState,
  layers: SpendingLayers,
  systemRequired: number,
): GuardrailFunding {
  const { plan, year, inflFactor, anyAlive, goalScheduler } = spending;
  const { spendingPolicy: policy, oneTimeGoals } = plan.expenses;
  const isRiskBased = policy?.mode === 'riskBasedGuardrails';
  // If the policy has neither guardrail mode, the plan funds the whole lifestyle and hands the
  // state back unchanged, so the writes below then have no effect.
  const guardrails = annualGuardrailFundingPlan({
    ...layers,
    discretionaryMultiplier: state.discretionaryMultiplier,
    startingWithdrawalRate: state.startingWithdrawalRate,
    startingRealPortfolio: state.startingRealPortfolio,
    balances: state.balances,
    year,
    inflFactor,
    anyAlive,
    guardrailsActive: isRiskBased || policy?.mode === 'withdrawalRateGuardrails',
    riskBasedGuardrails: isRiskBased,
    guardrailPolicy: policy ?? {},
    systemRequired,
    oneTimeGoals,
    // Without a scheduler no goal counts as settled, so each movable goal within its window raises
    // the highest multiplier that is allowed.
    isGoalResolved: (goalId) => goalScheduler?.isResolved(goalId) ?? false,
    startOfYearBalances: spending.startOfYearPositionalBalances,
  });
  // The multiplier moves on from its previous value each year. A starting value is set in the
  // first year that has a portfolio and is then kept; if it were not stored, each year would be
  // compared with itself and nothing would be cut or raised.
  state.discretionaryMultiplier = guardrails.discretionaryMultiplier;
  state.startingWithdrawalRate = guardrails.startingWithdrawalRate;
  state.startingRealPortfolio = guardrails.startingRealPortfolio;
  return guardrails;
}

/**
 * Sets the year's `hsaQualifiedCap`. Marketplace premiums are no medical expense that an HSA may
 * pay (IRC § 223(d)(2)(B)).
 */
function limitHsaWithdrawals(
  plan: RunFacts['plan'],
  { scalars }: RunState,
  { healthcareExcludingMarketplacePremium }: HealthcareExpenses,
  netCare: number,
): void {
  // Only care that no policy paid for counts. With 4,000 of healthcare and 500 of net care the cap
  // is 4,500; a reimbursable pool of 10,000 lifts it to 14,500 if reimbursing later is active.
  const qualified = healthcareExcludingMarketplacePremium + netCare;
  scalars.qualifiedMedicalThisYear = qualified;
  scalars.hsaQualifiedCap =
    qualified + (hsaReimburseLaterActive(plan) ? scalars.hsaReimbursablePool : 0);
}

/**
 * Both settings must be on the same HSA; two accounts with one setting each do not count. A single
 * matching account is enough to add the pool to the cap, which is kept once for the whole run
 * state.
 */
export function hsaReimburseLaterActive({ accounts }: RunFacts['plan']): boolean {
  return accounts.some(
    (account) =>
      account.type === 'hsa' &&
      account.reimburseLater === true &&
      account.withdrawalTreatment === 'capByMedicalExpenses',
  );
}
