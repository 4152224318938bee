import { addAmount } from '../../foundation/addAmount.ts';
import { joinRothPools, NO_ROTH_IRAS } from '../../ira/basis/joinRothPools.ts';
import { annualRothBasisPoolKey } from '../../ira/basis/rothPoolKey.ts';
import {
  rmdApplicablePlanForAccount,
  rmdApplicablePlanKey,
} from '../../ira/required/applicablePlan.ts';
import { isLogicalBalanceAccount } from '../../model/accountIdentity.ts';
import type { Account } from '../../model/accounts.ts';
import type { BalanceAccount } from '../../model/balanceAccounts.ts';
import { asPersonId } from '../../model/fieldKinds.ts';
import { dobYear } from '../../model/household.ts';
import type { RetirementActionRequest } from '../../model/retirementActions.ts';
import type { RunState } from '../annualPass/runState.ts';
import type { RunFacts } from '../annualPass/yearFacts.ts';
import { ownershipFacts } from './runFacts.ts';

/** Who of a couple lives on alone, and from which year. */
export interface Widowhood {
  readonly lateId: string;
  readonly survivorId: string;
  readonly firstYear: number;
}

/** Finds out which of two spouses survives the other within the plan. Null if neither does. */
export function widowhoodOf({ plan, startYear, lifeAgeOf }: RunFacts): Widowhood | null {
  const [first, second] = plan.household.people
    .map((person) => ({ id: person.id, lastYear: dobYear(person.dob) + lifeAgeOf(person) }))
    .sort((a, b) => a.lastYear - b.lastYear);
  if (!first || !second) return null;
  const firstYear = Math.max(startYear, first.lastYear + 1);
  const isSurvived = second.lastYear >= firstYear;
  return isSurvived ? { lateId: first.id, survivorId: second.id, firstYear } : null;
}

/**
 * Opens the year after a death: from then on the late spouse's own savings are the survivor's
 * (Treas. Reg. § 1.408-8(c)). The beneficiaries that the plan names for these accounts count only
 * at the last death. Returns the facts with which the run continues.
 */
export function passToSurvivor(
  run: RunFacts,
  state: RunState,
  { lateId, survivorId }: Widowhood,
): RunFacts {
  const left = run.plan.accounts.filter(
    (account): account is BalanceAccount =>
      isLogicalBalanceAccount(account) && account.ownerPersonId === lateId && isOwn(account, state),
  );
  const renewed = new Map<Account, BalanceAccount>(
    left.map((account) => [account, ownedBy(survivorId, account)]),
  );
  for (const row of [...state.balances, ...run.annualIdKeyedBalances]) {
    row.account = renewed.get(row.account) ?? row.account;
  }
  for (const account of left) forgetFirstRmd(run, state, account);
  joinIraBasis(state, lateId, survivorId);
  joinRothIras(state, lateId, survivorId);
  joinStateBasis(state, left, survivorId);

  const { plan } = run;
  const { strategies } = plan;
  const ofSurvivor: RunFacts['plan'] = {
    ...plan,
    accounts: plan.accounts.map((account) => renewed.get(account) ?? account),
    strategies: {
      ...strategies,
      retirementActions: strategies.retirementActions.map((action) =>
        plannedBy(survivorId, lateId, action),
      ),
    },
  };
  return {
    ...run,
    ...ownershipFacts(ofSurvivor, run.startYear),
    leftByLateSpouse: new Set(left.map(({ id }) => id)),
  };
}

/**
 * Whether an account is its owner's own: it was not inherited, or its owner has made it their own
 * since. Other accounts follow other rules when their owner dies.
 */
function isOwn(account: BalanceAccount, { ownerTreatmentRouting }: RunState): boolean {
  const isInherited = 'inherited' in account && account.inherited !== undefined;
  return !isInherited || ownerTreatmentRouting.get(account.id) === true;
}

/**
 * Members that an account loses when its owner dies. Nobody saves for a late spouse, and a series
 * of periodic payments ends with its owner.
 */
const ENDED = ['contributionSchedule', 'employerMatch', 'sepp', 'inherited'];

/** The account with its new owner, without the members in `ENDED`. */
function ownedBy(ownerPersonId: string, account: BalanceAccount): BalanceAccount {
  const own = { ...account, ownerPersonId, annualContribution: 0 };
  if (!ENDED.some((member) => member in own)) return own;
  const kept = Object.entries(own).filter(([member]) => !ENDED.includes(member));
  return Object.fromEntries(kept) as unknown as BalanceAccount;
}

/**
 * Forgets a first distribution that was deferred: an owner who dies before it is due owes none
 * (Treas. Reg. § 1.401(a)(9)-3).
 */
function forgetFirstRmd({ primary }: RunFacts, state: RunState, account: BalanceAccount): void {
  const applicablePlan = rmdApplicablePlanForAccount(account, primary.id);
  state.deferredFirstRmdByApplicablePlan.delete(rmdApplicablePlanKey(applicablePlan));
}

function joinIraBasis({ iraBasisByOwner }: RunState, lateId: string, survivorId: string): void {
  const basis = iraBasisByOwner.get(lateId);
  if (basis === undefined) return;
  iraBasisByOwner.delete(lateId);
  addAmount(iraBasisByOwner, survivorId, basis);
}

function joinRothIras(state: RunState, lateId: string, survivorId: string): void {
  const { rothBasis } = state;
  const keyOf = (ownerPersonId: string) =>
    annualRothBasisPoolKey({ id: '', kind: 'ira', ownerPersonId }, ownerPersonId);
  const [from, to] = [keyOf(lateId), keyOf(survivorId)];
  const left = rothBasis.get(from);
  if (left === undefined) return;
  rothBasis.delete(from);
  rothBasis.set(to, joinRothPools(rothBasis.get(to) ?? NO_ROTH_IRAS, left));
  for (const amounts of [
    state.rothAssumedContributionRemaining,
    state.rothCounterfactualFreeCoverConsumed,
  ]) {
    const amount = amounts.get(from);
    if (amount === undefined) continue;
    amounts.delete(from);
    addAmount(amounts, to, amount);
  }
}

/**
 * Gives the survivor the late spouse's pension and HSA basis in state taxes, which stays with each
 * account.
 */
function joinStateBasis(state: RunState, left: readonly BalanceAccount[], survivorId: string) {
  const ids = new Set(left.map(({ id }) => id));
  const renamed = (snapshots: RunState['acceptedStateHsaBasis']) =>
    snapshots.map((snapshot) =>
      ids.has(snapshot.accountId ?? '') ? { ...snapshot, ownerPersonId: survivorId } : snapshot,
    );
  state.acceptedStateHsaBasis = renamed(state.acceptedStateHsaBasis);
  state.acceptedStatePensionBasis = renamed(state.acceptedStatePensionBasis);
}

/**
 * Makes a late spouse's planned action the survivor's. Even for later years, the plan names the
 * late spouse, because an action has to name the owner that the plan stores.
 */
function plannedBy(
  survivorId: string,
  lateId: string,
  action: RetirementActionRequest,
): RetirementActionRequest {
  if (action.kind === 'qcd' && action.donorPersonId === lateId) {
    return { ...action, donorPersonId: asPersonId(survivorId) };
  }
  const isOfLateSpouse = 'personId' in action && action.personId === lateId;
  return isOfLateSpouse ? { ...action, personId: asPersonId(survivorId) } : action;
}
