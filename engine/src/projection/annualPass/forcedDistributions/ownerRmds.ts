import { addAmount } from '../../../foundation/addAmount.ts';
import { rmdApplicablePlanForAccount } from '../../../ira/required/applicablePlan.ts';
import { annualOwnerRmdPlan, type OwnerRmdPlan } from '../../../ira/required/ownerRmdPlan.ts';
import type { BalanceAccount } from '../../../model/balanceAccounts.ts';
import { planDollarsMoveNoLedgerCent } from '../../../model/exactCents.ts';
import type { PassState } from '../passState.ts';
import type { YearOfRun } from '../yearFacts.ts';
import {
  type DeferredDistribution,
  debitAccount,
  debitOwnedIra,
  type StateDistribution,
} from './forcedDebits.ts';
import type { OwnedThisYear } from './ownedThisYear.ts';

/** The required distributions that owners took. */
export interface OwnerRmds {
  readonly total: number;
  readonly ofIras: number;
  readonly ofIrasByOwner: ReadonlyMap<string, number>;
  readonly deferred: readonly DeferredDistribution[];
  readonly forStates: readonly StateDistribution[];
}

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
  { rmdTakeByAccount }: OwnerRmdPlan,
  { isAggregatedIraThisYear }: OwnedThisYear,
): OwnerRmds {
  let total = 0;
  let ofIras = 0;
  const ofIrasByOwner = new Map<string, number>();
  const deferred: DeferredDistribution[] = [];
  const forStates: StateDistribution[] = [];
  for (const row of year.annualIdKeyedBalances) {
    const { account } = row;
    const take = rmdTakeByAccount.get(account.id) ?? 0;
    if (account.type !== 'traditional' || take <= 0 || planDollarsMoveNoLedgerCent(take)) continue;
    total += take;
    if (!isAggregatedIraThisYear(account)) {
      debitAccount(state, row, take, account.kind === 'ira' ? 'ownedIraRmd' : 'employerPlanRmd');
      forStates.push({ accountId: account.id, taxable: take });
      continue;
    }
    const ownerId = account.ownerPersonId ?? year.primary.id;
    const debit = debitOwnedIra(state, row, take, 'ownedIraRmd', 'ownerRmdDistribution');
    ofIras += take;
    addAmount(ofIrasByOwner, ownerId, take);
    deferred.push({ ...debit, ownerId, amount: take, occurrenceKind: 'ownedIraRmd' });
  }
  return { total, ofIras, ofIrasByOwner, deferred, forStates };
}
