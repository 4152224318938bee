import { planDollarsToFlooredLedgerCents } from '../model/exactCents.ts';
import type {
  OrdinaryWithdrawalRequest,
  QualifiedCharitableDistributionRequest,
  RetirementActionRequest,
  RothConversionRequest,
} from '../model/retirementActions.ts';
import type { LiabilityRun } from './linkedWithdrawals/liabilityRun.ts';
import {
  assessConversionLinkedWithdrawalGroups,
  type GroupAuthorization,
  type LinkedWithdrawalGroup,
} from './linkedWithdrawals/linkedGroups.ts';
import { evaluateRetirementActionSchedule } from './schedule/schedule.ts';

/** Which withdrawals may pay the tax of conversions in a run of a year. */
export type LinkedGroupRelease =
  | { readonly kind: 'refuse' }
  /** A trial run, which shows what the linked conversions and withdrawals would move. */
  | { readonly kind: 'stageProvisionally' }
  | { readonly kind: 'proven'; readonly authorizations: readonly GroupAuthorization[] };

export const REFUSE_ANNUAL_CONVERSION_LINKED_WITHDRAWALS: LinkedGroupRelease = { kind: 'refuse' };
export const STAGE_ANNUAL_CONVERSION_LINKED_WITHDRAWALS: LinkedGroupRelease = {
  kind: 'stageProvisionally',
};

export interface ActionPreflightYear {
  readonly year: number;
  /** Only actions of `year`. */
  readonly actions: readonly RetirementActionRequest[];
  /** The balance of an account, in the year's dollars. */
  readonly balanceOf: (accountId: string) => number | undefined;
  readonly baseline: LiabilityRun | null;
  readonly release: LinkedGroupRelease;
}

/** A year's planned actions, with a list for each step that carries them out. */
export interface ActionPreflight {
  readonly gifts: readonly QualifiedCharitableDistributionRequest[];
  /**
   * The planned withdrawals, and actions that the same step refuses: yearly totals, such as
   * `legacyAggregateQcd`, and gifts that conflict with another kind of action. If the year has both
   * conversions and other actions, and its schedule has a conflict, all conversions are here, too.
   */
  readonly withdrawals: readonly RetirementActionRequest[];
  readonly conversions: readonly RothConversionRequest[];
  /**
   * The year's linked conversions and withdrawals before `release` lets any of them run.
   * `linkedGroups` is the same list after that.
   */
  readonly observedGroups: readonly LinkedWithdrawalGroup[];
  readonly linkedGroups: readonly LinkedWithdrawalGroup[];
}

export function annualRetirementActionPreflight(year: ActionPreflightYear): ActionPreflight {
  const { actions } = year;
  const gifts = actions.filter((action) => action.kind === 'qcd');
  const conversions = actions.filter((action) => action.kind === 'rothConversion');
  const issues =
    actions.length > 1 ? evaluateRetirementActionSchedule(year.year, actions).scheduleIssues : [];
  const isMixed = conversions.length > 0 && conversions.length < actions.length;
  const isBlocked = issues.length > 0 && isMixed;

  const giftIds = new Set<string>(gifts.map(({ actionId }) => actionId));
  const collidingGifts = new Set(
    issues.flatMap((issue) => {
      const ids = issue.kind === 'executionSequenceConflict' ? issue.collidingActionIds : [];
      return ids.every((id) => giftIds.has(id)) ? [] : ids.filter((id) => giftIds.has(id));
    }),
  );
  return {
    gifts: gifts.filter(({ actionId }) => !collidingGifts.has(actionId)),
    withdrawals: actions.filter(({ kind, actionId }) => {
      if (kind === 'qcd') return collidingGifts.has(actionId);
      return kind !== 'rothConversion' || isBlocked;
    }),
    conversions: isBlocked ? [] : conversions,
    ...groupsOf(year),
  };
}

function groupsOf({
  actions,
  balanceOf,
  baseline,
  release,
}: ActionPreflightYear): Pick<ActionPreflight, 'observedGroups' | 'linkedGroups'> {
  const annualLiabilityBaseline = baseline === null ? 'unavailable' : 'read';
  const observedGroups = assessConversionLinkedWithdrawalGroups(actions, {
    annualLiabilityBaseline,
  });
  if (observedGroups.length === 0 || release.kind === 'refuse') {
    return { observedGroups, linkedGroups: observedGroups };
  }
  const authorizedGroups =
    release.kind === 'proven'
      ? release.authorizations
      : provisionalLinkedGroupAuthorizations(actions, observedGroups, balanceOf);
  return {
    observedGroups,
    linkedGroups: assessConversionLinkedWithdrawalGroups(actions, {
      annualLiabilityBaseline,
      authorizedGroups,
    }),
  };
}

/**
 * Authorizes the linked conversions and withdrawals whose accounts can pay for them, for a trial
 * run. Assumes that each withdrawal pays exactly its conversion's tax. The trial run shows whether
 * it does.
 */
function provisionalLinkedGroupAuthorizations(
  actions: readonly RetirementActionRequest[],
  groups: readonly LinkedWithdrawalGroup[],
  balanceOf: ActionPreflightYear['balanceOf'],
): GroupAuthorization[] {
  const byId = new Map<string, RetirementActionRequest>(
    actions.map((action) => [action.actionId, action]),
  );
  return groups.flatMap(({ conversionActionId, withdrawalActionId }): GroupAuthorization[] => {
    const conversion = byId.get(conversionActionId);
    const withdrawal = byId.get(withdrawalActionId);
    const isFundable =
      conversion?.kind === 'rothConversion' &&
      withdrawal?.kind === 'ordinaryWithdrawal' &&
      [conversion, withdrawal].every((leg) => canBePaid(leg, balanceOf));
    if (!isFundable) return [];
    const { requestedAmount } = withdrawal;
    const funding = { requiredFundingAmount: requestedAmount, fundedAmount: requestedAmount };
    return [{ conversionActionId, withdrawalActionId, funding }];
  });
}

function canBePaid(
  { allocations }: RothConversionRequest | OrdinaryWithdrawalRequest,
  balanceOf: ActionPreflightYear['balanceOf'],
): boolean {
  return allocations.every(({ sourceAccountId, requestedAmount }) => {
    const balance = balanceOf(sourceAccountId);
    return balance !== undefined && planDollarsToFlooredLedgerCents(balance) >= requestedAmount;
  });
}
