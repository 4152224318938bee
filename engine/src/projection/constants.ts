/** A Roth conversion of no more than this converts nothing. */
export const AGGREGATE_ROTH_CONVERSION_EPSILON_PLAN_DOLLARS = 0.01;

// The limits below bound every search of a year. None is reached by a household that has an answer.

/** How many candidates may be priced in the search for a year's withdrawals. */
export const ANNUAL_FUNDING_FIXED_POINT_MAX_EVALUATIONS = 160;

/** How many of them may simply take up the need that the last one left. */
export const DEFAULT_DIRECT_ITERATION_LIMIT = 32;

export const COORDINATED_HECM_DRAW_PASS_LIMIT = 8;

/** How often a year may be run again because it did not turn out as assumed. */
export const MAX_ANNUAL_PASS_ATTEMPTS = 8;

/** A further gain counts as untaxed while it adds no more to the tax than this. */
export const TAX_FREE_GAINS_ROOM_TAX_TOLERANCE_DOLLARS = 0.005;
export const TAX_FREE_GAINS_ROOM_STEP_DOLLARS = 0.5;
export const TAX_FREE_GAINS_ROOM_MAX_DOUBLINGS = 50;

/** In one year of a random market, so little missing counts as nothing. */
export const SHORTFALL_EPSILON = 0.01;

// What counts in decisions, in dollars.

/** An estate that changes by no more is the same. */
export const DECISION_NEUTRAL_TOLERANCE_DOLLARS = 1;
/** Whether a smaller schedule of conversions was carried out is nobody's concern. */
export const DECISION_MINIMUM_REQUESTED_CONVERSION_DOLLARS = 1_000;
export const DECISION_MATERIAL_SHORTFALL_DOLLARS = 1_000;
/** Of what was requested, as a fraction. */
export const DECISION_MATERIAL_SHORTFALL_PCT = 0.05;
