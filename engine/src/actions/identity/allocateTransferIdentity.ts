/*
 * Checks the intent of a withdrawal or conversion against the plan and, if nothing is wrong, hands
 * its facts to `allocatedRequest`, which derives the ids. The checks share one `IntentReview` and
 * go on after a problem, so a blocked result can name several issues at once, in the order of the
 * checks. The helpers may therefore return partial sources or a null id; this does no harm, since
 * the facts are used only if the review has stayed empty. The shapes of `purpose` and `taxFunding`
 * are hardly checked here, so their facts are read with defaults and the schema judges the
 * finished request.
 */
import { compareCodeUnits } from '../../foundation/codeUnitOrder.ts';
import { isPlainRecord, type JsonRecord } from '../../foundation/jsonValues.ts';
import type { Plan } from '../../model/planSchema.ts';
import {
  type AllocationResult,
  allocatedRequest,
  blocked,
  type CandidateSource,
} from './allocatedRequest.ts';
import { allocatorIssue, invalidIntent } from './allocatorIssue.ts';
import { IntentReview, isPositiveUsdCents, isStableId } from './intentReview.ts';
import {
  conversionDestinationIssue,
  conversionSourceIssue,
  ordinarySourceIssue,
} from './sourceChecks.ts';

type TransferKind = 'ordinaryWithdrawal' | 'rothConversion';

const SHARED_MEMBERS = [
  'kind',
  'year',
  'executionDate',
  'executionSequence',
  'requestedAmount',
  'personId',
  'provenance',
  'sourceAllocations',
];

/**
 * A member that belongs only to the other kind counts as unexpected: an `ordinaryWithdrawal` with
 * `taxFunding` is blocked. An absent member is not reported by this comparison, only by the check
 * that needs it.
 */
const MEMBERS: Readonly<Record<TransferKind, readonly string[]>> = {
  ordinaryWithdrawal: [...SHARED_MEMBERS, 'purpose'],
  rothConversion: [...SHARED_MEMBERS, 'destinationRothAccountId', 'taxFunding'],
};

/**
 * Allocates the ids of a withdrawal or a conversion, which may draw on several accounts of one
 * person.
 */
export function allocateTransferIdentity(
  plan: Plan,
  kind: TransferKind,
  intent: JsonRecord,
): AllocationResult {
  // An absent date becomes null in the facts, while the request, which is built from `stated`,
  // leaves it absent.
  const { year, executionDate = null, executionSequence, requestedAmount } = intent;
  const review = new IntentReview(plan);
  review.checkMembers(intent, MEMBERS[kind], (name) => ({
    field: name,
    detail: `Unexpected candidate field "${name}" is not part of the explicit identity-allocation contract.`,
  }));
  const person = review.soleRow(plan.household.people, intent['personId'], {
    field: 'personId',
    code: 'person-not-found',
    required: 'An explicit stable Plan person ID is required.',
    name: 'person ID',
  });
  // Without a person the checks of ids and amounts still run, but those of ownership are skipped,
  // because there is nobody to compare an owner with.
  const personId = person?.id ?? null;
  review.checkCents(
    requestedAmount,
    'requestedAmount',
    'The requested amount must be a positive safe-integer USD cent count.',
  );
  const sources = sourcesOf(plan, kind, personId, intent, review);
  const isConversion = kind === 'rothConversion';
  const destinationRothAccountId = isConversion
    ? destinationOf(plan, personId, intent, review)
    : null;
  if (isConversion) checkFunding(intent, review);
  // `soleRow` adds an issue whenever it returns null, so the second condition never decides alone;
  // it tells the type checker that `personId` is a string from here on.
  if (review.issues.length > 0 || personId === null) return blocked(review.issues);

  // The request carries `allocations`, which have ids, in place of the intent's own list of
  // sources.
  const { sourceAllocations: _, ...stated } = intent;
  // `provenance` is not among the facts, so two intents that differ only in it get the same ids.
  // It still reaches the request through `stated`.
  return allocatedRequest(plan, {
    facts: {
      planId: plan.id,
      kind,
      year,
      executionDate,
      executionSequence,
      requestedAmount,
      personId,
      sourceAllocations: sources,
      destinationRothAccountId,
      purpose: isConversion ? null : purposeFacts(intent),
      taxFunding: isConversion ? taxFundingFacts(intent) : null,
    },
    unserializable: 'Candidate facts are not losslessly serializable for stable identity.',
    personId,
    sources,
    destinationRothAccountId,
    requestOf: (actionId, allocations) => ({ ...stated, actionId, allocations }),
  });
}

/** The accounts on which the action can draw, sorted by id. Adds what is wrong to `review`. */
function sourcesOf(
  plan: Plan,
  kind: TransferKind,
  personId: string | null,
  { requestedAmount, sourceAllocations }: JsonRecord,
  review: IntentReview,
): CandidateSource[] {
  const items: readonly unknown[] = Array.isArray(sourceAllocations) ? sourceAllocations : [];
  // `every` is true of an empty list, so the length needs its own test. If some items are not
  // records, the list gets one issue, and the loop below skips those items but still checks the
  // others.
  if (items.length === 0 || !items.every(isPlainRecord)) {
    const detail = 'At least one explicit source-account allocation is required.';
    review.issues.push(
      allocatorIssue('missingIdentity', 'sourceAllocations', detail, 'source-account-not-found'),
    );
  }
  const roleIssue = kind === 'rothConversion' ? conversionSourceIssue : ordinarySourceIssue;
  const named = new Set<unknown>();
  const sources: CandidateSource[] = [];
  // The index is the position in the intent, not in the sorted result, so a fault in the second
  // item is reported at `sourceAllocations.1`.
  for (const [index, item] of items.entries()) {
    if (!isPlainRecord(item)) continue;
    const { sourceAccountId, requestedAmount: amount } = item;
    const path = `sourceAllocations.${index}`;
    const field = `${path}.sourceAccountId`;
    review.checkMembers(item, ['sourceAccountId', 'requestedAmount'], (name) => ({
      field: `${path}.${name}`,
      detail: `Unexpected source-allocation field "${name}" will not be overwritten or treated as identity evidence.`,
    }));
    review.checkCents(
      amount,
      `${path}.requestedAmount`,
      'Every source amount must be a positive safe-integer USD cent count.',
    );
    // Only usable ids count as duplicates. Two items with a blank id each go on to `soleRow`,
    // which reports each id as missing.
    if (isStableId(sourceAccountId) && named.has(sourceAccountId)) {
      const detail = 'A source account may appear at most once in one candidate.';
      review.issues.push(
        allocatorIssue('duplicateIdentity', field, detail, 'duplicate-source-account'),
      );
      continue;
    }
    named.add(sourceAccountId);
    const account = review.soleRow(plan.accounts, sourceAccountId, {
      field,
      code: 'source-account-not-found',
      required: 'Every allocation requires an explicit stable Plan account ID.',
      name: 'source account ID',
    });
    if (account === null || personId === null) continue;
    const issue = roleIssue(account, personId);
    // The role check names a general field; it is replaced by the path of this item, so that the
    // user can tell which source is meant.
    if (issue !== null) review.issues.push({ ...issue, field });
    else if (isPositiveUsdCents(amount)) {
      // A source with a bad amount is left out without a further issue, because `checkCents` has
      // already added one.
      sources.push({ sourceAccountId: account.id, requestedAmount: amount });
    }
  }
  checkSum(items, requestedAmount, review);
  // The sources are part of the facts, so their order would change the ids. Sorting makes an
  // intent that lists accounts b and a yield the same facts as one that lists a and b.
  return sources.sort((a, b) => compareCodeUnits(a.sourceAccountId, b.sourceAccountId));
}

function checkSum(items: readonly unknown[], requestedAmount: unknown, review: IntentReview): void {
  const amounts = items.filter(isPlainRecord).map((item) => item['requestedAmount']);
  // The sum is compared only if every amount is valid. Otherwise an issue exists already, and
  // `BigInt` would throw on a fraction or on most other values.
  if (items.length === 0 || !amounts.every(isPositiveUsdCents)) return;
  // The total of several safe integers can exceed the safe range, where numbers lose single cents;
  // bigints stay exact. Amounts of 300 and 200 match a request of 500 but not one of 499.
  const total = amounts.reduce((sum, amount) => sum + BigInt(amount), 0n);
  if (isPositiveUsdCents(requestedAmount) && total !== BigInt(requestedAmount)) {
    review.refuseAmount(
      'sourceAllocations',
      'The exact source-allocation cent sum must equal the requested amount.',
    );
  }
}

function destinationOf(
  plan: Plan,
  personId: string | null,
  { destinationRothAccountId }: JsonRecord,
  review: IntentReview,
): string | null {
  const account = review.soleRow(plan.accounts, destinationRothAccountId, {
    field: 'destinationRothAccountId',
    code: 'conversion-destination-not-found',
    required: 'An explicit stable Plan Roth destination account ID is required.',
    name: 'Roth destination account ID',
  });
  if (account === null || personId === null) return null;
  const issue = conversionDestinationIssue(account, personId);
  if (issue !== null) review.issues.push(issue);
  // The id is returned even if the account is unfit; the issue just added keeps it from being
  // used.
  return account.id;
}

function checkFunding({ taxFunding }: JsonRecord, review: IntentReview): void {
  // Other kinds of funding, and values that are not records, pass here and are left to the schema
  // in `allocatedRequest`.
  if (!isPlainRecord(taxFunding) || taxFunding['kind'] !== 'linkedWithdrawal') return;
  const detail =
    'Linked conversion funding requires coordinated pair allocation because each action references the other action identity.';
  review.issues.push(invalidIntent('taxFunding', detail));
}

function purposeFacts({ purpose }: JsonRecord) {
  // Other members of the purpose do not enter the facts and so do not affect the ids. An absent
  // member and an explicit null give the same facts.
  const { kind = null, referenceId = null } = isPlainRecord(purpose) ? purpose : {};
  return { kind, referenceId };
}

function taxFundingFacts({ taxFunding }: JsonRecord) {
  if (!isPlainRecord(taxFunding)) return null;
  const { kind = null, amount = null, attested = null } = taxFunding;
  // Each kind keeps only the members that count for it. With `conversionPrincipalWithholding`, an
  // amount of 100 and an `attested` flag, the facts hold the kind and the 100 but not the flag.
  switch (kind) {
    case 'externalCash':
      return { kind, amount, attested };
    case 'conversionPrincipalWithholding':
      return { kind, amount };
    default:
      return { kind };
  }
}
