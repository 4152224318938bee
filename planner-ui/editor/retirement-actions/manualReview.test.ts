/*
 * Exercises the whole replacement review: what a successful one returns, which inputs are refused
 * and with which issues, and how ids are derived and kept unique. The intent is produced once by
 * the real builder from a complete draft, and tests vary it or the actions around it. Refusals are
 * compared as short texts of kind and field, so wording can change without breaking them. Where an
 * id has to be known beforehand, a test runs a successful review first and reads it from the
 * result.
 */
import { expect, test } from 'vitest';
import { deriveActionStructuralId } from '#engine/foundation/structuralIds.ts';
import { buildRetirementActionManualIntent } from './manualIntent.ts';
import { reviewAndReplaceRetirementActionManually } from './manualReview.ts';
import {
  CONVERSION,
  reviewPlan,
  targetOf,
  WITHDRAWAL,
  WITHDRAWAL_DRAFT,
} from './testing/reviewPlan.ts';

const built = buildRetirementActionManualIntent(
  targetOf(reviewPlan(), 'withdraw'),
  WITHDRAWAL_DRAFT,
  reviewPlan(),
);
/**
 * Null if the builder refuses the draft. The review then finds no replacement to work with, and
 * the tests that expect success fail.
 */
const intent = built.ok ? built.intent : null;

/** What Ann's conversion has in common with the withdrawal that pays its tax. */
const named = {
  year: 2028,
  requestedAmount: 500,
  provenance: { source: 'manual' },
  personId: 'ann',
  executionDate: '2028-02-01',
};
/**
 * Points to the conversion through `referenceId`, while `payee` points back through
 * `withdrawalActionId`. Both fall on the same day, with the payment at sequence 1 and the
 * conversion at 2. Using one without the other leaves a dangling reference, which some tests want
 * and others avoid by changing the purpose.
 */
const payer = {
  ...named,
  actionId: 'payer',
  kind: 'ordinaryWithdrawal',
  executionSequence: 1,
  allocations: [{ allocationId: 'payer part', sourceAccountId: 'cash', requestedAmount: 500 }],
  purpose: { kind: 'taxPayment', referenceId: 'payee' },
};
const payee = {
  ...named,
  actionId: 'payee',
  kind: 'rothConversion',
  executionSequence: 2,
  allocations: [{ allocationId: 'payee part', sourceAccountId: 'ira', requestedAmount: 500 }],
  destinationRothAccountId: 'roth',
  taxFunding: { kind: 'linkedWithdrawal', withdrawalActionId: 'payer' },
};

/**
 * `changes` overrides whole top-level fields of the intent: a new `sourceAllocations`, for
 * example, replaces the list and isn't merged into it.
 */
function review(actions: readonly object[], targetActionId = 'withdraw', changes: object = {}) {
  const plan = reviewPlan(actions);
  const replacementIntent = { ...intent, ...changes };
  return reviewAndReplaceRetirementActionManually({ plan, targetActionId, replacementIntent });
}

/** Each issue as "kind field". */
function issuesOf(result: ReturnType<typeof review>): readonly string[] {
  return result.status === 'replacementReady'
    ? []
    : result.issues.map(({ kind, field }) => `${kind} ${field}`);
}

test('the replacement stands where the target stood, with evidence of both', () => {
  // The target sits at index 1, between other actions, so that a replacement put first or last
  // would be noticed. The linked pair is present to show that it may stay when neither half is the
  // target.
  const plan = reviewPlan([CONVERSION, WITHDRAWAL, payee, payer]);
  const result = reviewAndReplaceRetirementActionManually({
    plan,
    targetActionId: 'withdraw',
    replacementIntent: intent,
  });
  expect(result).toMatchObject({
    status: 'replacementReady',
    target: WITHDRAWAL,
    replacement: { kind: 'ordinaryWithdrawal' },
    evidence: {
      evidenceId: expect.stringMatching(/^retirement-action-manual-review:[0-9a-f]{64}$/),
      target: { originalPlanIndex: 1, provenanceSource: 'migration' },
      preservedActionIds: ['convert', 'payee', 'payer'],
    },
  });
  // The gap in the pattern skips the target at index 1. Putting the replacement there gives the
  // expected schedule.
  const [first, , ...others] = plan.strategies.retirementActions;
  const retirementActions = [first, result.replacement, ...others];
  // Compares the entire plan, so a change anywhere outside the schedule fails too.
  expect(result.plan).toEqual({ ...plan, strategies: { ...plan.strategies, retirementActions } });
  // Samples a nested object, since freezing the result's top level alone would leave the accounts
  // open to change.
  expect(Object.isFrozen(result.plan?.accounts[0])).toBe(true);
});

test('the evidence has an id that follows from all that was reviewed', () => {
  // The allocation ids run against the order of the list: sorting by id would put stocks first,
  // while the records below are expected as cash, then stocks. The parts of 200 and 300 make up
  // the 500 requested.
  const allocations = [
    { allocationId: 'z', sourceAccountId: 'cash', requestedAmount: 200 },
    { allocationId: 'a', sourceAccountId: 'stocks', requestedAmount: 300 },
  ];
  // The purpose becomes a goal because the conversion whose tax this withdrawal pays isn't in this
  // plan.
  const result = review([WITHDRAWAL, { ...payer, allocations, purpose: { kind: 'goal' } }]);
  // Fails with a clear message, and narrows the type so that the evidence and plan can be read
  // below.
  if (result.status !== 'replacementReady') throw new Error('The review was refused');
  const { evidence, replacement, plan } = result;
  const [person] = plan.household.people;
  const records = (...ids: readonly string[]) => ({
    person,
    sourceAccounts: ids.map((id) => plan.accounts.find((account) => account.id === id)),
    destinationRothAccount: null,
  });
  // Rebuilds by hand the value from which the id is derived. A field added to or dropped from the
  // review's own version gives a different id, so both have to change together.
  const reviewed = {
    planId: plan.id,
    target: evidence.target,
    replacement,
    preservedActions: plan.strategies.retirementActions.slice(1),
    allocatorEvidence: evidence.allocatorEvidence,
    identityRecords: {
      replacement: records('cash'),
      target: null,
      preserved: [records('cash', 'stocks')],
    },
  };
  expect(evidence.evidenceId).toBe(
    deriveActionStructuralId('retirement-action-manual-review', [reviewed]),
  );
});

const SCHEDULE = 'plan.strategies.retirementActions';

// Each row holds the arguments of `review` and the complete list of issues. The row with three
// faults shows that they are reported together and sorted by text: amount, kind, year.
test.each<[string, Parameters<typeof review>, string[]]>([
  ['an action that is not there', [[WITHDRAWAL], 'other'], ['targetMissing targetActionId']],
  ['no target', [[WITHDRAWAL], ' '], ['invalidInput targetActionId']],
  [
    'a target that a program made',
    [[{ ...payer, provenance: { source: 'optimizer' }, purpose: { kind: 'goal' } }], 'payer'],
    ['targetProvenanceUnsupported target.provenance.source'],
  ],
  [
    'a replacement that a program made',
    [[WITHDRAWAL], 'withdraw', { provenance: { source: 'optimizer' } }],
    ['replacementProvenanceInvalid replacementIntent.provenance.source'],
  ],
  [
    'another family, year and amount, in the order of their texts',
    [[CONVERSION], 'convert', { year: 2029, requestedAmount: 501 }],
    [
      'replacementAmountMismatch replacementIntent.requestedAmount',
      'replacementKindMismatch replacementIntent.kind',
      'replacementYearMismatch replacementIntent.year',
    ],
  ],
  [
    'a target whose other half would stay',
    [[payer, payee], 'payer'],
    [`dependentActionReference ${SCHEDULE}.0`],
  ],
  [
    'a replacement that pays the tax of another action',
    [[WITHDRAWAL], 'withdraw', { purpose: { kind: 'taxPayment', referenceId: 'convert' } }],
    ['dependentActionReference replacementIntent.purpose.referenceId'],
  ],
  [
    'a source of somebody else’s',
    [
      [WITHDRAWAL],
      'withdraw',
      { sourceAllocations: [{ sourceAccountId: 'benCash', requestedAmount: 500 }] },
    ],
    ['allocatorBlocked replacementIntent.sourceAllocations.0.sourceAccountId'],
  ],
])('refuses %s', (_, asked, issues) => {
  const result = review(...asked);
  expect(result).toMatchObject({ status: 'blocked', plan: null });
  expect(issuesOf(result)).toEqual(issues);
});

test('refuses what holds more or less than a review takes', () => {
  const plan = reviewPlan([WITHDRAWAL]);
  const asked = { plan, targetActionId: 'withdraw' };
  // Passes the input as it is, because `review` would always supply a plan and an intent.
  const refusal = (input: unknown) => issuesOf(reviewAndReplaceRetirementActionManually(input));
  expect(refusal(asked)).toEqual(['replacementMissing replacementIntent']);
  // An unknown key is refused by name and not ignored.
  expect(refusal({ ...asked, when: 'now' })).toEqual(['invalidInput when']);
  expect(refusal({ ...asked, plan: null })).toEqual(['invalidInput $']);
  // A function can't be cloned, so this input fails before any field is examined. That is why the
  // issue names the root, `$`, and not the intent.
  expect(refusal({ ...asked, replacementIntent: () => intent })).toEqual(['invalidInput $']);
  // Lengthening the array leaves a hole at index 1. `asked` refers to the same plan, so the next
  // call sees it and must name that position.
  plan.strategies.retirementActions.length = 2;
  expect(refusal(asked)).toEqual([`invalidInput ${SCHEDULE}.1`]);
});

test('says why gifts are not replaced', () => {
  const gift = { ...CONVERSION, kind: 'legacyAggregateQcd', legacyField: 'qcdAnnual' };
  // The blank id adds a second problem, to show that it is reported next to the unsupported kind
  // and doesn't hide it. The evidence then has null for the plan's id.
  const plan = { ...reviewPlan([gift]), id: ' ' };
  // No replacement is passed, yet none is reported missing, since gifts are turned away before the
  // intent is looked at.
  const result = reviewAndReplaceRetirementActionManually({ plan, targetActionId: 'convert' });
  expect(result).toMatchObject({
    status: 'manualReviewRequired',
    evidence: { planId: null, unsupportedKind: 'legacyAggregateQcd' },
  });
  expect(issuesOf(result)).toEqual([
    'invalidInput plan.id',
    'targetKindUnsupported targetActionId',
  ]);
});

test('gives no id that names something else', () => {
  const ready = review([WITHDRAWAL]);
  if (ready.status !== 'replacementReady') throw new Error('The review was refused');
  const { evidence, replacement } = ready;

  // A scenario isn't among the things from which the evidence id is derived, so adding one leaves
  // the id as it was. The second review arrives at the same id and finds it taken.
  const scenarios = [{ id: evidence.evidenceId, name: 'Scenario', patch: {} }];
  const plan = { ...reviewPlan([WITHDRAWAL]), scenarios };
  const asked = { plan, targetActionId: 'withdraw', replacementIntent: intent };
  expect(issuesOf(reviewAndReplaceRetirementActionManually(asked))).toEqual([
    'reviewEvidenceCollision evidence.evidenceId',
  ]);

  // Here the id of the future replacement is used by an allocation of the target itself. An id
  // counts as taken even if its holder is about to be replaced.
  const allocations = [{ ...payer.allocations[0], allocationId: replacement.actionId }];
  const lookalike = { ...payer, allocations, purpose: { kind: 'goal' } };
  expect(issuesOf(review([lookalike], 'payer'))).toEqual([
    'replacementIdentityCollision replacementIntent',
  ]);
});
