/*
 * Carries out the annuity purchases that fall in a year, in the order of the plan's accounts. For
 * each one it asks for a funding plan, then writes the result to the balance row, the run's state
 * and the year's income, so that the next purchase is planned on the reduced balance. Money from a
 * traditional account is also entered in the retirement journal. If an owned IRA paid, the
 * annuity's contract value rises too, and its credit is held back until the loop is over.
 */
import { isNeverBought } from '../../../income/annuityIncome.ts';
import {
  type AnnuityContractPremiumCredit,
  type RuntimeDebit,
  recordAccountMovement,
  recordAnnualRetirementRuntimeApplication,
} from '../../../journal/runtimeJournal.ts';
import { isAggregatedIra } from '../../../model/aggregatedIra.ts';
import type { AnnualCashFlowYearSitesBuffer } from '../ledger/cashFlowYearSites.ts';
import type { BalanceRow } from '../passState.ts';
import type { RunState } from '../runState.ts';
import type { YearOfRun } from '../yearFacts.ts';
import type { YearIncome } from '../yearIncome.ts';
import { annualAnnuityPurchaseFunding } from './annuityPurchase.ts';

/**
 * Kept without its ordinal, because a credit waits in a list while later debits are still being
 * recorded.
 */
type PremiumCredit = Omit<AnnuityContractPremiumCredit, 'mutationOrdinal'>;

/**
 * Buys the year's annuities one after the other. Each can use what the ones before it left in its
 * funding account.
 */
export function annualAnnuityPurchaseApplicationPhase(
  { plan, year, annualIdKeyedBalances, personById, pack, limitGrowth, lifeAgeOf }: YearOfRun,
  state: RunState,
  income: Pick<YearIncome, 'rebalanceRealizedGains' | 'exogenousStrategyDebits'>,
  yearSites: AnnualCashFlowYearSitesBuffer | null,
): void {
  const credits: PremiumCredit[] = [];
  const { people } = plan.household;
  // The published cap is raised by the year's growth: 210,000 at a factor of 1.1 allows 231,000.
  const cap = { year, qlacPremiumCap: pack.annuities.qlacPremiumCap * limitGrowth };
  for (const annuity of plan.accounts) {
    if (annuity.type !== 'annuity' || annuity.purchase?.year !== year) continue;
    if (isNeverBought(annuity, { people, lifeAgeOf })) continue;
    const { purchase } = annuity;
    const row = annualIdKeyedBalances.find(
      ({ account }) => account.id === purchase.fundingAccountId,
    );
    // Without a funding account in the balances the purchase is dropped, with no warning and no
    // entry in the state.
    if (row === undefined) continue;
    const owner = personById.get(annuity.ownerPersonId ?? '');
    // The owner may be undefined here. The plan accepts that for an annuity that is not qualified
    // and throws for a qualified one.
    const funding = annualAnnuityPurchaseFunding({ ...annuity, purchase }, owner, row, cap);
    const { funded, capitalGainOrLoss } = funding.record;

    for (const warning of funding.warnings) state.warnings.add(warning);
    // Has to be read before the row is overwritten, since the journal entry needs the balance on
    // both sides of the debit.
    const balanceBefore = row.balance;
    income.rebalanceRealizedGains += capitalGainOrLoss;
    // Null means that nothing was sold, and the row keeps its basis.
    if (funding.closingCostBasis !== null) row.costBasis = funding.closingCostBasis;
    row.balance = funding.closingBalance;
    yearSites?.recordAnnuityPurchase(funding.record);
    const invested = state.annuityInvestmentInContract.get(annuity.id) ?? 0;
    state.annuityInvestmentInContract.set(annuity.id, invested + funded);
    // A purchase that got no money has by now left its warnings, its record for the year and an
    // investment entry, but it makes no debit and no journal entry.
    if (funded <= 0) continue;

    income.exogenousStrategyDebits.push({ accountId: row.account.id, amountPlanDollars: funded });
    // The row already holds the closing balance, which the function records as the balance after
    // the debit.
    const credit = recordFunding(state, annuity.id, row, balanceBefore, funded);
    if (credit !== null) credits.push(credit);
  }
  // Recorded last, because the published journal has the debits for all purchases before the
  // credits.
  for (const credit of credits) {
    recordAnnualRetirementRuntimeApplication<AnnuityContractPremiumCredit>(state, credit);
  }
}

/**
 * Records what left a retirement account. Returns the credit to the annuity if an owned IRA paid
 * for it, otherwise null.
 */
function recordFunding(
  state: RunState,
  annuityId: string,
  { account, balance }: BalanceRow,
  balanceBefore: number,
  funded: number,
): PremiumCredit | null {
  if (account.type !== 'traditional') return null;
  const { id: sourceAccountId, ownerPersonId } = account;
  const producerOccurrenceKey = recordAccountMovement(
    state,
    'annuityFundingTransfer',
    account,
    funded,
    annuityId,
  );
  // Other traditional accounts, such as those of employers' plans, get the movement above but no
  // debit with balances and no contract value.
  if (!isAggregatedIra(account)) return null;
  recordAnnualRetirementRuntimeApplication<RuntimeDebit>(state, {
    applicationKind: 'debit',
    producerOccurrenceKey,
    simulatorPhase: 'annuityPurchaseFunding',
    ownerPersonId,
    sourceAccountId,
    sourceBalanceBeforePlanDollars: balanceBefore,
    appliedAmountPlanDollars: funded,
    sourceBalanceAfterPlanDollars: balance,
  });
  const valueBefore = state.annuityContractValue.get(annuityId);
  // An annuity without a contract value gets no credit, though the IRA's debit stands.
  if (valueBefore === undefined) return null;
  state.annuityContractValue.set(annuityId, valueBefore + funded);
  // The credit names its sources in lists, so the fields for a single source are null. A value of
  // 10 before and 30,000 credited gives 30,010 after.
  return {
    applicationKind: 'annuityContractPremiumCredit',
    simulatorPhase: 'annuityPurchaseContractCredit',
    producerOccurrenceKey: null,
    ownerPersonId: null,
    sourceAccountId: null,
    sourceBalanceBeforePlanDollars: null,
    sourceBalanceAfterPlanDollars: null,
    producerOccurrenceKeys: [producerOccurrenceKey],
    sourceOwnerPersonIds: [ownerPersonId],
    destinationAnnuityAccountId: annuityId,
    destinationOwnerPersonId: ownerPersonId,
    destinationContractValueBeforePlanDollars: valueBefore,
    destinationCreditedAmountPlanDollars: funded,
    destinationContractValueAfterPlanDollars: valueBefore + funded,
  };
}
