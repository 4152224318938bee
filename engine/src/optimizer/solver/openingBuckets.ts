/*
 * Sorts the plan's accounts into four buckets and adds up their opening balances. The same pass
 * records each account's bucket by id, so that later movements can be assigned alike, and sums the
 * cost basis behind the taxable total.
 */
import { selectedLogicalBalanceAccounts } from '../../model/accountIdentity.ts';
import type { BalanceAccount } from '../../model/balanceAccounts.ts';
import type { Plan } from '../../model/planSchema.ts';
import type { BalanceBucket, OptimizerInput } from '../types/input.ts';

export interface OpeningBuckets
  extends Pick<
    OptimizerInput,
    'openingTrad' | 'openingInheritedTrad' | 'openingOther' | 'openingTaxable' | 'taxableBasisRatio'
  > {
  readonly bucketByAccountId: ReadonlyMap<string, BalanceBucket>;
}

/** The balances at the start of the plan, by how their withdrawals are taxed. */
export function optimizerOpeningBuckets({ accounts }: Pick<Plan, 'accounts'>): OpeningBuckets {
  // The keys are the bucket names, so the result of `bucketOf` picks the total to raise.
  const totals = { traditional: 0, inheritedTraditional: 0, taxable: 0, other: 0 };
  const bucketByAccountId = new Map<string, BalanceBucket>();
  let taxableBasis = 0;
  for (const account of selectedLogicalBalanceAccounts(accounts)) {
    const bucket = bucketOf(account);
    bucketByAccountId.set(account.id, bucket);
    totals[bucket] += account.balance;
    // Account types without a cost basis add nothing.
    if ('costBasis' in account) taxableBasis += account.costBasis;
  }
  // A basis above the balance is capped at 1, so no negative gain arises. An empty taxable bucket
  // also gives 1, which avoids dividing by zero.
  return {
    openingTrad: totals.traditional,
    openingInheritedTrad: totals.inheritedTraditional,
    openingOther: totals.other,
    openingTaxable: totals.taxable,
    taxableBasisRatio: totals.taxable > 0 ? Math.min(1, taxableBasis / totals.taxable) : 1,
    bucketByAccountId,
  };
}

function bucketOf(account: BalanceAccount): BalanceBucket {
  switch (account.type) {
    case 'traditional':
      return account.inherited ? 'inheritedTraditional' : 'traditional';
    case 'taxable':
    case 'equityComp':
      return 'taxable';
    default:
      return 'other';
  }
}
