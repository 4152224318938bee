// The values from which a finding is worth a household's attention. They were chosen by judging
// which findings would be useful to the example households. Thresholds that follow from law or from
// a detector's own rules are in that detector's file.

/** From this balance on, a part of the account may go into a life annuity. */
export const MIN_LIQUID_BALANCE_DOLLARS = 250_000;
export const ILLUSTRATIVE_PREMIUM_FRACTION_OF_LIQUID = 0.25;
export const ILLUSTRATIVE_PREMIUM_CAP_DOLLARS = 200_000;
/** Nobody buys an annuity decades before its first payment, and today's rates cannot price it. */
export const MAX_YEARS_TO_FIRST_PAYMENT = 10;

/**
 * From this value on, a home is worth a reverse mortgage's fees. It must also be worth at least
 * `MIN_HOME_TO_INVESTABLE_RATIO` times the portfolio that may need its help.
 */
export const MIN_HOME_VALUE_DOLLARS = 250_000;
export const MIN_HOME_TO_INVESTABLE_RATIO = 0.5;

/** The part of a bridge ladder's cost that the largest liquid account must hold. */
export const BRIDGE_FUNDING_MIN_FRACTION = 1;

/** The least that shows as a cent. */
export const MIN_VISIBLE_CENT = 0.005;

/** Nobody acts yet on later years, and no projection knows their income to a few dollars. */
export const MAX_YEARS_AHEAD = 15;
