/*
 * Pins down how the entries of a review row become an intent or a list of issues. Most tests start
 * from a complete draft, override a few entries and compare the entire list of issues, so a
 * surplus message fails just as a missing one does. An empty list stands for a draft that was
 * accepted. The last test calls the parser of the sequence directly.
 */
import { expect, test } from 'vitest';
import type { Plan } from '#engine/model/plan.ts';
import {
  buildRetirementActionManualIntent,
  emptyRetirementActionManualEditorDraft,
  exactExecutionSequence,
  type ManualEditorDraft,
} from './manualIntent.ts';
import {
  CONVERSION_DRAFT,
  reviewPlan,
  targetOf,
  WITHDRAWAL,
  WITHDRAWAL_DRAFT,
} from './testing/reviewPlan.ts';

/**
 * Looks the target up in the same plan that the draft is checked against, so a test that passes
 * its own plan can't mix the two.
 */
function built(actionId: string, draft: ManualEditorDraft, plan = reviewPlan()) {
  return buildRetirementActionManualIntent(targetOf(plan, actionId), draft, plan);
}

function issuesOf(...asked: Parameters<typeof built>): readonly string[] {
  const result = built(...asked);
  return result.ok ? [] : result.issues;
}

test('a complete draft becomes an intent', () => {
  const shared = {
    year: 2028,
    executionDate: '2028-06-15',
    executionSequence: 1,
    requestedAmount: 500,
    personId: 'ann',
    provenance: { source: 'manual' },
  };
  // The 500 cents come from the target, since a draft has no amount of its own. The same figure
  // must appear as the total and in the single allocation.
  expect(built('withdraw', WITHDRAWAL_DRAFT)).toEqual({
    ok: true,
    intent: {
      ...shared,
      kind: 'ordinaryWithdrawal',
      purpose: { kind: 'spending' },
      sourceAllocations: [{ sourceAccountId: 'cash', requestedAmount: 500 }],
    },
  });
  // The form takes the tax in dollars and the intent holds cents, so 1.25 must come out as 125.
  const paid = {
    conversionTaxFunding: 'externalCash',
    taxFundingAmountDollars: 1.25,
    externalCashAttested: true,
  } as const;
  expect(built('convert', { ...CONVERSION_DRAFT, ...paid })).toEqual({
    ok: true,
    intent: {
      ...shared,
      kind: 'rothConversion',
      destinationRothAccountId: 'roth',
      taxFunding: { kind: 'externalCash', amount: 125, attested: true },
      sourceAllocations: [{ sourceAccountId: 'ira', requestedAmount: 500 }],
    },
  });
});

test('an empty draft is told all that is missing, in the order of the form', () => {
  // A person id of one blank counts as no answer. No message about the suitability of an account
  // appears, because that check needs an account to have been found.
  expect(issuesOf('convert', { ...emptyRetirementActionManualEditorDraft, personId: ' ' })).toEqual(
    [
      'Choose the person responsible for this action.',
      'Choose the exact source account.',
      'Confirm that the full preserved amount belongs to the selected source account.',
      'Choose a valid execution date in 2028.',
      'Enter a positive whole-number execution sequence.',
      'Choose the exact Roth destination account.',
      'Choose how conversion taxes are funded.',
    ],
  );
});

const slotUsed = /^Another retirement action already uses/;

// Each row lists the full set of expected issues. A person who is gone gives two: the id isn't in
// the household, and the source check still runs with that id and finds another owner.
test.each<[string, Partial<ManualEditorDraft>, (string | RegExp)[]]>([
  ['a person who is gone', { personId: 'eve' }, [/person is no longer/, /different household/]],
  ['a day of another year', { executionDate: '2029-06-15' }, [/valid execution date in 2028/]],
  ['a day that no calendar has', { executionDate: '2028-02-30' }, [/valid execution date/]],
  ['a place in the day that is taken', { executionDate: '2028-01-10' }, [slotUsed]],
  ['the same place on another day', { executionDate: '2028-01-11' }, []],
  ['no purpose', { withdrawalPurpose: '' }, ['Choose the withdrawal purpose.']],
  ['an empty account', { sourceAccountId: 'empty' }, [/no available exact-cent balance/]],
  ['a joint account', { sourceAccountId: 'joint' }, [/^This jointly owned source/]],
  ['another’s account', { sourceAccountId: 'benCash' }, [/owned by a different household member/]],
  ['an IRA', { sourceAccountId: 'ira' }, [/only cash, taxable, and vested/]],
  ['stocks', { sourceAccountId: 'stocks' }, []],
  ['shares on the day they vest', { sourceAccountId: 'shares', executionDate: '2028-03-15' }, []],
  [
    'shares a day before',
    { sourceAccountId: 'shares', executionDate: '2028-03-14' },
    [/does not vest until 2028-03-15/],
  ],
])('a withdrawal with %s', (_, changes, expected) => {
  // Occupies sequence 1 on 2028-01-10. A draft with sequence 1 therefore clashes on that day, but
  // not on 2028-01-11.
  const named = {
    ...WITHDRAWAL,
    actionId: 'named',
    kind: 'ordinaryWithdrawal',
    personId: 'ann',
    executionDate: '2028-01-10',
    executionSequence: 1,
    allocations: [{ allocationId: 'part', sourceAccountId: 'cash', requestedAmount: 500 }],
    purpose: { kind: 'goal' },
  };
  const issues = issuesOf(
    'withdraw',
    { ...WITHDRAWAL_DRAFT, ...changes },
    reviewPlan([WITHDRAWAL, named]),
  );
  // `stringMatching` turns a plain string into a pattern, so texts and patterns can share a
  // column. Comparing arrays also checks their number and order.
  expect(issues).toEqual(expected.map((text) => expect.stringMatching(text)));
});

/**
 * Lacks the confirmation but has a valid amount, so that the first row using it yields the
 * confirmation issue alone. The row with 0.005 dollars, half a cent, confirms the cash and so
 * isolates the amount issue.
 */
const cash = { conversionTaxFunding: 'externalCash', taxFundingAmountDollars: 5 } as const;

// The two SIMPLE IRA rows fix the boundary: the draft's usual day is too early, and 2028-08-31
// itself is already accepted.
test.each<[string, Partial<ManualEditorDraft>, RegExp[]]>([
  ['cash', { sourceAccountId: 'cash' }, [/requires a non-inherited traditional IRA/]],
  ['an employer plan', { sourceAccountId: '401k' }, [/^Employer-plan conversion sources/]],
  ['an IRA of unknown kind', { sourceAccountId: 'unknown' }, [/exactly one explicit subtype/]],
  [
    'a SIMPLE IRA too early',
    { sourceAccountId: 'simple' },
    [/cannot be converted before 2028-08-31/],
  ],
  ['a SIMPLE IRA in time', { sourceAccountId: 'simple', executionDate: '2028-08-31' }, []],
  ['another’s Roth IRA', { destinationRothAccountId: 'benRoth' }, [/^This Roth destination/]],
  ['cash as its destination', { destinationRothAccountId: 'cash' }, [/must be a Roth account/]],
  [
    'tax withheld',
    { conversionTaxFunding: 'conversionPrincipalWithholding' },
    [/withholding is not/],
  ],
  ['cash that nobody confirmed', cash, [/^Confirm that the external cash/]],
  [
    'a fraction of a cent for the tax',
    { ...cash, taxFundingAmountDollars: 0.005, externalCashAttested: true },
    [/positive exact-cent tax-funding amount/],
  ],
])('a conversion with %s', (_, changes, expected) => {
  const issues = issuesOf('convert', { ...CONVERSION_DRAFT, ...changes });
  expect(issues).toEqual(expected.map((text) => expect.stringMatching(text)));
});

// The function in each row alters the plan after it is built. An empty list of patterns means that
// the sale is allowed.
test.each<[string, number, (plan: Plan) => void, RegExp[]]>([
  ['whose spouse died before', 2031, () => {}, []],
  [
    'in a household that files as single though two live',
    2030,
    ({ household }) => {
      household.filingStatus = 'single';
    },
    [/; 2 household members are modeled alive in 2030 under Single status\.$/],
  ],
  ['who is not alive then', 2056, () => {}, [/follows Ann to age 95, not as far as 2056\.$/]],
])('stocks can be sold by someone %s', (_, year, change, expected) => {
  // The target's year decides which dates are valid, so it and the draft's date move together.
  // Otherwise a date issue would mix with the ones under test.
  const plan = reviewPlan([{ ...WITHDRAWAL, year }]);
  change(plan);
  const draft = { ...WITHDRAWAL_DRAFT, sourceAccountId: 'stocks', executionDate: `${year}-01-01` };
  const issues = issuesOf('withdraw', draft, plan);
  expect(issues).toEqual(expected.map((text) => expect.stringMatching(text)));
});

// `Number` would read 1e3 as 1000, but only digits are allowed. The last text is all digits, yet
// too large to be held exactly, so it is refused and not rounded.
test.each([
  ['1', 1],
  [' 12 ', 12],
  ['0', null],
  ['1.5', null],
  ['1e3', null],
  ['', null],
  ['9007199254740993', null],
])('reads the sequence %j', (text, sequence) => {
  expect(exactExecutionSequence(text)).toBe(sequence);
});
