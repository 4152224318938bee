// How far the optimizer looks. Limits count steps of work, such as nodes and projections, so that
// an answer does not depend on the machine. The only exception is `DEFAULT_TIME_LIMIT_SEC`. Values
// without a reason are choices.

/**
 * The solver visits a single node of its search tree. For the `RETIRED_HOUSEHOLDS`, 2,000 nodes
 * lead to the same schedules.
 */
export const DEFAULT_MAX_NODES = 1;
/** The largest whole number that the solver takes. */
export const MAX_HIGHS_INT = 2_147_483_647;
/** A safety limit. For the `RETIRED_HOUSEHOLDS`, the solver took at most 2 seconds. */
export const DEFAULT_TIME_LIMIT_SEC = 10;

/** How often the model may be solved for the same claim ages, the first time included. */
export const DEFAULT_OPTIMIZE_CONVERGENCE_ITERATIONS = 2;
export const DEFAULT_CONVERGENCE_SCHEDULE_TOLERANCE_DOLLARS = 500;
export const DEFAULT_CONVERGENCE_OBJECTIVE_TOLERANCE_DOLLARS = 100;
export const DEFAULT_CONVERGENCE_MAX_YEAR_STEP_DOLLARS = 50_000;

/** How often a schedule may be adapted to what the projection carried out. */
export const DEFAULT_MAX_POST_PROCESSING_ITERATIONS = 4;
/** How many shorter schedules may be priced if the solver's schedule does not raise the estate. */
export const DEFAULT_MAX_PRUNE_ITERATIONS = 40;

/**
 * Years that convert less than this are left out if others remain and the household loses nothing
 * by it.
 */
export const SMALLEST_WORTHWHILE_CONVERSION_DOLLARS = 100;

/**
 * By how much a candidate must beat the solver's schedule, which cannot be carried out. Not used if
 * a wide search compares the two.
 */
export const DEFAULT_TOURNAMENT_SWITCH_MARGIN_DOLLARS = 0;
/** By how much other claim ages must raise the estate to be chosen. */
export const DEFAULT_CLAIM_SWITCH_MARGIN_DOLLARS = 1_000;

/**
 * How many schedules the search may try for the plan's own claim ages. The limit is not strict: the
 * refinement of a second schedule and the last steps of `searchSchedule` come on top.
 */
export const DEFAULT_OPTIMIZE_SEARCH_BUDGET = 2_000;
/** The search budget for each of up to six other claim ages, in schedules. */
export const DEFAULT_CLAIM_SEARCH_BUDGET = 1_000;

// The limits and steps of `refineConversionSchedule`.

export const DEFAULT_MAX_SIMULATIONS = 500;
export const DEFAULT_COARSE_STEP = 10_000;
export const DEFAULT_FINE_STEP = 1_000;
export const DEFAULT_MAX_SWEEPS_PER_STEP = 12;
export const DEFAULT_MINIMUM_IMPROVEMENT = 1;
/** By how many years a schedule may be extended beyond its last conversion. */
export const TAPER_EXTENSION_YEARS = 99;
