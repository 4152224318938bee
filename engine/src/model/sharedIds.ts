import { BALANCE_ACCOUNT_TYPES } from './accountCommon.ts';

/**
 * The kind of a row that has yearly figures under its id. Long-term care policies (`ltc`) may share
 * an id with rows of the other kinds, because their figures are kept separately.
 */
export type IdChannel = 'balance' | 'property' | 'debt' | 'permanentLife' | 'ltc';

export interface SharedIdRow {
  readonly id: string;
  /** Null if the row has no yearly figures under its id, such as a pension. */
  readonly channel: IdChannel | null;
}

export interface SharedIdMember {
  readonly collection: 'accounts' | 'insurance';
  readonly index: number;
  readonly channel: IdChannel;
}

/** Rows that would overwrite each other's yearly figures, because they share an id. */
export interface SharedIdGroup {
  readonly id: string;
  readonly space: 'balances' | 'ltcBenefits';
  readonly members: readonly SharedIdMember[];
  /**
   * The member that keeps the id. If there are several balance accounts, the others keep it, too.
   */
  readonly keeper: SharedIdMember;
}

interface Claim {
  readonly id: string;
  readonly member: SharedIdMember;
}

/**
 * Finds the rows that would overwrite each other's yearly figures, because they share an id.
 * Balance accounts may share one among themselves. A row's index must be that of its record in the
 * plan's `accounts` or `insurance`.
 */
export function sharedIdGroups(
  accountRows: readonly SharedIdRow[],
  policyRows: readonly SharedIdRow[],
): SharedIdGroup[] {
  const accounts = claims('accounts', accountRows);
  const policies = claims('insurance', policyRows);
  const balances = [...accounts, ...policies.filter(({ member }) => member.channel !== 'ltc')];
  const benefits = policies.filter(({ member }) => member.channel === 'ltc');
  return [...groupsOf('balances', balances), ...groupsOf('ltcBenefits', benefits)];
}

/**
 * The members that must get a new id, accounts before policies. Balance accounts always keep
 * theirs.
 */
export function sharedIdRenames(groups: readonly SharedIdGroup[]): SharedIdMember[] {
  return groups
    .flatMap(({ members, keeper }) =>
      members.filter((member) => member !== keeper && member.channel !== 'balance'),
    )
    .toSorted(
      (a, b) =>
        Number(a.collection === 'insurance') - Number(b.collection === 'insurance') ||
        a.index - b.index,
    );
}

export function accountChannel(type: unknown): IdChannel | null {
  if (type === 'property' || type === 'debt') return type;
  return typeof type === 'string' && BALANCE_ACCOUNT_TYPES.has(type) ? 'balance' : null;
}

export function policyChannel(kind: unknown): IdChannel | null {
  return kind === 'permanentLife' || kind === 'ltc' ? kind : null;
}

function claims(collection: SharedIdMember['collection'], rows: readonly SharedIdRow[]): Claim[] {
  return rows.flatMap(({ id, channel }, index) =>
    channel === null ? [] : [{ id, member: { collection, index, channel } }],
  );
}

function groupsOf(space: SharedIdGroup['space'], claimed: readonly Claim[]): SharedIdGroup[] {
  const groups: SharedIdGroup[] = [];
  for (const [id, rows] of Map.groupBy(claimed, (claim) => claim.id)) {
    const members = rows.map(({ member }) => member);
    const keeper = members.find(({ channel }) => channel === 'balance') ?? members[0];
    const collides = members.length > 1 && members.some(({ channel }) => channel !== 'balance');
    if (keeper !== undefined && collides) groups.push({ id, space, members, keeper });
  }
  return groups;
}
