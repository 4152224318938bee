/*
 * Runs Roth conversion targets through the validation of a whole plan and compares the complete
 * issues, with values on both sides of each limit.
 */
import { expect, it } from 'vitest';
import type { JsonRecord } from '../../foundation/jsonValues.ts';
import { issuesOf } from '../testing/changedPlan.ts';

/**
 * The list ends at 35 because the top rate, 37, is not a valid target.
 */
const NO_BRACKET =
  'strategies.rothConversion.targetValue: a bracket target must be one of the published rates below the top bracket (10, 12, 22, 24, 32, 35)';
const NO_TIER =
  'strategies.rothConversion.targetValue: an IRMAA tier target must be a whole number from 1 to 5';

// The optional window replaces the default years. The case with value 0 and endYear 2025 shows
// that a bad window does not keep the target from being checked. With startYear 20, the lower
// limit of 1900 is the only issue expected.
it.each<[target: string, targetValue: number | null, issues: string[], window?: JsonRecord]>([
  ['topOfBracket', 24, []],
  ['topOfBracket', 37, [NO_BRACKET]],
  ['topOfBracket', null, [NO_BRACKET]],
  ['irmaaTier', 5, []],
  ['irmaaTier', 0, [NO_TIER]],
  ['irmaaTier', 6, [NO_TIER]],
  ['irmaaTier', 2.5, [NO_TIER]],
  ['irmaaTier', null, [NO_TIER]],
  ['fixedMagi', 1, []],
  ['fixedMagi', 0, ['strategies.rothConversion.targetValue: a fixed MAGI target must be above 0']],
  ['acaCliff', null, []],
  [
    'topOfBracket',
    0,
    [
      'strategies.rothConversion.endYear: a conversion window must end in or after the year it starts',
      NO_BRACKET,
    ],
    { endYear: 2025 },
  ],
  [
    'topOfBracket',
    24,
    ['strategies.rothConversion.startYear: Too small: expected number to be >=1900'],
    { startYear: 20 },
  ],
])('conversions up to %s %s', (target, targetValue, issues, window = {}) => {
  // Start and end in the same year form a valid window. The spread must come last, or the years
  // given by a case would be overwritten.
  const rothConversion = {
    mode: 'fillToTarget',
    target,
    targetValue,
    startYear: 2026,
    endYear: 2026,
    ...window,
  };
  expect(issuesOf({ strategies: { rothConversion } })).toEqual(issues);
});
