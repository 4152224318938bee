/*
 * Describes for each account in a year's balances how money taken out of it is taxed. The account
 * type picks the kind of source; the owner's age, an inheritance and the late spouse's accounts
 * then settle penalties and pools. No amounts are involved, so one list of sources serves any
 * number of trial withdrawals in the same year.
 */
import { annualRothBasisPoolKey, type RothPoolKey } from '../../ira/basis/rothPoolKey.ts';
import {
  type InheritedRothWithdrawal,
  inheritedRothSource,
} from '../../ira/inherited/inheritedRothWithdrawal.ts';
import type { HsaAccount } from '../../model/balanceAccounts.ts';
import {
  hsaNonQualifiedPenaltyRate,
  traditionalWithdrawalPenaltyRate,
} from '../annualPass/withdrawals/earlyWithdrawalPenalty.ts';
import type { YearOfRun } from '../annualPass/yearFacts.ts';

/** What decides how a withdrawal from an account is taxed in a year. */
export type WithdrawalSource =
  | {
      readonly kind: 'traditional';
      readonly accountId: string;
      readonly ownerId: string;
      /**
       * Whether the account shares its after-tax money with the owner's other IRAs. Employer plans
       * stay out, and so do inherited accounts that are not treated as the owner's.
       */
      readonly isAggregatedIra: boolean;
      readonly penaltyRate: number;
    }
  | {
      readonly kind: 'roth';
      readonly accountId: string;
      readonly poolKey: RothPoolKey;
      readonly ownerAgeAttained: number;
      readonly isPenaltyFree: boolean;
    }
  | (InheritedRothWithdrawal & { readonly kind: 'inheritedRoth'; readonly accountId: string })
  | {
      readonly kind: 'hsa';
      readonly accountId: string;
      readonly withdrawalTreatment: HsaAccount['withdrawalTreatment'];
      readonly penaltyRate: number;
    }
  /** Cash, taxable accounts and employer shares: only the gain from a sale is taxed. */
  | { readonly kind: 'other'; readonly accountId: string };

/** The sources in the order of `annualIdKeyedBalances`. */
export function withdrawalSourcesOf(
  year: YearOfRun,
  isOwnersThisYear: (accountId: string) => boolean,
): WithdrawalSource[] {
  // Each balance gets a source, if only `other`, because amounts are matched to sources by
  // position. Leaving one out would shift all accounts behind it.
  return year.annualIdKeyedBalances.map(({ account }): WithdrawalSource => {
    const accountId = account.id;
    // An account without an owner counts as the primary person's.
    const ownerId = account.ownerPersonId ?? year.primary.id;
    const { ageAttained: ownerAgeAttained } = year.stateOf(ownerId);
    switch (account.type) {
      case 'traditional': {
        // An inherited account follows the rules for owned ones in a year for which
        // `isOwnersThisYear` returns true.
        const isOwned = account.inherited === undefined || isOwnersThisYear(accountId);
        const { kind, employerPlanType } = account;
        const ownerRetirementAge = year.personById.get(ownerId)?.retirementAge ?? null;
        // The penalty rate is 0, whatever the owner's age, if the account still counts as
        // inherited or is in `leftByLateSpouse`.
        return {
          kind: 'traditional',
          accountId,
          ownerId,
          isAggregatedIra: isOwned && kind === 'ira',
          penaltyRate:
            isOwned && !year.leftByLateSpouse.has(accountId)
              ? traditionalWithdrawalPenaltyRate(
                  { kind, employerPlanType },
                  { ownerAgeAttained, ownerRetirementAge },
                )
              : 0,
        };
      }
      case 'roth': {
        // Only Roth accounts that count as owned join a basis pool. The others carry the facts of
        // their own inheritance instead.
        if (account.inherited === undefined || isOwnersThisYear(accountId)) {
          const poolKey = annualRothBasisPoolKey(account, year.primary.id);
          const isPenaltyFree = year.leftByLateSpouse.has(accountId);
          return { kind: 'roth', accountId, poolKey, ownerAgeAttained, isPenaltyFree };
        }
        return {
          kind: 'inheritedRoth',
          accountId,
          ...inheritedRothSource(account, year.primary.id),
        };
      }
      case 'hsa':
        return {
          kind: 'hsa',
          accountId,
          withdrawalTreatment: account.withdrawalTreatment,
          penaltyRate: hsaNonQualifiedPenaltyRate(ownerAgeAttained),
        };
      default:
        return { kind: 'other', accountId };
    }
  });
}
