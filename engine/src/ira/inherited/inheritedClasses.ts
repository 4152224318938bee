import type { Account } from '../../model/accounts.ts';
import type { InheritedAccount } from '../../model/inheritedAccount.ts';
import { classifyInheritedRegime } from './inheritedRegime.ts';
import {
  type InheritedRegime,
  type InheritedRegimeClassification,
  type InheritedRegimeRefusal,
  inheritedIraRefusalCode,
} from './inheritedRegimeMatrix.ts';

/** The rules by which an inherited account is emptied. */
export interface InheritedClass {
  readonly accountId: string;
  readonly accountType: 'traditional' | 'roth';
  readonly ownerPersonId: string;
  /**
   * `legacy` if no rules of `inheritedRegimeMatrix.ts` apply. A planning approximation then takes
   * their place, except in row `X3` (estates, trusts and other entities), for which nothing is
   * distributed.
   */
  readonly path: 'classified' | 'legacy';
  readonly primary: InheritedRegimeClassification | InheritedRegimeRefusal;
  /**
   * The rules for the yearly distributions of a classified account. If a spouse elects to become
   * the owner, these rules apply until the election takes effect. Otherwise they equal `primary`.
   */
  readonly schedule?: InheritedRegimeClassification;
  /** Whether a surviving spouse elects to become the owner: row `S2` of the matrix. */
  readonly isS2: boolean;
  readonly treatAsOwnElectionYear?: number | undefined;
  readonly refusalReason?: string;
  readonly refusalCode?: string;
  /**
   * Whether the decedent's last required distribution, from before the projection, may still be
   * due.
   */
  readonly preHorizonYearOfDeathRmdUnresolved: boolean;
}

const SPOUSE_BECOMES_OWNER: InheritedRegime = 'spouse-treat-as-own-transition';

export function classifyInheritedAccounts(
  accounts: readonly Account[],
  primaryPersonId: string,
  startYear: number,
): ReadonlyMap<string, InheritedClass> {
  const classes = new Map<string, InheritedClass>();
  for (const account of accounts) {
    if (account.type !== 'traditional' && account.type !== 'roth') continue;
    const { id: accountId, type: accountType, kind: accountKind, inherited } = account;
    if (inherited === undefined) continue;
    const classify = (facts: InheritedAccount) =>
      classifyInheritedRegime({ accountType, accountKind, inherited: facts });
    const primary = classify(inherited);
    const isS2 = primary.kind === 'regime' && primary.regime === SPOUSE_BECOMES_OWNER;
    const { beneficiary, ownerDeathYear, decedentHadStartedRmds } = inherited;
    classes.set(accountId, {
      accountId,
      accountType,
      ownerPersonId: account.ownerPersonId ?? primaryPersonId,
      primary,
      isS2,
      treatAsOwnElectionYear: isS2 ? beneficiary?.treatAsOwnElectionYear : undefined,
      ...pathOf(isS2 ? classify(withoutElection(inherited)) : primary, isS2),
      preHorizonYearOfDeathRmdUnresolved:
        decedentHadStartedRmds &&
        beneficiary?.ownerYearOfDeathRmdSatisfied !== true &&
        ownerDeathYear < startYear,
    });
  }
  return classes;
}

function withoutElection(inherited: InheritedAccount): InheritedAccount {
  if (inherited.beneficiary === undefined) return inherited;
  const { treatAsOwnElectionYear: _, ...beneficiary } = inherited.beneficiary;
  return { ...inherited, beneficiary: { ...beneficiary, election: 'none' } };
}

function pathOf(
  schedule: InheritedRegimeClassification | InheritedRegimeRefusal,
  isS2: boolean,
): Pick<InheritedClass, 'path' | 'schedule' | 'refusalReason' | 'refusalCode'> {
  if (schedule.kind === 'regime') return { path: 'classified', schedule };
  const refusalCode = inheritedIraRefusalCode(schedule) ?? (isS2 ? 'needs-review' : undefined);
  if (refusalCode === undefined) return { path: 'legacy' };
  return { path: 'legacy', refusalReason: schedule.reason, refusalCode };
}
