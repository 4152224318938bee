// From where on a finding is worth a household's attention. Chosen by what the examples would want to
// hear; thresholds that follow from law or from a detector's own rules stand with them.

/** Savings at hand of which some may go into a life annuity. */
export const MIN_LIQUID_BALANCE_DOLLARS = 250_000;
export const ILLUSTRATIVE_PREMIUM_FRACTION_OF_LIQUID = 0.25;
export const ILLUSTRATIVE_PREMIUM_CAP_DOLLARS = 200_000;
/** Decades before its first payment nobody buys an annuity, and no rate of today prices it. */
export const MAX_YEARS_TO_FIRST_PAYMENT = 10;

/** A home that is worth a reverse mortgage's fees, beside a portfolio that may need its help. */
export const MIN_HOME_VALUE_DOLLARS = 250_000;
export const MIN_HOME_TO_INVESTABLE_RATIO = 0.5;

/** The part of a bridge ladder's cost that the largest liquid account must hold. */
export const BRIDGE_FUNDING_MIN_FRACTION = 1;

/** The least that shows as a cent. */
export const MIN_VISIBLE_CENT = 0.005;

/** Further ahead nobody acts on a year yet, and no projection knows its income to a few dollars. */
export const MAX_YEARS_AHEAD = 15;
