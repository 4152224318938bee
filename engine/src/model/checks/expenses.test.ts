/*
 * Feeds changed expenses into the plan checks and expects the exact issues for spending phases,
 * the required floor and the windows of one-time goals.
 */
import { expect, it } from 'vitest';
import type { JsonRecord } from '../../foundation/jsonValues.ts';
import { issuesOf } from '../testing/changedPlan.ts';

/**
 * The household has two people, so phases that start at age 75 are ambiguous until a person is
 * named.
 */
const phases = [{ fromAge: 75, multiplier: 0.8 }];
const goal = { label: 'Boat', year: 2029, amount: 20_000 };

// Limits are tried from both sides: 60,000 passes and 60,001 does not, and a minimum of 100
// percent is refused where 99 is accepted. The boat goal of 2029 with a window from 2030 to 2028
// breaks three rules at once, so three issues are expected.
it.each<[what: string, expenses: JsonRecord, issues: string[]]>([
  [
    'phases by nobody’s age',
    { phases, phasesAgeOf: undefined },
    ['expenses.phasesAgeOf: spending phases must name the person whose age they follow'],
  ],
  [
    'phases by the age of a stranger',
    { phases, phasesAgeOf: 'eve' },
    ['expenses.phasesAgeOf: unknown person id "eve"'],
  ],
  ['no phases', { phasesAgeOf: undefined }, []],
  ['all of the spending required', { requiredAnnual: 60_000 }, []],
  [
    'more than the spending required',
    { requiredAnnual: 60_001 },
    [
      'expenses.requiredAnnual: required annual spending cannot exceed baseline (target) annual spending',
    ],
  ],
  [
    'a goal that may be moved, but not to its own year',
    { oneTimeGoals: { boat: { ...goal, earliestYear: 2030, latestYear: 2028 } } },
    [
      'expenses.oneTimeGoals.0.earliestYear: earliestYear cannot be after latestYear',
      'expenses.oneTimeGoals.0.earliestYear: earliestYear cannot be after the goal year',
      'expenses.oneTimeGoals.0.latestYear: latestYear cannot be before the goal year',
    ],
  ],
  [
    'a goal of one year',
    { oneTimeGoals: { boat: { ...goal, earliestYear: 2029, latestYear: 2029 } } },
    [],
  ],
  [
    'goals that are funded in part, in no less than whole',
    {
      oneTimeGoals: {
        boat: { ...goal, minFundingPct: 100, allowPartialFunding: true },
        car: { ...goal, minFundingPct: 100, allowPartialFunding: false },
        trip: { ...goal, minFundingPct: 99, allowPartialFunding: true },
      },
    },
    [
      'expenses.oneTimeGoals.0.minFundingPct: partial funding requires a minimum funding percent below 100',
    ],
  ],
])('%s', (_what, expenses, issues) => {
  expect(issuesOf({ expenses })).toEqual(issues);
});
