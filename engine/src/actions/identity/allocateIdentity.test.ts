/*
 * Tests how identities are allocated for withdrawals, conversions and gifts. Valid intents are
 * built from a few shared records, and each case changes the one or two facts it is about. The
 * first group recomputes the ids from the exact text that is hashed, and the second lists the
 * issues of refused intents, in order. The last tests cover large amounts, a plan without an id,
 * and input that cannot be copied as plain data.
 */
import { describe, expect, it, test } from 'vitest';
import type { JsonRecord } from '../../foundation/jsonValues.ts';
import { sha256 } from '../../foundation/structuralIds.ts';
import type { Plan } from '../../model/planSchema.ts';
import { samplePlan } from '../../model/testing/samplePlan.ts';
import { sampleQcd } from '../testing/sampleRequests.ts';
import type { AllocationResult } from './allocatedRequest.ts';
import { allocateRetirementActionCandidateIdentity as allocate } from './allocateIdentity.ts';

/** The sample plan with more accounts that belong to Ann or Ben alone. */
function planOfAnn(): Plan {
  const plan = samplePlan();
  // Shared by the new accounts. It names Ann as the owner, so Ben's accounts must state their own
  // `ownerPersonId` after the spread, or they would become hers.
  const account = {
    ownerPersonId: 'ann',
    annualReturnPct: null,
    balance: 100_000,
    annualContribution: 0,
  };
  plan.accounts.push(
    { id: 'cash', name: 'Cash', ...account, type: 'cash' },
    { id: 'ira2', name: 'Second IRA', ...account, type: 'traditional', kind: 'ira' },
    { id: '401k', name: '401(k)', ...account, type: 'traditional', kind: 'employer' },
    { id: 'roth401k', name: 'Roth 401(k)', ...account, type: 'roth', kind: 'employer' },
    {
      id: 'inherited',
      name: 'From her father',
      ...account,
      type: 'traditional',
      kind: 'ira',
      inherited: { ownerDeathYear: 2022, decedentHadStartedRmds: true },
    },
    {
      id: 'benIra',
      name: 'Ben IRA',
      ...account,
      ownerPersonId: 'ben',
      type: 'traditional',
      kind: 'ira',
    },
    {
      id: 'benRoth',
      name: 'Ben Roth',
      ...account,
      ownerPersonId: 'ben',
      type: 'roth',
      kind: 'ira',
    },
  );
  return plan;
}

/**
 * Both parameters are unknown so that cases can pass broken values such as 500.5. The default of
 * 500 equals the requested amount in `base`, so a single default source adds up.
 */
const source = (sourceAccountId: unknown, requestedAmount: unknown = 500) => ({
  sourceAccountId,
  requestedAmount,
});

const base = {
  year: 2030,
  executionDate: '2030-06-15',
  executionSequence: 1,
  requestedAmount: 500,
  provenance: { source: 'manual' },
};

/**
 * A valid intent names its sources without any ids. Cases spread this record and replace members,
 * so it has to stay acceptable by itself, or they would report further issues.
 */
const withdrawal: JsonRecord = {
  kind: 'ordinaryWithdrawal',
  ...base,
  personId: 'ann',
  sourceAllocations: [source('cash')],
  purpose: { kind: 'spending' },
};

const conversion: JsonRecord = {
  kind: 'rothConversion',
  ...base,
  personId: 'ann',
  sourceAllocations: [source('ira')],
  destinationRothAccountId: 'roth',
  taxFunding: { kind: 'externalCash', amount: 100, attested: true },
};

/**
 * The charity goes into the hashed text of a gift as JSON, so the order of its members counts as
 * well.
 */
const { charity } = sampleQcd();
/**
 * A gift differs in shape from the other two kinds: it has a `donorPersonId` instead of a
 * `personId`, and one `sourceAllocation` instead of a list.
 */
const gift: JsonRecord = {
  kind: 'qcd',
  ...base,
  donorPersonId: 'ann',
  sourceAllocation: source('ira'),
  charity,
};

function allocated(plan: Plan, intent: unknown) {
  // Throwing with the details makes an unexpected refusal explain itself, and narrows the result
  // to one that has a request.
  const result = allocate(plan, intent);
  if (result.status === 'blocked') throw new Error(result.issues.map((i) => i.detail).join('\n'));
  return result;
}

/** Each issue as "kind field reason". */
const issuesOf = (result: AllocationResult) =>
  result.status === 'blocked'
    ? result.issues.map(({ kind, field, reason }) => `${kind} ${field} ${reason?.code ?? '-'}`)
    : [];

const detailsOf = (result: AllocationResult) =>
  result.status === 'blocked' ? result.issues.map(({ detail }) => detail) : [];

describe('an identity follows from the facts', () => {
  it('of a conversion, whatever the order of its sources and whoever asks', () => {
    const plan = planOfAnn();
    // The sources are given in the reverse of their order in the hashed text, and 200 + 500 makes
    // the 700 requested.
    const intent = {
      ...conversion,
      requestedAmount: 700,
      sourceAllocations: [source('ira2', 200), source('ira', 500)],
    };
    const { request, evidence } = allocated(plan, intent);

    // Written out by hand because the text itself is the contract: renaming, moving or adding a
    // member would change the ids of actions. A conversion states its missing purpose as null, and
    // the provenance does not appear.
    const facts =
      '[{"planId":"plan","kind":"rothConversion","year":2030,"executionDate":"2030-06-15","executionSequence":1,"requestedAmount":700,"personId":"ann","sourceAllocations":[{"sourceAccountId":"ira","requestedAmount":500},{"sourceAccountId":"ira2","requestedAmount":200}],"destinationRothAccountId":"roth","purpose":null,"taxFunding":{"kind":"externalCash","amount":100,"attested":true}}]';
    const actionId = `retirement-action-candidate:${sha256(facts)}`;
    // An allocation id hashes the action id, the account id and the amount, here `[actionId,
    // "ira", 500]`. `Object.values` relies on the order in which `source` writes its members.
    const allocations = [source('ira', 500), source('ira2', 200)].map((part) => ({
      allocationId: `retirement-action-allocation:${sha256(JSON.stringify([actionId, ...Object.values(part)]))}`,
      ...part,
    }));
    // `toEqual` treats an undefined member as absent, so this also says that the request no longer
    // has `sourceAllocations`. Its allocations are ordered by their hashed ids, which need not be
    // the order of the accounts.
    expect(request).toEqual({
      ...conversion,
      sourceAllocations: undefined,
      requestedAmount: 700,
      actionId,
      allocations: allocations.sort((a, b) => (a.allocationId < b.allocationId ? -1 : 1)),
    });
    // Unlike the allocations of the request, the evidence lists the sources in the order of the
    // hashed facts.
    expect(evidence).toMatchObject({
      planId: 'plan',
      personId: 'ann',
      sourceAccountIds: ['ira', 'ira2'],
      destinationRothAccountId: 'roth',
    });

    // Only the provenance and the order of the sources differ, and neither may influence the id.
    // `toReversed` returns a copy and leaves the first intent as it was.
    const sameFacts = {
      ...intent,
      provenance: { source: 'optimizer', sourceId: 'run' },
      sourceAllocations: intent.sourceAllocations.toReversed(),
    };
    expect(allocated(plan, sameFacts).request.actionId).toBe(actionId);
  });

  // An undated action is hashed with a date of null instead of leaving the member out. The facts
  // of a gift name the source account but not the amount it pays, because that has to equal the
  // requested amount.
  test.each<[string, JsonRecord, string]>([
    [
      'an undated withdrawal',
      { ...withdrawal, executionDate: undefined },
      '[{"planId":"plan","kind":"ordinaryWithdrawal","year":2030,"executionDate":null,"executionSequence":1,"requestedAmount":500,"personId":"ann","sourceAllocations":[{"sourceAccountId":"cash","requestedAmount":500}],"destinationRothAccountId":null,"purpose":{"kind":"spending","referenceId":null},"taxFunding":null}]',
    ],
    [
      'a gift',
      gift,
      `[{"planId":"plan","kind":"qcd","year":2030,"executionDate":"2030-06-15","executionSequence":1,"requestedAmount":500,"donorPersonId":"ann","sourceAccountId":"ira","charity":${JSON.stringify(charity)}}]`,
    ],
  ])('of %s', (_, intent, facts) => {
    const { request } = allocated(planOfAnn(), intent);
    expect(request.actionId).toBe(`retirement-action-candidate:${sha256(facts)}`);
    // The null exists only in the hashed facts. The request of an undated action has no date
    // member at all.
    expect('executionDate' in request).toBe(intent['executionDate'] !== undefined);
  });

  test.each([withdrawal, conversion, gift])('and is never given twice: $kind', (intent) => {
    const plan = planOfAnn();
    const { request } = allocated(plan, intent);
    // Once the plan holds this request, the same facts lead to the same ids again. Each of these
    // intents has one source, so exactly one action id and one allocation id collide.
    plan.strategies.retirementActions.push(request);
    const again = allocate(plan, intent);
    expect(issuesOf(again)).toEqual([
      'generatedIdentityCollision actionId -',
      'generatedIdentityCollision allocationId -',
    ]);
    expect(detailsOf(again)[0]).toBe(
      `The deterministic actionId ${request.actionId} is already reserved by this Plan; the allocator will not suffix or replace it.`,
    );
  });
});

describe('a candidate is refused with all that is wrong with it, in order', () => {
  // The `$` stands for the intent as a whole. This issue is expected where a fact that must be
  // hashed is missing.
  const unserializable = 'invalidIntent $ required-facts-missing';
  // The lists are complete, so they also show which checks are left out after a failure. A total
  // is not compared while a source is unreadable or its amount is invalid, and a repeated source
  // is reported as a duplicate without being reported as missing again. Positions count unreadable
  // entries too: after the 5 at index 1, the unknown account is still number 2. In the case of a
  // cent too much, 500 + 1 = 501 stands against the 500 requested.
  test.each<[string, unknown, string[]]>([
    ['no record', 'withdraw', ['invalidIntent $ required-facts-missing']],
    ['an aggregate', { kind: 'legacyAggregateQcd' }, ['invalidIntent kind required-facts-missing']],
    [
      'an empty withdrawal',
      { kind: 'ordinaryWithdrawal', zeal: 1, actionId: 'mine' },
      [
        'invalidIntent actionId required-facts-missing',
        'invalidIntent zeal required-facts-missing',
        'missingIdentity personId person-not-found',
        'amountMismatch requestedAmount allocation-total-mismatch',
        'missingIdentity sourceAllocations source-account-not-found',
      ],
    ],
    [
      'sources that are not all records',
      { ...withdrawal, sourceAllocations: [source('ira', 250), 5, source('nowhere', 250)] },
      [
        'missingIdentity sourceAllocations source-account-not-found',
        'missingIdentity sourceAllocations.2.sourceAccountId source-account-not-found',
      ],
    ],
    [
      'a source that is named again, though no account has its id',
      { ...withdrawal, sourceAllocations: [source('nowhere', 250), source('nowhere', 250)] },
      [
        'missingIdentity sourceAllocations.0.sourceAccountId source-account-not-found',
        'duplicateIdentity sourceAllocations.1.sourceAccountId duplicate-source-account',
      ],
    ],
    [
      'a source with an id of its own and no whole cents',
      { ...withdrawal, sourceAllocations: [{ ...source('cash', 500.5), allocationId: 'mine' }] },
      [
        'invalidIntent sourceAllocations.0.allocationId required-facts-missing',
        'amountMismatch sourceAllocations.0.requestedAmount allocation-total-mismatch',
      ],
    ],
    [
      'a cent too much',
      { ...withdrawal, sourceAllocations: [source('cash', 500), source('ira', 1)] },
      ['amountMismatch sourceAllocations allocation-total-mismatch'],
    ],
    [
      'a person who is nobody, whose accounts are then not judged',
      { ...withdrawal, personId: 'eve', sourceAllocations: [source('savings')] },
      ['missingIdentity personId person-not-found'],
    ],
    ['withdrawal without a year', { ...withdrawal, year: undefined }, [unserializable]],
    [
      'gift without a place in its day',
      { ...gift, executionSequence: undefined },
      [unserializable],
    ],
    [
      'a conversion that pays its tax by a withdrawal',
      { ...conversion, taxFunding: { kind: 'linkedWithdrawal', withdrawalActionId: 'other' } },
      ['invalidIntent taxFunding required-facts-missing'],
    ],
    [
      'an empty gift',
      { kind: 'qcd', personId: 'ann' },
      [
        'invalidIntent personId required-facts-missing',
        'missingIdentity donorPersonId person-not-found',
        'amountMismatch requestedAmount allocation-total-mismatch',
        'missingIdentity sourceAllocation source-account-not-found',
      ],
    ],
    [
      'a gift of another amount than its source pays',
      { ...gift, sourceAllocation: source('ira', 501) },
      ['amountMismatch sourceAllocation.requestedAmount allocation-total-mismatch'],
    ],
  ])('%s', (_, intent, issues) => {
    expect(issuesOf(allocate(planOfAnn(), intent))).toEqual(issues);
  });

  // A joint account is ambiguous, since it does not say which person acts. An account of somebody
  // else, or of the wrong type, is ineligible.
  test.each<[JsonRecord, string, string]>([
    [withdrawal, 'savings', 'ambiguousIdentity joint-source-acting-person-mismatch'],
    [withdrawal, 'hsa', 'ineligibleIdentity source-owner-mismatch'],
    [withdrawal, 'annuity', 'ineligibleIdentity withdrawal-source-type-unsupported'],
    [conversion, 'savings', 'ambiguousIdentity conversion-source-owner-mismatch'],
    [conversion, 'benIra', 'ineligibleIdentity conversion-source-owner-mismatch'],
    [conversion, 'cash', 'ineligibleIdentity conversion-source-not-convertible'],
    [conversion, 'inherited', 'ineligibleIdentity conversion-inherited-source'],
    [gift, 'savings', 'ambiguousIdentity qcd-source-owner-mismatch'],
    [gift, 'benIra', 'ineligibleIdentity qcd-source-owner-mismatch'],
    [gift, '401k', 'ineligibleIdentity qcd-source-not-ira'],
    [gift, 'inherited', 'ineligibleIdentity qcd-inherited-basis-unsupported'],
  ])('$kind from %s', (intent, accountId, expected) => {
    // The gift takes one record and the other kinds take a list, so both the path in the issue and
    // the member to replace depend on the kind.
    const [field, sources] =
      intent['kind'] === 'qcd'
        ? ['sourceAllocation', { sourceAllocation: source(accountId) }]
        : ['sourceAllocations.0', { sourceAllocations: [source(accountId)] }];
    // The field belongs between the two words. For a gift from `401k` the full issue reads
    // `ineligibleIdentity sourceAllocation.sourceAccountId qcd-source-not-ira`.
    const [kind, code] = expected.split(' ');
    const issues = issuesOf(allocate(planOfAnn(), { ...intent, ...sources }));
    expect(issues).toEqual([`${kind} ${field}.sourceAccountId ${code}`]);
  });

  // The source stays valid throughout, so the destination alone causes the one issue. An employer
  // Roth account has a code of its own, apart from accounts that are not Roth at all.
  test.each([
    ['savings', 'ambiguousIdentity', 'conversion-destination-owner-mismatch'],
    ['benRoth', 'ineligibleIdentity', 'conversion-destination-owner-mismatch'],
    ['cash', 'ineligibleIdentity', 'conversion-destination-incompatible'],
    ['roth401k', 'ineligibleIdentity', 'conversion-employer-destination-unsupported'],
    ['nowhere', 'missingIdentity', 'conversion-destination-not-found'],
  ])('a conversion to %s', (destinationRothAccountId, kind, code) => {
    const issues = issuesOf(allocate(planOfAnn(), { ...conversion, destinationRothAccountId }));
    expect(issues).toEqual([`${kind} destinationRothAccountId ${code}`]);
  });

  it('with the words of the request’s own schema, where only that is wrong', () => {
    // Neither a year of 0 nor a blank reference stops the identity checks, so the schema is what
    // refuses them. Both messages arrive joined in one issue, and rewording them in the schema
    // breaks this test.
    const result = allocate(planOfAnn(), {
      ...withdrawal,
      year: 0,
      purpose: { kind: 'spending', referenceId: ' ' },
    });
    expect(detailsOf(result)).toEqual([
      'year: Too small: expected number to be >=1; purpose.referenceId: Value must not be blank',
    ]);
  });
});

it('adds the cents of sources exactly', () => {
  // Each amount is valid by itself, but their sum of twice this number lies beyond the safe
  // integers. It must still be reported as a mismatch.
  const most = Number.MAX_SAFE_INTEGER;
  const intent = { ...withdrawal, sourceAllocations: [source('cash', most), source('ira', most)] };
  expect(issuesOf(allocate(planOfAnn(), { ...intent, requestedAmount: most }))).toEqual([
    'amountMismatch sourceAllocations allocation-total-mismatch',
  ]);
});

it('refuses a plan without an id before anything is hashed', () => {
  // The id is blank but not empty. The gift is otherwise valid, so the missing plan id is the only
  // issue.
  const plan = { ...planOfAnn(), id: ' ' };
  expect(issuesOf(allocate(plan, gift))).toEqual([
    'missingIdentity plan.id required-facts-missing',
  ]);
  // The kind is judged before the plan id, so an unsupported kind hides the blank id.
  expect(issuesOf(allocate(plan, { kind: 'legacyAggregateWithdrawal' }))).toEqual([
    'invalidIntent kind required-facts-missing',
  ]);
});

it('refuses what cannot be read without a loss, and changes nothing that it is given', () => {
  const cycle: Record<string, unknown> = { ...gift };
  // The gift now contains itself, so copying it would never end.
  cycle['charity'] = cycle;
  const plan = planOfAnn();
  const before = structuredClone(plan);
  // A function, a cycle and a `Map` all fail while the intent is being copied, and the allocator
  // answers with an issue instead of throwing.
  for (const intent of [{ ...gift, note: () => 1 }, cycle, new Map()]) {
    expect(detailsOf(allocate(plan, intent))).toEqual([
      'Candidate and Plan facts could not be inspected losslessly for stable identity allocation.',
    ]);
  }
  // The refused attempts come first and a successful one follows, so the comparison with the
  // earlier clone covers both outcomes.
  allocated(plan, gift);
  expect(plan).toEqual(before);
});
