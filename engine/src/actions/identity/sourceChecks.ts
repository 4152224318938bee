/*
 * Decides whether an account may serve as the source or the destination of an action, judging by
 * its owner, its type and, for some roles, whether it is inherited. The owner is checked first, so
 * an account with several faults is reported for its owner. The functions share no state and look
 * at one account at a time; finding the account and collecting the issues is left to the caller.
 * Each refusal is built by `unfit`, which takes the kind of issue from the owner.
 */
import { isLogicalBalanceAccount } from '../../model/accountIdentity.ts';
import type { Account } from '../../model/accounts.ts';
import type { ActionReasonCode } from '../../model/actionReasons.ts';
import { type AllocatorIssue, allocatorIssue } from './allocatorIssue.ts';

// Each exported function returns the first reason why an account cannot take part in a person's
// action, or null.

const SOURCE = 'sourceAllocations.sourceAccountId';
/**
 * This field reaches the user unchanged, whereas `sourcesOf` replaces `SOURCE` with the path of
 * the item at fault.
 */
const DESTINATION = 'destinationRothAccountId';
/**
 * In the singular, unlike `SOURCE`, so the two are not interchangeable.
 */
const QCD_SOURCE = 'sourceAllocation.sourceAccountId';

export function ordinarySourceIssue(account: Account, personId: string): AllocatorIssue | null {
  const { ownerPersonId } = account;
  if (ownerPersonId === null) {
    return unfit(
      account,
      SOURCE,
      'joint-source-acting-person-mismatch',
      'The Plan records this source as joint but does not record the individual acting-owner identity.',
      personId,
    );
  }
  // The null owner has to be dealt with before this line. Null differs from every person id, so a
  // joint account would otherwise be reported as belonging to someone else.
  if (ownerPersonId !== personId) {
    return unfit(
      account,
      SOURCE,
      'source-owner-mismatch',
      'The selected source is owned by a different person.',
      personId,
    );
  }
  // No person is passed on here, because the fault lies in the account whoever acts. The reason
  // then names only the account.
  if (!isLogicalBalanceAccount(account)) {
    return unfit(
      account,
      SOURCE,
      'withdrawal-source-type-unsupported',
      'The selected Plan account is not an ordinary-withdrawal source supported by the action contract.',
    );
  }
  return null;
}

/**
 * A joint source and one of another owner get the same reason code; only the kind of issue and the
 * detail tell them apart.
 */
export function conversionSourceIssue(account: Account, personId: string): AllocatorIssue | null {
  const { ownerPersonId } = account;
  if (ownerPersonId === null) {
    return unfit(
      account,
      SOURCE,
      'conversion-source-owner-mismatch',
      'The Plan records this conversion source as joint and cannot prove one conversion owner.',
      personId,
    );
  }
  if (ownerPersonId !== personId) {
    return unfit(
      account,
      SOURCE,
      'conversion-source-owner-mismatch',
      'The selected conversion source is not individually owned by the conversion person.',
      personId,
    );
  }
  if (account.type !== 'traditional') {
    return unfit(
      account,
      SOURCE,
      'conversion-source-not-convertible',
      'The selected source is not a convertible traditional account.',
    );
  }
  // Any value but undefined rules the account out, whatever the details of the inheritance are.
  if (account.inherited !== undefined) {
    return unfit(
      account,
      SOURCE,
      'conversion-inherited-source',
      'Inherited sources are outside the supported conversion contract.',
    );
  }
  return null;
}

/**
 * Checks the destination alone. Whether the sources suit the conversion is settled for each of
 * them by `conversionSourceIssue`.
 */
export function conversionDestinationIssue(
  account: Account,
  personId: string,
): AllocatorIssue | null {
  const { ownerPersonId } = account;
  if (ownerPersonId === null) {
    return unfit(
      account,
      DESTINATION,
      'conversion-destination-owner-mismatch',
      'The Plan records this Roth destination as joint and cannot prove one conversion owner.',
      personId,
    );
  }
  if (ownerPersonId !== personId) {
    return unfit(
      account,
      DESTINATION,
      'conversion-destination-owner-mismatch',
      'The selected Roth destination is not individually owned by the conversion person.',
      personId,
    );
  }
  if (account.type !== 'roth') {
    return unfit(
      account,
      DESTINATION,
      'conversion-destination-incompatible',
      'The selected destination is not a Roth account.',
    );
  }
  // A Roth account of an employer plan passes the check of the type and is stopped only here, with
  // a code of its own.
  if (account.kind !== 'ira') {
    return unfit(
      account,
      DESTINATION,
      'conversion-employer-destination-unsupported',
      'An employer Roth destination requires same-plan evidence that this identity-only slice cannot infer.',
    );
  }
  return null;
}

export function qcdSourceIssue(account: Account, donorPersonId: string): AllocatorIssue | null {
  const { ownerPersonId } = account;
  // One comparison covers both a joint account and one of another owner, since null is not the
  // donor's id. `unfit` still gives the joint account the kind `ambiguousIdentity`.
  if (ownerPersonId !== donorPersonId) {
    return unfit(
      account,
      QCD_SOURCE,
      'qcd-source-owner-mismatch',
      'The QCD source must be an individually owned IRA whose owner is the named donor.',
      donorPersonId,
    );
  }
  // Both conditions are needed: a traditional account in an employer plan fails by its kind, and a
  // Roth IRA by its type.
  if (account.type !== 'traditional' || account.kind !== 'ira') {
    return unfit(
      account,
      QCD_SOURCE,
      'qcd-source-not-ira',
      'The QCD source must be an eligible IRA rather than an employer plan or another account type.',
    );
  }
  // Unlike the check of an inherited conversion source, this one also names the person in the
  // reason.
  if (account.inherited !== undefined) {
    return unfit(
      account,
      QCD_SOURCE,
      'qcd-inherited-basis-unsupported',
      'Beneficiary-held IRA tax-pool classification is outside the implementation-ready v1 QCD contract.',
      donorPersonId,
    );
  }
  return null;
}

/**
 * Builds the issue of an unfit account: `ambiguousIdentity` if the account is joint, because the
 * plan does not say whose it is, and otherwise `ineligibleIdentity`.
 */
function unfit(
  { id: accountId, ownerPersonId }: Account,
  field: string,
  code: ActionReasonCode,
  detail: string,
  personId?: string,
): AllocatorIssue {
  const kind = ownerPersonId === null ? 'ambiguousIdentity' : 'ineligibleIdentity';
  // Without a person the member is left out altogether rather than set to undefined.
  const about = personId === undefined ? { accountId } : { personId, accountId };
  return allocatorIssue(kind, field, detail, code, about);
}
