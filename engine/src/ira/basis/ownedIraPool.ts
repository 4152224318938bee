// The IRAs behind a Form 8606 that is filled in from the household's own records
// (`ownedIraYear.ts`). The program does not use them yet: a projection reads its own balances in
// `annualReplay.ts`.

import { compareCodeUnits } from '../../foundation/codeUnitOrder.ts';
import {
  type AccountId,
  asAccountId,
  asPersonId,
  asUsdCents,
  type PersonId,
  type UsdCents,
} from '../../model/fieldKinds.ts';
import {
  exactSum,
  repetitionGuard,
  requireCents,
  requireNonblankId,
} from './basisEvidenceFields.ts';

// Do not reorder the members of the objects that are built here: evidence ids are hashes that
// depend on their order.

/** One of the IRAs that are taxed together, as of the end of a year. */
export interface OwnedNonRothIraPoolMember {
  readonly sourceAccountId: AccountId;
  readonly ownerPersonId: PersonId;
  readonly accountType: 'traditional';
  readonly accountKind: 'ira';
  readonly inheritanceStatus: 'owned';
  readonly subtype: 'traditional' | 'sep' | 'simple';
  readonly yearEndApplicableBalanceAmount: UsdCents;
  readonly iraClassificationEvidenceId: string;
  readonly accountOwnershipEvidenceId: string;
}

/** The statement that a pool holds all of an owner's traditional IRAs. */
export interface CompleteIraPoolEvidence {
  readonly predicate: 'completeOwnedNonRothIraPoolForOwnerAndTaxYear';
  readonly ownerPersonId: PersonId;
  readonly ownerWideNonRothIraPoolId: string;
  readonly taxYear: number;
  readonly accountIds: readonly AccountId[];
  readonly yearEndApplicablePoolBalanceAmount: UsdCents;
  readonly evidenceId: string;
}

/**
 * Returns the members sorted by account id. Throws unless there is at least one, and all are
 * different IRAs of this owner, each with evidence of its own.
 */
export function validatePoolMembers(
  members: readonly OwnedNonRothIraPoolMember[],
  ownerPersonId: PersonId,
): readonly OwnedNonRothIraPoolMember[] {
  if (members.length === 0) {
    throw new RangeError('An owned non-Roth IRA pool requires at least one account');
  }
  const refuseAccount = repetitionGuard('Owned non-Roth IRA pool account IDs must be unique');
  const refuseClassification = repetitionGuard('IRA-classification evidence IDs must be unique');
  const refuseOwnership = repetitionGuard('Account-ownership evidence IDs must be unique');
  const canonical = members.map((member) => {
    const sourceAccountId = asAccountId(member.sourceAccountId);
    if (asPersonId(member.ownerPersonId) !== ownerPersonId) {
      throw new RangeError('Every owned non-Roth IRA pool member must share its owner');
    }
    const { accountType, accountKind, inheritanceStatus, subtype } = member;
    if (
      accountType !== 'traditional' ||
      accountKind !== 'ira' ||
      inheritanceStatus !== 'owned' ||
      !POOL_SUBTYPES.has(subtype)
    ) {
      throw new RangeError(
        'Owned non-Roth IRA pool members must be owned traditional, SEP, or SIMPLE IRAs',
      );
    }
    const { iraClassificationEvidenceId, accountOwnershipEvidenceId } = member;
    requireNonblankId(iraClassificationEvidenceId, 'IRA-classification evidence ID');
    requireNonblankId(accountOwnershipEvidenceId, 'Account-ownership evidence ID');
    refuseAccount(sourceAccountId);
    refuseClassification(iraClassificationEvidenceId);
    refuseOwnership(accountOwnershipEvidenceId);
    return Object.freeze({
      sourceAccountId,
      ownerPersonId,
      accountType,
      accountKind,
      inheritanceStatus,
      subtype,
      yearEndApplicableBalanceAmount: asUsdCents(member.yearEndApplicableBalanceAmount),
      iraClassificationEvidenceId,
      accountOwnershipEvidenceId,
    });
  });
  return Object.freeze(
    canonical.sort((a, b) => compareCodeUnits(a.sourceAccountId, b.sourceAccountId)),
  );
}

const POOL_SUBTYPES: ReadonlySet<string> = new Set(['traditional', 'sep', 'simple']);

/**
 * Returns the statement with sorted account ids. Throws unless it is about this pool, and states
 * exactly its members and their total balance.
 */
export function validateCompletePool(
  evidence: CompleteIraPoolEvidence,
  pool: {
    readonly ownerPersonId: PersonId;
    readonly ownerWideNonRothIraPoolId: string;
    readonly taxYear: number;
    readonly members: readonly OwnedNonRothIraPoolMember[];
  },
): CompleteIraPoolEvidence {
  const { predicate, taxYear, ownerWideNonRothIraPoolId: poolId } = evidence;
  const evidenceId = requireNonblankId(evidence.evidenceId, 'Complete IRA pool evidence ID');
  if (
    predicate !== 'completeOwnedNonRothIraPoolForOwnerAndTaxYear' ||
    evidence.ownerPersonId !== pool.ownerPersonId ||
    requireNonblankId(poolId, 'Complete IRA pool ID') !== pool.ownerWideNonRothIraPoolId ||
    taxYear !== pool.taxYear
  ) {
    throw new RangeError(
      'Complete IRA pool evidence must bind the classifier owner, pool, and tax year',
    );
  }
  const accountIds = evidence.accountIds.map(asAccountId).sort(compareCodeUnits);
  const isSameSet =
    accountIds.length === pool.members.length &&
    pool.members.every(({ sourceAccountId }, index) => sourceAccountId === accountIds[index]);
  if (!isSameSet) {
    throw new RangeError(
      'Complete IRA pool evidence account set must exactly match the classified members',
    );
  }
  const balances = pool.members.map((member) => member.yearEndApplicableBalanceAmount);
  const total = requireCents(exactSum(balances), 'Complete IRA pool member balances');
  if (asUsdCents(evidence.yearEndApplicablePoolBalanceAmount) !== total) {
    throw new RangeError(
      'Complete IRA pool member balances must equal its authoritative aggregate',
    );
  }
  return Object.freeze({
    predicate,
    ownerPersonId: pool.ownerPersonId,
    ownerWideNonRothIraPoolId: poolId,
    taxYear,
    accountIds: Object.freeze(accountIds),
    yearEndApplicablePoolBalanceAmount: total,
    evidenceId,
  });
}
