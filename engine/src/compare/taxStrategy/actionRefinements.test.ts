/*
 * Checks which contradictions are reported for an action, with what text and in what order. The
 * table starts from one valid gift and overrides some members, so a case lists the complete set of
 * issues its change causes. The last test runs both entry points on the same broken action, as
 * they order their issues differently and disagree about a blank charity.
 */
import { expect, test } from 'vitest';
import { createActionReason } from '../../model/actionReasons.ts';
import { planIssueText } from '../../model/planIssue.ts';
import type { ScenarioActionAllocation, ScenarioActionRow } from '../actionRows.ts';
import { evaluationActionIssues, viewActionIssues } from './actionRefinements.ts';

const source = (changes: Partial<ScenarioActionAllocation> = {}): ScenarioActionAllocation => ({
  allocationId: 'a',
  sourceAccountId: 'ira',
  resolution: 'resolved',
  requestedAmountCents: 100,
  executedAmountCents: 100,
  unexecutedAmountCents: 0,
  ...changes,
});

/**
 * Breaks no rule, as the first case of the table shows. Spreading is shallow, so a case that
 * changes an allocation replaces the whole `sourceAllocations` array.
 */
const gift: ScenarioActionRow = {
  actionId: 'gift',
  kind: 'qcd',
  year: 2026,
  personId: 'ann',
  destinationAccountId: null,
  charityDesignationId: 'shelter',
  requestedAmountCents: 100,
  executedAmountCents: 100,
  unexecutedAmountCents: 0,
  readiness: 'actionable',
  outcome: 'executed',
  sourceAllocations: [source()],
  reasons: [],
};

/**
 * Has no `outcome`: `gift` would leave it 'executed', so each case that uses this must set
 * 'refused' or 'unsupported'.
 */
const unmoved = {
  executedAmountCents: 0,
  unexecutedAmountCents: 100,
  readiness: 'nonActionable',
  sourceAllocations: [source({ executedAmountCents: 0, unexecutedAmountCents: 100 })],
} as const;
const halved = {
  outcome: 'partial',
  executedAmountCents: 50,
  unexecutedAmountCents: 50,
  sourceAllocations: [source({ executedAmountCents: 50, unexecutedAmountCents: 50 })],
} as const;

const trimmed = createActionReason('qcd-balance-trimmed');
const limited = createActionReason('qcd-person-limit-trimmed');
const afterTax = createActionReason('qcd-taxable-amount-trimmed');

// Order matters within the expected lists. In the case with 1 cent executed, 100 − 1 = 99 keeps
// the row balanced, but its allocation still says 0, hence the third issue about the sum.
test.each<[Partial<ScenarioActionRow>, string[]]>([
  [{}, []],
  [{ reasons: [limited, afterTax] }, []],
  [
    { reasons: [afterTax, afterTax] },
    ['reasons.1: QCD adjustment reasons may appear at most once'],
  ],
  [{ ...halved, reasons: [trimmed, limited, afterTax] }, []],
  [
    { ...halved, reasons: [trimmed, afterTax, limited] },
    ['reasons.2: QCD adjustment reasons must use canonical order'],
  ],
  [{ ...halved, reasons: [] }, ['reasons: A partial action requires a physical trim reason first']],
  [
    { ...unmoved, outcome: 'refused', reasons: [] },
    ['reasons: a nonActionable action must carry non-empty reasons'],
  ],
  [
    { ...unmoved, outcome: 'unsupported', reasons: [] },
    [
      'reasons: a nonActionable action must carry non-empty reasons',
      'reasons.0: The first unsupported-action reason must be unsupported',
    ],
  ],
  [
    {
      ...unmoved,
      outcome: 'refused',
      executedAmountCents: 1,
      unexecutedAmountCents: 99,
      reasons: [createActionReason('qcd-balance-unavailable')],
    },
    [
      'executedAmountCents: a nonActionable action cannot move money (executedAmountCents must be 0)',
      'unexecutedAmountCents: a nonActionable action cannot move money (unexecutedAmountCents must equal requestedAmountCents)',
      'executedAmountCents: Source allocation executed cents must sum to the action executedAmountCents',
    ],
  ],
  [
    { charityDesignationId: ' ' },
    ['charityDesignationId: qcd actions require a non-blank charityDesignationId'],
  ],
  [
    { kind: 'rothConversion', charityDesignationId: null, destinationAccountId: 'ira' },
    ['destinationAccountId: conversion destination aliases a source account'],
  ],
])('%j', (changes, issues) => {
  expect(evaluationActionIssues({ ...gift, ...changes }).map(planIssueText)).toEqual(issues);
});

test('a view tells what is wrong with each allocation in one place', () => {
  // Unresolved, yet with 100 cents executed, which breaks two rules at once. Using it twice also
  // repeats both ids, which is reported for index 1 only.
  const lost = source({ resolution: 'unresolved' });
  const action = {
    ...gift,
    kind: 'rothConversion',
    destinationAccountId: 'ira',
    requestedAmountCents: 200,
    executedAmountCents: 200,
    sourceAllocations: [lost, lost],
  } as const;
  // Drops 'sourceAllocations' from the front, leaving for instance '1 resolution'. A path with a
  // single part becomes an empty text that way, so it is shown whole instead.
  const paths = (issues: readonly { readonly path: readonly PropertyKey[] }[]) =>
    issues.map(({ path }) => path.slice(1).join(' ') || path.join());
  expect(paths(evaluationActionIssues(action))).toEqual([
    '0 executedAmountCents',
    '0 resolution',
    '1 executedAmountCents',
    '1 resolution',
    '1 allocationId',
    '1 sourceAccountId',
    'charityDesignationId',
    'destinationAccountId',
  ]);
  // Stable sorting keeps the repeated ids of allocation 1 ahead of its resolution issues, because
  // `viewActionIssues` lists them first.
  expect(paths(viewActionIssues(action))).toEqual([
    '0 executedAmountCents',
    '0 resolution',
    '1 allocationId',
    '1 sourceAccountId',
    '1 executedAmountCents',
    '1 resolution',
    'destinationAccountId',
    'charityDesignationId',
  ]);
  expect(viewActionIssues({ ...gift, charityDesignationId: ' ' })).toEqual([]);
});
