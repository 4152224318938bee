/*
 * Checks that follow-ups on awkwardly named accounts pass the library's own cleaning, which
 * answers null to refuse an input.
 */
import { expect, test } from 'vitest';
import { cleanCreateHouseholdMapAction } from '#archive-parser/records/householdMaps/householdMapActionRules.ts';
import { createFollowUpInput } from './discoveryViewModel.ts';

// The first name has to be cut, the second has a control character to replace.
test.each([
  ['long', 'I'.repeat(5_000)],
  ['pasted from a word processor', 'Rollover\vIRA'],
])('the library takes a follow-up on an account with a name that is %s', (_how, nodeLabel) => {
  const fact = { id: 'acct:ira:0', nodeId: 'acct:ira', nodeLabel, fact: 'No owner recorded' };
  expect(cleanCreateHouseholdMapAction(createFollowUpInput('lee', fact, null))).not.toBeNull();
});
