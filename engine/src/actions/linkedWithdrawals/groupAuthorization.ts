/*
 * Turns the outcome of a trial run into permission for all of a year's groups, or into one reason
 * for withholding it. The checks go from shared withdrawals through movement and order to funding,
 * and the first that fails ends the function, so later problems go unreported. The resulting
 * authorizations are the form in which `assessConversionLinkedWithdrawalGroups` accepts pairs to
 * release.
 */
import { compareCodeUnits } from '../../foundation/codeUnitOrder.ts';
import type { ExecutedGroup, LinkedGroupExecution } from './groupExecution.ts';
import type { GroupAuthorization } from './linkedGroups.ts';

export type GroupAuthorizationResult =
  | {
      readonly status: 'conversionLinkedWithdrawalGroupsAuthorized';
      readonly authorizations: readonly GroupAuthorization[];
    }
  | {
      readonly status: 'conversionLinkedWithdrawalGroupsWithheld';
      readonly reason:
        | 'sharedFundingWithdrawal'
        | 'stagingRefused'
        | 'stagingMovementIncomplete'
        | 'fundingUnevaluated'
        | 'fundingMismatched';
      readonly issues: readonly string[];
    };

type Withheld = Extract<GroupAuthorizationResult, { readonly reason: string }>;

/**
 * Authorizes a year's linked conversions and withdrawals if their trial run has shown that each
 * withdrawal pays exactly its conversion's tax.
 */
export function authorizeConversionLinkedWithdrawalGroups({
  groups,
  funding,
}: LinkedGroupExecution): GroupAuthorizationResult {
  // A contested group is not released, so the movement check below would also catch it. Testing it
  // first gives the more specific reason.
  const contested = groups.filter((group) => group.refusalKind === 'sharedFundingWithdrawal');
  if (contested.length > 0) {
    return withhold(
      'sharedFundingWithdrawal',
      contested.map(
        ({ withdrawalActionId }) =>
          `Withdrawal "${withdrawalActionId}" is named by more than one conversion.`,
      ),
    );
  }
  const unmoved = groups.filter(
    (group) => group.movement !== 'bothLegs' || !group.movementCoherent || !group.orderingComplete,
  );
  if (unmoved.length > 0) {
    // A single cent moved by one of these groups, or a whole move without a valid position, makes
    // the staging incomplete rather than refused.
    const areStill = unmoved.every(
      (group) => group.conversionExecutedAmount === 0 && group.withdrawalExecutedAmount === 0,
    );
    return withhold(
      areStill ? 'stagingRefused' : 'stagingMovementIncomplete',
      unmoved.map(stagedInWords),
    );
  }
  if (funding.status !== 'annualGroupEvaluated') {
    return withhold('fundingUnevaluated', funding.issues);
  }
  // A member also counts as mismatched if just the year's sum is off. With 100 and 200 required
  // but 100 and 190 funded, both are listed, the first as "funded 100 against a required 100".
  const mismatched = funding.members.filter(({ evaluation }) => evaluation !== 'satisfied');
  if (mismatched.length > 0) {
    return withhold(
      'fundingMismatched',
      mismatched.map(
        ({ conversionActionId, fundedAmount, requiredFundingAmount }) =>
          `Conversion "${conversionActionId}" funded ${fundedAmount} against a required ${requiredFundingAmount}.`,
      ),
    );
  }
  return {
    status: 'conversionLinkedWithdrawalGroupsAuthorized',
    authorizations: groups.flatMap(
      ({ conversionActionId, withdrawalActionId, fundingEvidence }): GroupAuthorization[] => {
        if (fundingEvidence === null) return [];
        const { requiredFundingAmount, fundedAmount } = fundingEvidence;
        const funding = { requiredFundingAmount, fundedAmount };
        return [{ conversionActionId, withdrawalActionId, funding }];
      },
    ),
  };
}

function withhold(reason: Withheld['reason'], issues: readonly string[]): Withheld {
  // Sorting into a new array leaves the caller's list alone and makes the issues independent of
  // the order of the groups.
  return {
    status: 'conversionLinkedWithdrawalGroupsWithheld',
    reason,
    issues: issues.toSorted(compareCodeUnits),
  };
}

const stagedInWords = (group: ExecutedGroup): string =>
  `Group "${group.groupId}" staged ${group.conversionExecutedAmount} of ${group.conversionAuthoredAmount} conversion cents and ${group.withdrawalExecutedAmount} of ${group.withdrawalAuthoredAmount} withdrawal cents.`;
