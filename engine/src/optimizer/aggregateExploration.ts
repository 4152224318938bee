import type { RetirementActionReadiness } from '../decisions/candidate.ts';

/** What candidates say of themselves that convert for a household, and not for its people. */
export const AGGREGATE_RETIREMENT_ACTION_EXPLORATION = {
  state: 'exploratoryNonActionable',
  reason:
    'This aggregate conversion schedule has not been allocated to legal owners, source accounts, and Roth destinations.',
} as const satisfies RetirementActionReadiness;
