/*
 * Tests how retirement actions refer to people, accounts and each other. The records at the top
 * form a consistent set in which a conversion and a withdrawal name one another, and the cases
 * break single references. The last test covers precedence: while an id that matters to the
 * actions is ambiguous, the ambiguity is reported and the references are left unjudged.
 */
import { expect, it } from 'vitest';
import type { JsonRecord } from '../../foundation/jsonValues.ts';
import { issuesOf } from '../testing/changedPlan.ts';

const request = {
  year: 2030,
  executionSequence: 1,
  requestedAmount: 100,
  provenance: { source: 'manual' },
};
/**
 * Takes 100, the whole of the amount in `request`. An action with three such allocations therefore
 * has to ask for 300.
 */
const from = (sourceAccountId: string) => ({
  allocationId: `from ${sourceAccountId}`,
  sourceAccountId,
  requestedAmount: 100,
});
/**
 * Pays the tax of `conversion`: its purpose names 'convert', and the conversion names 'pay' in
 * return. The link holds if both sides agree, along with person and year.
 */
const withdrawal = {
  ...request,
  actionId: 'pay',
  kind: 'ordinaryWithdrawal',
  personId: 'ann',
  allocations: [from('savings')],
  purpose: { kind: 'taxPayment', referenceId: 'convert' },
};
const conversion = {
  ...request,
  actionId: 'convert',
  kind: 'rothConversion',
  personId: 'ann',
  allocations: [from('ira')],
  destinationRothAccountId: 'roth',
  taxFunding: { kind: 'linkedWithdrawal', withdrawalActionId: 'pay' },
};
/**
 * Has a donor and one allocation where the other kinds have a person and a list, so its issues
 * carry different paths.
 */
const qcd = {
  ...request,
  actionId: 'give',
  kind: 'qcd',
  donorPersonId: 'ann',
  allocation: from('ira'),
  charity: {
    designationId: 'charity',
    name: 'Charity',
    designationKind: 'unknown',
    directFromCustodianAttested: false,
    eligibleOrganizationAttested: false,
    notDonorAdvisedFundOrSupportingOrganizationAttested: false,
    notSplitInterestEntityAttested: false,
    entireDistributionOtherwiseDeductibleAttested: false,
  },
};
/**
 * Shares the id of `withdrawal` but is no ordinary withdrawal and names no person. It serves as a
 * payer of the wrong kind and, beside the withdrawal, as a duplicate.
 */
const legacy = {
  actionId: 'pay',
  kind: 'legacyAggregateRothConversion',
  year: 2030,
  requestedAmount: 100,
  provenance: { source: 'migration' },
};
/**
 * Spread into a conversion, it removes the link to a withdrawal, so that the case needs no second
 * action to be valid.
 */
const noTax = { taxFunding: { kind: 'noneExpected' } };

/**
 * The issue falls on the conversion in row 0, even where the withdrawal is what changed.
 */
const NOT_LINKED =
  'strategies.retirementActions.0.taxFunding.withdrawalActionId: linked withdrawal must resolve to exactly one same-person/year ordinary withdrawal whose taxPayment purpose references this conversion';

// Ben may draw on the couple's savings but not on Ann's IRA. The account 'shares' fails twice as a
// destination, for its owner and for its type, since neither test stops the other. The five
// changed withdrawals miss the link by id, year, person, referenced conversion and kind of
// purpose, one at a time.
it.each<[what: string, retirementActions: JsonRecord[], issues: string[]]>([
  ['actions on what the person owns', [conversion, withdrawal, qcd], []],
  [
    'a stranger who gives from Ann’s IRA',
    [{ ...qcd, donorPersonId: 'eve' }],
    [
      'strategies.retirementActions.0.donorPersonId: unknown person id "eve"',
      'strategies.retirementActions.0.allocation.sourceAccountId: account "ira" is owned by a different person',
    ],
  ],
  [
    'a withdrawal of Ben from Ann’s IRA, nowhere and the couple’s savings',
    [
      {
        ...withdrawal,
        personId: 'ben',
        requestedAmount: 300,
        allocations: [from('ira'), from('nowhere'), from('savings')],
      },
    ],
    [
      'strategies.retirementActions.0.allocations.0.sourceAccountId: account "ira" is owned by a different person',
      'strategies.retirementActions.0.allocations.1.sourceAccountId: unknown account id "nowhere"',
    ],
  ],
  [
    'a conversion from an account of Ben’s',
    [{ ...conversion, ...noTax, allocations: [from('shares')] }],
    [
      'strategies.retirementActions.0.allocations.0.sourceAccountId: account "shares" is owned by a different person',
    ],
  ],
  [
    'conversions to anything but an own Roth account',
    [
      { ...conversion, ...noTax, destinationRothAccountId: 'savings' },
      { ...conversion, ...noTax, actionId: 'second', destinationRothAccountId: 'shares' },
    ],
    [
      'strategies.retirementActions.0.destinationRothAccountId: conversion destination "savings" must be a Roth account',
      'strategies.retirementActions.1.destinationRothAccountId: account "shares" is owned by a different person',
      'strategies.retirementActions.1.destinationRothAccountId: conversion destination "shares" must be a Roth account',
    ],
  ],
  ...[
    { actionId: 'another' },
    { year: 2031 },
    { personId: 'ben' },
    { purpose: { kind: 'taxPayment', referenceId: 'another' } },
    { purpose: { kind: 'spending', referenceId: 'convert' } },
  ].map((changes): [string, JsonRecord[], string[]] => [
    `tax paid by a withdrawal with ${JSON.stringify(changes)}`,
    [conversion, { ...withdrawal, ...changes }],
    [NOT_LINKED],
  ]),
  ['tax paid by another conversion', [conversion, legacy], [NOT_LINKED]],
])('%s', (_what, retirementActions, issues) => {
  expect(issuesOf({ strategies: { retirementActions } })).toEqual(issues);
});

it('judges what actions name only where each id stands for one row', () => {
  // Names an unknown person and an unknown account. Its two issues show whether references were
  // judged at all, so their absence from an expected list is part of the test.
  const lost = { ...withdrawal, personId: 'eve', allocations: [from('nowhere')] };
  const issuesWith = (actions: JsonRecord[], changes: JsonRecord = {}) =>
    issuesOf({ ...changes, strategies: { retirementActions: [lost, ...actions] } });
  const duplicate = 'duplicate retirement action id "pay"';
  // `lost` keeps the id 'pay', which `legacy` has too. Both rows are reported, and nothing is said
  // about 'eve' or 'nowhere'.
  expect(issuesWith([legacy])).toEqual([
    `strategies.retirementActions.0.actionId: ${duplicate}`,
    `strategies.retirementActions.1.actionId: ${duplicate}`,
  ]);
  // Gives Ben the id of Ann, so that 'ann' stands for two people.
  const twins = { people: { ben: { id: 'ann' } } };
  const accounts = { shares: undefined, hsa: undefined, pension: undefined };
  // The gift names 'ann' as its donor, which makes the shared id matter and holds back the issues
  // of `lost`.
  expect(issuesWith([qcd], { household: twins, accounts })).toEqual([
    'household.people.0.id: duplicate person id "ann"',
    'household.people.1.id: duplicate person id "ann"',
  ]);
  // The same household without the gift: no action names 'ann', so the shared id is accepted and
  // `lost` is judged again.
  expect(issuesWith([], { household: twins, accounts })).toEqual([
    'strategies.retirementActions.0.personId: unknown person id "eve"',
    'strategies.retirementActions.0.allocations.0.sourceAccountId: unknown account id "nowhere"',
  ]);
  // The Roth account takes the id 'ira', from which the gift is paid. Ambiguous accounts hold back
  // the other issues just as ambiguous people do.
  expect(issuesWith([qcd], { accounts: { roth: { id: 'ira' } } })).toEqual([
    'accounts.3.id: duplicate account id "ira"',
    'accounts.4.id: duplicate account id "ira"',
  ]);
});
