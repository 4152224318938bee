import { expect, test } from 'vitest';
import type { Plan } from '#engine/model/plan.ts';
import { projectPlan } from '#engine/projection/projectPlan.ts';
import { RETIRED_HOUSEHOLDS } from '#engine/projection/testing/retiredHouseholds.ts';
import { openStateFacts } from './openStateFacts.ts';
import { recordStateAnswers, usualAnswers } from './stateAnswers.ts';

const START_YEAR = 2026;

/** A household that converts, and has some of its savings in a 401(k). */
function converting(household: Plan, state: string): Plan {
  const plan = structuredClone(household);
  plan.household.state = state;
  plan.strategies.rothConversion = {
    mode: 'fillToTarget',
    target: 'topOfBracket',
    targetValue: 22,
    startYear: START_YEAR,
    endYear: START_YEAR + 9,
  };
  const ira = plan.accounts.find((account) => account.type === 'traditional');
  plan.accounts.push({ ...ira, id: '401k', kind: 'employer', balance: 200_000 } as typeof ira &
    object);
  return plan;
}

const yearsOf = (plan: Plan) => projectPlan(plan, { startYear: START_YEAR }).result.years;

test.each([
  ['CO', ''],
  ['IA', 'claimedAsDependent'],
  ['IL', 'noDependents'],
  ['KS', 'employerPlanType'],
  ['MA', 'taxedBefore'],
  ['MO', ''],
  ['MT', ''],
  ['OR', ''],
  ['SC', ''],
  ['VT', ''],
  ['WI', 'noDependents'],
  ['WV', 'noDependents,disabledPeople'],
])('with the usual answers, all taxes in %s are complete and the same', (state, asked) => {
  const plan = converting(RETIRED_HOUSEHOLDS.single, state);
  const before = yearsOf(plan);
  const { questions, gaps } = openStateFacts(plan, START_YEAR, before);
  expect([questions.map(({ kind }) => kind).join(), gaps]).toEqual([asked, []]);

  const answered = structuredClone(plan);
  recordStateAnswers(answered, START_YEAR, questions, usualAnswers(plan));
  const after = yearsOf(answered);
  expect(openStateFacts(answered, START_YEAR, after).questions).toEqual([]);
  expect(after.every(({ taxComputation }) => taxComputation?.status === 'complete')).toBe(true);
  expect(after.map(({ tax }) => tax)).toEqual(before.map(({ tax }) => tax));
});
