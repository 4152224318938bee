import type { RetirementActionReadiness } from '../decisions/candidate.ts';

/** Marks candidates that convert for the whole household, without naming people and accounts. */
export const AGGREGATE_RETIREMENT_ACTION_EXPLORATION = {
  state: 'exploratoryNonActionable',
  reason:
    'This aggregate conversion schedule has not been allocated to legal owners, source accounts, and Roth destinations.',
} as const satisfies RetirementActionReadiness;
