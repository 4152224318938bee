import type { RothAccount } from '../../model/balanceAccounts.ts';

const ROTH_IRA_POOL = 'rothira:';

/** The key of an owner's pool of Roth IRAs, or of one employer account. */
export type RothPoolKey = `${typeof ROTH_IRA_POOL}${string}` | `roth:${string}`;

/**
 * Names the pool whose basis an account draws on. An owner's Roth IRAs share one. Not for accounts
 * that somebody holds as a beneficiary: their pools are `InheritedRothPools`.
 */
export function annualRothBasisPoolKey(
  { id, kind, ownerPersonId }: Readonly<Pick<RothAccount, 'id' | 'kind' | 'ownerPersonId'>>,
  primaryPersonId: string,
): RothPoolKey {
  return kind === 'ira' ? `${ROTH_IRA_POOL}${ownerPersonId ?? primaryPersonId}` : `roth:${id}`;
}

export function isRothIraPoolKey(key: RothPoolKey): boolean {
  return key.startsWith(ROTH_IRA_POOL);
}
