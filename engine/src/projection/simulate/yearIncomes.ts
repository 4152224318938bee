/*
 * Brings together the money a year yields before any withdrawal is chosen: wages, yields,
 * pensions, annuities, Social Security, bond ladders, other income and property sales. One income
 * record is created first and passed from step to step, each adding cash, taxable amounts or gains
 * to it. The calculations mostly come back as rows, and the steps here write them to the run's
 * state, where later years find them. Along the way, balances change through ladder purchases and
 * pension rollovers, which are no income themselves.
 */
import { hasEnded } from '../../income/annuityIncome.ts';
import { tipsLadderAnnualCashFlows } from '../../income/bondLadderIncome.ts';
import type { GuaranteedIncomeYear } from '../../income/guaranteedIncomeYear.ts';
import { otherIncomeStreams } from '../../income/otherIncome.ts';
import {
  annualPensionAndAnnuityIncome,
  type PensionAndAnnuityIncome,
} from '../../income/pensionAndAnnuityIncome.ts';
import { pensionLumpSumRollovers } from '../../income/pensionRollovers.ts';
import { fixedAssetDispositions } from '../../income/propertySales.ts';
import {
  type RuntimeCredit,
  type RuntimeDebit,
  recordAnnualRetirementRuntimeApplication,
  recordAnnualRetirementRuntimeOccurrence,
} from '../../journal/runtimeJournal.ts';
import { lastYearAlive } from '../../model/household.ts';
import { limitGrowth } from '../../params/indexing.ts';
import {
  type SocialSecurityYearResult,
  socialSecurityYear,
} from '../../socialSecurity/socialSecurityYear.ts';
import { annualIncomeSetup, type IncomeSetup } from '../annualPass/income/incomeSetup.ts';
import type { AnnualCashFlowYearSitesBuffer } from '../annualPass/ledger/cashFlowYearSites.ts';
import { annualRebalanceToTarget } from '../annualPass/ledger/rebalancing.ts';
import type { BalanceRow } from '../annualPass/passState.ts';
import type { RunState } from '../annualPass/runState.ts';
import { annualAnnuityPurchaseApplicationPhase } from '../annualPass/savings/annuityPurchasePhase.ts';
import { tipsLadderPurchaseFunding } from '../annualPass/savings/bondLadderPurchase.ts';
import type { YearOfRun } from '../annualPass/yearFacts.ts';
import type { YearIncome } from '../annualPass/yearIncome.ts';
import { isRecentlyWidowed } from './openYearFacts.ts';

/**
 * Null if no cash flow records are wanted. Only the recording may depend on it, so that balances
 * and income come out the same with and without records.
 */
type Sites = AnnualCashFlowYearSitesBuffer | null;

export interface YearIncomes
  extends Pick<IncomeSetup, 'distributedYieldByBalanceIndex' | 'reinvestedYieldByAccountId'> {
  readonly income: YearIncome;
  readonly socialSecurity: SocialSecurityYearResult;
  readonly guaranteed: PensionAndAnnuityIncome;
}

/**
 * Collects a year's income apart from withdrawals. Also rebalances, and buys annuities and bond
 * ladders. The order of the steps is fixed, because the published journal keeps to it
 * (`testing/yearAudit.ts`).
 */
export function collectYearIncomes(facts: YearOfRun, state: RunState, sites: Sites): YearIncomes {
  const { setup, income } = setUpIncome(facts, state, sites);
  rebalance(facts, state, income, sites);
  annualAnnuityPurchaseApplicationPhase(facts, state, income, sites);
  buyLadders(facts, state, income, sites);
  rollPensionsOver(facts, state, sites);

  const guaranteed = payPensionsAndAnnuities(facts, state, income, sites);
  const socialSecurity = paySocialSecurity(facts, state, income);
  payOtherIncome(facts, income, sites);
  payLadders(facts, state, income, sites);
  sellProperty(facts, state, income, sites);

  const { incomes } = income;
  // Added up at the end, because the steps above still change the entries. Property sale proceeds
  // and ladder values are not part of the total and stay in fields of their own.
  incomes.total =
    incomes.wages +
    incomes.socialSecurity +
    incomes.pension +
    incomes.annuity +
    incomes.tipsLadder +
    incomes.recurring +
    incomes.oneTime +
    incomes.taxableYield +
    incomes.taxExemptInterest;
  return { ...setup, income, socialSecurity, guaranteed };
}

function setUpIncome(facts: YearOfRun, state: RunState, sites: Sites) {
  const setup = annualIncomeSetup(
    {
      balances: state.balances,
      allocationTrack: state.allocationTrack,
      startOfYearBalances: facts.startOfYearPositionalBalances,
      classParams: facts.classParams,
    },
    { ...facts, incomes: facts.plan.incomes },
    sites,
  );
  // `incomes` is the same object as in `setup`, not a copy, so the steps that follow fill in both.
  // The fields that start at 0 or empty belong to these later steps.
  const income: YearIncome = {
    incomes: setup.incomes,
    ordinaryIncome: setup.ordinaryIncome,
    privateRetirementOrdinary: 0,
    publicPensionOrdinary: 0,
    ladderTaxableInterest: 0,
    oneTimeGains: 0,
    rebalanceRealizedGains: 0,
    taxableYieldReinvested: setup.taxableYieldReinvested,
    propertySaleProceedsTotal: 0,
    ladderValueTotal: 0,
    wagesByPerson: setup.wagesByPerson,
    annuityContractDistributions: [],
    exogenousStrategyDebits: [],
    stateRetirementDistributions: [],
  };
  return { setup, income };
}

function rebalance(
  { year, startYear }: YearOfRun,
  state: RunState,
  income: YearIncome,
  sites: Sites,
): void {
  // Rows and balances correspond by position, so `index` addresses the balance and its allocation
  // track alike.
  for (const [index, row] of annualRebalanceToTarget(state, year, startYear).entries()) {
    if (row.kind === 'none') continue;
    const track = state.allocationTrack[index];
    // The target weights are also taken over by rows that are not a sale. Such rows realize no
    // gain and leave the cost basis alone.
    if (track) track.weights = row.targetWeights;
    if (row.kind !== 'sale') continue;
    // Only the basis changes and the balance stays, because the money moves within the account.
    // Without the new basis, the gain counted in the next statement would be taxed again at a
    // later sale.
    (state.balances[index] as BalanceRow).costBasis = row.closingCostBasis;
    income.rebalanceRealizedGains += row.realizedCapitalGainOrLoss;
    sites?.recordRebalancingGain(row.record);
  }
}

function buyLadders(facts: YearOfRun, state: RunState, income: YearIncome, sites: Sites): void {
  // Ladders bought in other years need no funding now, so their scales and the balances stay as
  // they are.
  if (!state.ladderStates.some(({ purchase }) => purchase?.year === facts.year)) return;
  // Collected first and applied after the loop, so that the ladder states are replaced in one
  // step.
  const scales = new Map<number, number>();
  for (const row of tipsLadderPurchaseFunding({ ...facts, ...state })) {
    if (row.kind === 'none') continue;
    const funding = state.balances[row.fundingIndex] as BalanceRow;
    // The closing figures are assigned and not subtracted. If several rows draw on one account,
    // the last one stands, so each has to include those before it.
    funding.balance = row.closingBalance;
    funding.costBasis = row.closingCostBasis;
    // Selling investments to pay for the ladder can realize a gain or loss. It joins the
    // rebalancing result in the same field.
    income.rebalanceRealizedGains += row.capitalGainOrLoss;
    // The debit list holds only accounts that actually paid something. A row that funded nothing
    // can still carry a warning or a scale.
    if (row.funded > 0) {
      const accountId = funding.account.id;
      income.exogenousStrategyDebits.push({ accountId, amountPlanDollars: row.funded });
    }
    if (row.warning !== null) state.warnings.add(row.warning);
    if (row.scale !== null) scales.set(row.ladderIndex, row.scale);
    sites?.recordTipsLadderPurchase(row.record);
  }
  // A ladder without a new scale keeps its old one. Because of `??`, a new scale of 0 also counts
  // and does not fall back to the old value.
  state.ladderStates = state.ladderStates.map((ladder, index) => ({
    ...ladder,
    scale: scales.get(index) ?? ladder.scale,
  }));
}

function rollPensionsOver(
  { year, plan, lifeAgeOf }: YearOfRun,
  state: RunState,
  sites: Sites,
): void {
  const { accounts, household } = plan;
  const { people } = household;
  const { balances } = state;
  // A rollover raises the balance of the receiving account and adds nothing to the year's income,
  // since the lump sum is not paid out to the person.
  for (const rollover of pensionLumpSumRollovers({ accounts, year, people, lifeAgeOf, balances })) {
    const { amount, ownerPersonId, runtime, destinationIndex, destinationAccountId } = rollover;
    const row = state.balances[destinationIndex] as BalanceRow;
    // Read before the deposit, because the journal entry below needs both sides. A rollover of
    // 20,000 into a balance of 50,000 is entered as 50,000 before and 70,000 after.
    const balanceBefore = row.balance;
    row.balance += amount;
    sites?.recordPensionRollover(rollover.record);
    // The money has arrived by now in any case. Null only means that the retirement journal gets
    // no entry.
    if (runtime === null) continue;
    const { producerOccurrenceKey } = runtime;
    recordAnnualRetirementRuntimeOccurrence(state, {
      producerOccurrenceKey,
      kind: 'rolloverInflow',
      grossAmountPlanDollars: amount,
      ownerPersonId,
      sourceAccountId: destinationAccountId,
      executionDate: null,
      executionSequence: null,
      movementAuthorityId: null,
    });
    // The inflow itself is journaled for each rollover with runtime facts, but a credit is entered
    // only if the money goes into an aggregated IRA. The shared `producerOccurrenceKey` ties the
    // two entries together.
    if (!runtime.creditsAggregatedIra) continue;
    recordAnnualRetirementRuntimeApplication<RuntimeCredit>(state, {
      applicationKind: 'credit',
      producerOccurrenceKey,
      simulatorPhase: 'pensionLumpSumRollover',
      ownerPersonId,
      sourceAccountId: destinationAccountId,
      balanceIndex: destinationIndex,
      sourceBalanceBeforePlanDollars: balanceBefore,
      creditedAmountPlanDollars: amount,
      sourceBalanceAfterPlanDollars: row.balance,
    });
  }
}

function payPensionsAndAnnuities(
  facts: YearOfRun,
  state: RunState,
  income: YearIncome,
  sites: Sites,
): PensionAndAnnuityIncome {
  const { accounts, household } = facts.plan;
  // Opens with the income collected so far, but with pension and annuity income at 0, so these two
  // come back as the year's own amounts. The maps are those of the run's state and not copies.
  const incomeYear = {
    ...facts,
    accounts,
    people: household.people,
    annuityContractValue: state.annuityContractValue,
    annuityExclusionState: state.annuityExclusionState,
    annuityInvestmentInContract: state.annuityInvestmentInContract,
    opening: { ...income, annuityIncome: 0, pensionIncome: 0 },
    recordCashFlow: sites !== null,
  };
  // Has to come before the payments are computed. It deletes from the same map that `incomeYear`
  // refers to, so the calculation no longer sees the values of ended contracts.
  forgetEndedAnnuities(incomeYear, state);
  const guaranteed = annualPensionAndAnnuityIncome(incomeYear);
  income.incomes.pension = guaranteed.pensionIncome;
  income.incomes.annuity = guaranteed.annuityIncome;
  // Assigned and not added, because the calculation started from the ordinary income in `opening`.
  // Adding it would count wages and yields twice.
  income.ordinaryIncome = guaranteed.ordinaryIncome;
  income.privateRetirementOrdinary = guaranteed.privateRetirementOrdinary;
  income.publicPensionOrdinary = guaranteed.publicPensionOrdinary;
  income.stateRetirementDistributions.push(...guaranteed.stateRetirementDistributionFacts);
  for (const row of guaranteed.rows) {
    if (row.kind === 'pension') {
      if (row.record) sites?.recordPension(row.record);
      continue;
    }
    if (row.record) sites?.recordAnnuityPayment(row.record);
    const { exclusionStateWrite: write, contractDistribution: paid } = row;
    // The exclusion state is written before the check below, since an annuity can have used up
    // part of its exclusion without a distribution from a contract value.
    if (write) state.annuityExclusionState.set(write.accountId, write.value);
    if (paid === null) continue;
    // Stores what is left in the contract after this payment, from which next year's calculation
    // starts. The occurrence is journaled before the debit that applies it.
    state.annuityContractValue.set(paid.annuityAccountId, paid.contractValueAfter);
    recordAnnualRetirementRuntimeOccurrence(state, paid.occurrence);
    recordAnnualRetirementRuntimeApplication<RuntimeDebit>(state, paid.application);
    income.annuityContractDistributions.push(paid);
  }
  return guaranteed;
}

/**
 * Removes the contract values of annuities that have ended: what an IRA paid for them and did not
 * get back is no longer IRA money.
 */
function forgetEndedAnnuities(
  incomeYear: GuaranteedIncomeYear,
  { annuityContractValue }: RunState,
): void {
  for (const account of incomeYear.accounts) {
    // Annuities without a stored contract value have nothing to forget, so only the others are
    // checked for their end.
    if (account.type !== 'annuity' || !annuityContractValue.has(account.id)) continue;
    if (hasEnded(account, incomeYear)) annuityContractValue.delete(account.id);
  }
}

function paySocialSecurity(
  facts: YearOfRun,
  state: RunState,
  income: YearIncome,
): SocialSecurityYearResult {
  const { incomes, household, assumptions } = facts.plan;
  const { ssCola, ssHaircut } = assumptions;
  // A fixed adjustment of 2 percent gives 1.02 squared, or 1.0404, two years after the start;
  // otherwise benefits follow inflation. A cut of 20 percent gives a factor of 0.8, beginning with
  // `fromYear` itself, and 1 in the years before.
  const benefits = socialSecurityYear({
    ...facts,
    incomes,
    people: household.people,
    ssColaFactor:
      ssCola.mode === 'fixed'
        ? (1 + ssCola.annualPct / 100) ** (facts.year - facts.startYear)
        : facts.inflFactor,
    ssHaircutFactor:
      ssHaircut !== null && facts.year >= ssHaircut.fromYear ? 1 - ssHaircut.cutPct / 100 : 1,
    wagesByPerson: income.wagesByPerson,
    withheldMonthsByPerson: state.withheldMonthsByPerson,
    withheldSurvivorMonthsBySource: state.withheldSurvivorMonthsBySource,
    withheldSpouseMonthsBySource: state.withheldSpouseMonthsBySource,
    // Growth of Social Security's own limits. They are not published at the same time as the limits
    // for savings.
    limitGrowth: limitGrowth(facts.year, facts.inflFactorFrom),
  });
  // Only the cash is entered. Ordinary income stays as it is, because the taxable part of benefits
  // depends on the year's other income, which is not complete yet.
  income.incomes.socialSecurity = benefits.socialSecurity;
  // The values written here replace the stored ones, so each has to be the new state and not just
  // this year's change. They are kept by person, or by source for survivor and spouse benefits,
  // and are passed in again next year.
  for (const { personId, value } of benefits.withheldMonthWrites) {
    state.withheldMonthsByPerson.set(personId, value);
  }
  for (const { sourceKey, value } of benefits.withheldSurvivorMonthWrites) {
    state.withheldSurvivorMonthsBySource.set(sourceKey, value);
  }
  for (const { sourceKey, value } of benefits.withheldSpouseMonthWrites) {
    state.withheldSpouseMonthsBySource.set(sourceKey, value);
  }
  for (const warning of benefits.warnings) state.warnings.add(warning);
  return benefits;
}

function payOtherIncome(facts: YearOfRun, income: YearIncome, sites: Sites): void {
  for (const row of otherIncomeStreams({ ...facts, incomes: facts.plan.incomes })) {
    // `kind` names the field of `incomes` that receives the cash. The tax treatment is separate:
    // an amount that is neither ordinary income nor a capital gain raises the cash alone.
    income.incomes[row.kind] += row.amount;
    if (row.taxTreatment === 'ordinary') income.ordinaryIncome += row.amount;
    if (row.taxTreatment === 'capitalGain') income.oneTimeGains += row.amount;
    if (row.kind === 'recurring') sites?.recordRecurringIncome(row.record);
    else sites?.recordOneTimeIncome(row.record);
  }
}

function payLadders(facts: YearOfRun, state: RunState, income: YearIncome, sites: Sites): void {
  if (state.ladderStates.length === 0) return;
  // The last year alive is that of the longest-living person. If one lives until 2050 and the
  // other until 2056, the ladders are calculated with 2056.
  const flows = tipsLadderAnnualCashFlows({
    ...facts,
    ladderStates: state.ladderStates,
    ladderLastAliveYear: Math.max(...facts.plan.household.people.map(lastYearAlive)),
  });
  for (const flow of flows) {
    if (flow.kind === 'none') continue;
    // Added before the check for a cash flow, so that a ladder which pays nothing this year still
    // counts with its value.
    income.ladderValueTotal += flow.ladderValue;
    if (flow.kind !== 'flow') continue;
    income.incomes.tipsLadder += flow.cash;
    // The taxable amount is independent of the cash and can differ from it. It goes into ordinary
    // income and is also kept separately as ladder interest.
    income.ordinaryIncome += flow.taxable;
    income.ladderTaxableInterest += flow.taxable;
    sites?.recordTipsLadderCash(flow.record);
  }
}

/** Sells property with a known cost basis. All other sales are settled at the end of the year. */
function sellProperty(facts: YearOfRun, state: RunState, income: YearIncome, sites: Sites): void {
  // IRC § 121(b)(4): a surviving spouse who sells the home within two years has the couple's
  // exclusion.
  const hasCouplesExclusion = isRecentlyWidowed(facts, facts.year, facts.aliveCount);
  // The couple's filing status is passed only to this calculation. The status of the year stays
  // the same for everything else.
  const sales = fixedAssetDispositions({
    ...facts,
    accounts: facts.plan.accounts,
    propertyValues: state.propertyValues,
    hecmStates: state.hecmStates,
    filingStatus: hasCouplesExclusion ? 'marriedFilingJointly' : facts.taxFilingStatusForYear,
  });
  for (const sale of sales) {
    // A single sale can yield both kinds of gain, which are taxed differently and so go to
    // separate totals.
    income.ordinaryIncome += sale.ordinaryGain;
    income.oneTimeGains += sale.capitalGain;
    // The cash that remains after a reverse mortgage on the property has been repaid. It is
    // separate from the gains, which can be smaller or larger.
    income.propertySaleProceedsTotal += sale.netProceedsAfterHecm;
    // The sale ends the loan. If its state stayed, later years would still find a loan on a
    // property that is gone.
    if (sale.closesHecmForAccountId !== null) state.hecmStates.delete(sale.closesHecmForAccountId);
    sites?.recordPropertySaleProceeds(sale.record);
  }
}
