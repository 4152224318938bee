// Thresholds of findings, and amounts that they suggest. Most of the values are choices. Further
// thresholds are in the files of their detectors.

/** From this balance on, a part of the largest liquid account may go into a life annuity. */
export const MIN_LIQUID_BALANCE_DOLLARS = 250_000;
export const ILLUSTRATIVE_PREMIUM_FRACTION_OF_LIQUID = 0.25;
export const ILLUSTRATIVE_PREMIUM_CAP_DOLLARS = 200_000;
/**
 * An annuity that begins later than this is not suggested, because payout rates are those of
 * annuities that begin at once.
 */
export const MAX_YEARS_TO_FIRST_PAYMENT = 10;

/**
 * A home must be worth more than this to justify a reverse mortgage's fees. It must also be worth
 * at least `MIN_HOME_TO_INVESTABLE_RATIO` times the portfolio that may need its help.
 */
export const MIN_HOME_VALUE_DOLLARS = 250_000;
export const MIN_HOME_TO_INVESTABLE_RATIO = 0.5;

/** The part of a bridge ladder's cost that the largest liquid account must hold. */
export const BRIDGE_FUNDING_MIN_FRACTION = 1;

/** The smallest amount in dollars that still rounds to a cent. */
export const MIN_VISIBLE_CENT = 0.005;

/**
 * Some detectors look no further ahead: there is time to act on later years, and their income is
 * uncertain.
 */
export const MAX_YEARS_AHEAD = 15;
