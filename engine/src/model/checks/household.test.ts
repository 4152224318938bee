/*
 * Tests that a joint return needs two people, while two people may file as single.
 */
import { expect, it } from 'vitest';
import type { JsonRecord } from '../../foundation/jsonValues.ts';
import { issuesOf } from '../testing/changedPlan.ts';

it.each<[what: string, household: JsonRecord, issues: string[]]>([
  ['two people who file as single', { filingStatus: 'single' }, []],
  [
    'one person who files jointly',
    { people: { ben: undefined } },
    ['household.filingStatus: marriedFilingJointly requires exactly two people'],
  ],
])('%s', (_what, household, issues) => {
  // Both rows leave out the same three accounts, so their plans differ by the household alone.
  const accounts = { shares: undefined, hsa: undefined, pension: undefined };
  expect(issuesOf({ household, accounts })).toEqual(issues);
});
