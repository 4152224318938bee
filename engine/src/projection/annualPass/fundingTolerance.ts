/**
 * Half a cent. What is missing or left over by no more than this comes from rounding, and counts as
 * nothing.
 */
export const ANNUAL_FUNDING_TOLERANCE_PLAN_DOLLARS = 0.005;
