import {
  type AnnuityContractPremiumCredit,
  type RuntimeDebit,
  recordAccountMovement,
  recordAnnualRetirementRuntimeApplication,
} from '../../../journal/runtimeJournal.ts';
import { isAggregatedIra } from '../../../model/aggregatedIra.ts';
import type { AnnualCashFlowYearSitesBuffer } from '../ledger/cashFlowYearSites.ts';
import type { RunState } from '../runState.ts';
import type { RunFacts } from '../yearFacts.ts';
import type { YearIncome } from '../yearIncome.ts';
import { annualAnnuityPurchaseFunding } from './annuityPurchase.ts';

export interface AnnuityPurchaseYear
  extends Pick<RunFacts, 'plan' | 'annualIdKeyedBalances' | 'personById'> {
  readonly year: number;
  readonly qlacPremiumCap: number;
}

/** Buys the year's annuities, each with what those before it left in its funding account. */
export function annualAnnuityPurchaseApplicationPhase(
  buying: AnnuityPurchaseYear,
  state: RunState,
  income: Pick<YearIncome, 'rebalanceRealizedGains' | 'exogenousStrategyDebits'>,
  yearSites: AnnualCashFlowYearSitesBuffer | null,
): void {
  const credits: Omit<AnnuityContractPremiumCredit, 'mutationOrdinal'>[] = [];
  for (const annuity of buying.plan.accounts) {
    if (annuity.type !== 'annuity' || annuity.purchase?.year !== buying.year) continue;
    const { purchase } = annuity;
    const row = buying.annualIdKeyedBalances.find(
      ({ account }) => account.id === purchase.fundingAccountId,
    );
    if (row === undefined) continue;
    const owner = buying.personById.get(annuity.ownerPersonId ?? '');
    const funding = annualAnnuityPurchaseFunding({ ...annuity, purchase }, owner, row, buying);
    const { funded, capitalGainOrLoss } = funding.record;

    for (const warning of funding.warnings) state.warnings.add(warning);
    const balanceBefore = row.balance;
    income.rebalanceRealizedGains += capitalGainOrLoss;
    if (funding.closingCostBasis !== null) row.costBasis = funding.closingCostBasis;
    row.balance = funding.closingBalance;
    yearSites?.recordAnnuityPurchase(funding.record);
    const invested = state.annuityInvestmentInContract.get(annuity.id) ?? 0;
    state.annuityInvestmentInContract.set(annuity.id, invested + funded);
    if (funded <= 0) continue;

    const { account } = row;
    income.exogenousStrategyDebits.push({ accountId: account.id, amountPlanDollars: funded });
    if (account.type !== 'traditional') continue;
    const { id: sourceAccountId, ownerPersonId } = account;
    const producerOccurrenceKey = recordAccountMovement(
      state,
      'annuityFundingTransfer',
      account,
      funded,
      annuity.id,
    );
    if (!isAggregatedIra(account)) continue;
    recordAnnualRetirementRuntimeApplication<RuntimeDebit>(state, {
      applicationKind: 'debit',
      producerOccurrenceKey,
      simulatorPhase: 'annuityPurchaseFunding',
      ownerPersonId,
      sourceAccountId,
      sourceBalanceBeforePlanDollars: balanceBefore,
      appliedAmountPlanDollars: funded,
      sourceBalanceAfterPlanDollars: row.balance,
    });
    const valueBefore = state.annuityContractValue.get(annuity.id);
    if (valueBefore === undefined) continue;
    state.annuityContractValue.set(annuity.id, valueBefore + funded);
    credits.push({
      applicationKind: 'annuityContractPremiumCredit',
      simulatorPhase: 'annuityPurchaseContractCredit',
      producerOccurrenceKey: null,
      ownerPersonId: null,
      sourceAccountId: null,
      sourceBalanceBeforePlanDollars: null,
      sourceBalanceAfterPlanDollars: null,
      producerOccurrenceKeys: [producerOccurrenceKey],
      sourceOwnerPersonIds: [ownerPersonId],
      destinationAnnuityAccountId: annuity.id,
      destinationOwnerPersonId: ownerPersonId,
      destinationContractValueBeforePlanDollars: valueBefore,
      destinationCreditedAmountPlanDollars: funded,
      destinationContractValueAfterPlanDollars: valueBefore + funded,
    });
  }
  // Whoever replays the year expects all debits first.
  for (const credit of credits) {
    recordAnnualRetirementRuntimeApplication<AnnuityContractPremiumCredit>(state, credit);
  }
}
