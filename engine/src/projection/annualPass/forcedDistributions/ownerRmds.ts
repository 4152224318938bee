import { addAmount } from '../../../foundation/addAmount.ts';
import { planDollarsMoveNoLedgerCent } from '../../../foundation/exactCents.ts';
import { rmdApplicablePlanForAccount } from '../../../ira/required/applicablePlan.ts';
import { annualOwnerRmdPlan, type OwnerRmdPlan } from '../../../ira/required/ownerRmdPlan.ts';
import type { BalanceAccount } from '../../../model/balanceAccounts.ts';
import type { PassState } from '../passState.ts';
import type { YearOfRun } from '../yearFacts.ts';
import { type DeferredDistribution, debitAccount, debitOwnedIra } from './forcedDebits.ts';
import type { ForcedDistributions } from './forcedDistributions.ts';

export function planOwnerRmds(
  year: YearOfRun,
  state: PassState,
  followsOwnerRmdsThisYear: (account: BalanceAccount) => boolean,
): OwnerRmdPlan {
  const plan = annualOwnerRmdPlan({
    ...year,
    balances: year.annualIdKeyedBalances,
    people: year.plan.household.people,
    primaryPersonId: year.primary.id,
    followsOwnerRmdsThisYear,
    applicablePlanForAccount: (account) => rmdApplicablePlanForAccount(account, year.primary.id),
    deferredFirstRmdByApplicablePlan: state.deferredFirstRmdByApplicablePlan,
    firstYearDeferrals: year.rmdFirstYearDeferrals,
  });
  for (const operation of plan.deferredFirstRmdOperations) {
    const { applicablePlanKey: key } = operation;
    if (operation.kind === 'delete') state.deferredFirstRmdByApplicablePlan.delete(key);
    else state.deferredFirstRmdByApplicablePlan.set(key, operation.value);
  }
  return plan;
}

/** Takes the year's required distributions of owners out of their accounts. */
export function takeOwnerRmds(
  year: YearOfRun,
  state: PassState,
  forced: ForcedDistributions,
): DeferredDistribution[] {
  const deferred: DeferredDistribution[] = [];
  for (const row of year.annualIdKeyedBalances) {
    const { account } = row;
    const take = forced.rmdTakeByAccount.get(account.id) ?? 0;
    if (account.type !== 'traditional' || take <= 0 || planDollarsMoveNoLedgerCent(take)) continue;
    forced.rmdTotal += take;
    if (!forced.isAggregatedIraThisYear(account)) {
      debitAccount(state, row, take, account.kind === 'ira' ? 'ownedIraRmd' : 'employerPlanRmd');
      addAmount(forced.stateForcedTaxableByAccount, account.id, take);
      continue;
    }
    const ownerId = account.ownerPersonId ?? year.primary.id;
    const debit = debitOwnedIra(state, row, take, 'ownedIraRmd', 'ownerRmdDistribution');
    forced.ownedIraRmdTotal += take;
    addAmount(forced.ownedIraRmdGrossByOwner, ownerId, take);
    deferred.push({ ...debit, ownerId, amount: take, occurrenceKind: 'ownedIraRmd' });
  }
  return deferred;
}
