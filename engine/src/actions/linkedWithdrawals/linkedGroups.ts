import { compareCodeUnits } from '../../foundation/codeUnitOrder.ts';
import { deriveActionStructuralId } from '../../foundation/structuralIds.ts';
import type { UsdCents } from '../../model/fieldKinds.ts';
import type { RetirementActionRequest } from '../../model/retirementActions.ts';

/** A conversion and the withdrawal that pays its tax. Both must move whole, or neither may move. */
export interface LinkedWithdrawalGroup {
  readonly groupId: string;
  readonly personId: string;
  readonly year: number;
  readonly conversionActionId: string;
  readonly withdrawalActionId: string;
  /** All conversions that name the withdrawal, if there is more than one. Otherwise empty. */
  readonly contestingConversionActionIds: readonly string[];
  readonly disposition: 'executedAsAtomicGroup' | 'refusedPendingGroupExecution';
  readonly refusalKind: null | 'sharedFundingWithdrawal' | 'pendingGroupExecution';
  readonly reasonCode: null | LinkedGroupRefusal;
  readonly fundingAuthority: null | GroupFunding;
}

type LinkedGroupRefusal =
  'conversion-tax-funding-unallocated' | 'conversion-tax-funding-evidence-unsupported';

export interface GroupFunding {
  readonly requiredFundingAmount: UsdCents;
  readonly fundedAmount: UsdCents;
}

/**
 * Lets a conversion and its withdrawal move. The withdrawal pays what the conversion costs in
 * taxes, or is assumed to in a trial run.
 */
export interface GroupAuthorization {
  readonly conversionActionId: string;
  readonly withdrawalActionId: string;
  readonly funding: GroupFunding;
}

export interface LinkedGroupOptions {
  /** Whether the year's tax without the linked actions is known. */
  readonly annualLiabilityBaseline?: 'read' | 'unavailable';
  readonly authorizedGroups?: readonly GroupAuthorization[];
}

/**
 * Finds a year's linked conversions and withdrawals, and determines whether they may move: all of
 * them, or none. The tax of all conversions is one sum, so no conversion's share is known while
 * another's is not.
 */
export function assessConversionLinkedWithdrawalGroups(
  requests: readonly RetirementActionRequest[],
  { annualLiabilityBaseline = 'unavailable', authorizedGroups = [] }: LinkedGroupOptions = {},
): readonly LinkedWithdrawalGroup[] {
  const conversions = linkedConversions(requests);
  if (conversions.length === 0) return [];
  const byWithdrawal = Map.groupBy(conversions, ({ withdrawalActionId }) => withdrawalActionId);
  const contestants = ({ withdrawalActionId }: LinkedConversion) =>
    byWithdrawal.get(withdrawalActionId) ?? [];
  const fundingOf = ({ conversionActionId, withdrawalActionId }: LinkedConversion) =>
    authorizedGroups.find(
      (authorization) =>
        authorization.conversionActionId === conversionActionId &&
        authorization.withdrawalActionId === withdrawalActionId,
    )?.funding;
  const isReleased = conversions.every(
    (group) => contestants(group).length === 1 && fundingOf(group) !== undefined,
  );
  return conversions
    .map((group): LinkedWithdrawalGroup => {
      const contesting = contestants(group).map(({ conversionActionId }) => conversionActionId);
      const isContested = contesting.length > 1;
      const { conversionActionId, withdrawalActionId, personId, year } = group;
      const ids = [conversionActionId, withdrawalActionId, personId, year];
      return {
        groupId: deriveActionStructuralId(
          'retirement-action-conversion-linked-withdrawal-group',
          ids,
        ),
        personId,
        year,
        conversionActionId,
        withdrawalActionId,
        contestingConversionActionIds: isContested ? contesting.sort(compareCodeUnits) : [],
        ...(isReleased
          ? {
              disposition: 'executedAsAtomicGroup',
              refusalKind: null,
              reasonCode: null,
              fundingAuthority: fundingOf(group) ?? null,
            }
          : {
              disposition: 'refusedPendingGroupExecution',
              refusalKind: isContested ? 'sharedFundingWithdrawal' : 'pendingGroupExecution',
              reasonCode:
                isContested || annualLiabilityBaseline === 'read'
                  ? 'conversion-tax-funding-unallocated'
                  : 'conversion-tax-funding-evidence-unsupported',
              fundingAuthority: null,
            }),
      };
    })
    .sort(
      (a, b) =>
        compareCodeUnits(a.conversionActionId, b.conversionActionId) ||
        compareCodeUnits(a.withdrawalActionId, b.withdrawalActionId),
    );
}

interface LinkedConversion {
  readonly conversionActionId: string;
  readonly withdrawalActionId: string;
  readonly personId: string;
  readonly year: number;
}

/** Each pair of a conversion and its withdrawal, once even if it is requested repeatedly. */
function linkedConversions(requests: readonly RetirementActionRequest[]): LinkedConversion[] {
  const pairs = new Map<string, LinkedConversion>();
  for (const request of requests) {
    if (request.kind !== 'rothConversion') continue;
    const { actionId: conversionActionId, personId, year, taxFunding } = request;
    if (taxFunding.kind !== 'linkedWithdrawal') continue;
    const { withdrawalActionId } = taxFunding;
    const key = JSON.stringify([conversionActionId, withdrawalActionId]);
    if (pairs.has(key)) continue;
    pairs.set(key, { conversionActionId, withdrawalActionId, personId, year });
  }
  return [...pairs.values()];
}

export const isReleasedGroup = ({ disposition }: LinkedWithdrawalGroup): boolean =>
  disposition === 'executedAsAtomicGroup';
