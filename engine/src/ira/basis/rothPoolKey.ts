import type { RothAccount } from '../../model/balanceAccounts.ts';

const ROTH_IRA_POOL = 'rothira:';

/** Names the pool whose basis an account draws on: all Roth IRAs of an owner are one. */
export function annualRothBasisPoolKey(
  { id, kind, ownerPersonId }: Readonly<Pick<RothAccount, 'id' | 'kind' | 'ownerPersonId'>>,
  primaryPersonId: string,
): string {
  return kind === 'ira' ? `${ROTH_IRA_POOL}${ownerPersonId ?? primaryPersonId}` : `roth:${id}`;
}

export function isRothIraPoolKey(key: string): boolean {
  return key.startsWith(ROTH_IRA_POOL);
}
