/*
 * Checks the stated facts of a gift against the plan and, if they hold, has the ids derived from
 * them. One review collects the issues of all checks, including those on the source account, so
 * the caller learns of them together. Ids are derived only when that list is empty and both donor
 * and source were found.
 */
import { isPlainRecord, type JsonRecord } from '../../foundation/jsonValues.ts';
import type { Plan } from '../../model/planSchema.ts';
import {
  type AllocationResult,
  allocatedRequest,
  blocked,
  type CandidateSource,
} from './allocatedRequest.ts';
import { allocatorIssue } from './allocatorIssue.ts';
import { IntentReview, isPositiveUsdCents } from './intentReview.ts';
import { qcdSourceIssue } from './sourceChecks.ts';

/**
 * Any other member is reported as an issue. A gift that states a `personId` is therefore refused.
 */
const MEMBERS = [
  'kind',
  'year',
  'executionDate',
  'executionSequence',
  'requestedAmount',
  'donorPersonId',
  'provenance',
  'sourceAllocation',
  'charity',
];

/** Allocates the ids of a gift, which one IRA pays to one charity. */
export function allocateQcdIdentity(plan: Plan, intent: JsonRecord): AllocationResult {
  // An undated gift is hashed with an explicit null, while the request built from `stated` still
  // has no date.
  const { year, executionDate = null, executionSequence, requestedAmount, charity } = intent;
  const review = new IntentReview(plan);
  review.checkMembers(intent, MEMBERS, (name) => ({
    field: name,
    detail: `Unexpected QCD candidate field "${name}" is not part of the explicit identity-allocation contract.`,
  }));
  const donor = review.soleRow(plan.household.people, intent['donorPersonId'], {
    field: 'donorPersonId',
    code: 'person-not-found',
    required: 'An explicit stable Plan donor person ID is required.',
    name: 'QCD donor ID',
  });
  const donorPersonId = donor?.id ?? null;
  review.checkCents(
    requestedAmount,
    'requestedAmount',
    'The requested QCD amount must be a positive safe-integer USD cent count.',
  );
  const source = sourceOf(plan, donorPersonId, intent, review);
  if (review.issues.length > 0 || donorPersonId === null || source === null) {
    return blocked(review.issues);
  }

  // The raw source is dropped because the request carries an `allocation` with an id instead. The
  // provenance stays in the request but is not among the facts, so it does not affect the id.
  const { sourceAllocation: _, ...stated } = intent;
  return allocatedRequest(plan, {
    facts: {
      planId: plan.id,
      kind: 'qcd',
      year,
      executionDate,
      executionSequence,
      requestedAmount,
      donorPersonId,
      sourceAccountId: source.sourceAccountId,
      charity,
    },
    unserializable: 'QCD candidate facts are not losslessly serializable for stable identity.',
    personId: donorPersonId,
    sources: [source],
    destinationRothAccountId: null,
    requestOf: (actionId, [allocation]) => ({ ...stated, actionId, allocation }),
  });
}

function sourceOf(
  plan: Plan,
  donorPersonId: string | null,
  { requestedAmount, sourceAllocation }: JsonRecord,
  review: IntentReview,
): CandidateSource | null {
  if (!isPlainRecord(sourceAllocation)) {
    const detail = 'One explicit QCD source-account allocation is required.';
    review.issues.push(
      allocatorIssue('missingIdentity', 'sourceAllocation', detail, 'source-account-not-found'),
    );
    return null;
  }
  const { sourceAccountId, requestedAmount: amount } = sourceAllocation;
  review.checkMembers(sourceAllocation, ['sourceAccountId', 'requestedAmount'], (name) => ({
    field: `sourceAllocation.${name}`,
    detail: `Unexpected QCD source-allocation field "${name}" will not be overwritten or treated as identity evidence.`,
  }));
  const amountField = 'sourceAllocation.requestedAmount';
  review.checkCents(
    amount,
    amountField,
    'The QCD source amount must be a positive safe-integer USD cent count.',
  );
  // The amounts are compared only if both are valid. An invalid one has already been reported, and
  // a mismatch would only repeat that: 500 against 501 is refused here, 500 against 500.5 is not.
  if (isPositiveUsdCents(amount) && isPositiveUsdCents(requestedAmount)) {
    if (amount !== requestedAmount) {
      const detail = 'The QCD source-allocation cents must exactly equal the requested amount.';
      review.refuseAmount(amountField, detail);
    }
  }
  const account = review.soleRow(plan.accounts, sourceAccountId, {
    field: 'sourceAllocation.sourceAccountId',
    code: 'source-account-not-found',
    required: 'An explicit stable Plan QCD source-account ID is required.',
    name: 'QCD source account ID',
  });
  // Without a donor there is nobody to compare the owner with, so the account is not judged.
  if (account === null || donorPersonId === null) return null;
  const issue = qcdSourceIssue(account, donorPersonId);
  if (issue !== null) review.issues.push(issue);
  // A source can be returned even though an issue was just added. The caller must look at the
  // issues as well as at this result.
  return isPositiveUsdCents(amount)
    ? { sourceAccountId: account.id, requestedAmount: amount }
    : null;
}
