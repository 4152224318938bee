/** The limits by which warnings call an entry unusual, in the units in which plans store them. */
export const WARNING_THRESHOLDS = {
  ratePct: 30,
  growthPctMin: 0,
  growthPctMax: 50,
  sharePctMax: 100,
  amountDollars: 100_000_000,
  deductionDollars: 1_000_000,
  phaseMultiplier: 0,
} as const;

export interface WarningContext {
  /** The plan's first year. Null outside a plan: then no year is past. */
  readonly startYear: number | null;
  /** The last year of Roth conversions that fill up to a target. Null without such conversions. */
  readonly rothWindowEndYear: number | null;
}

/** Returns what is unusual about a value that the plan accepts. Null if nothing is. */
export type Warning = (value: number, context: WarningContext) => string | null;

const T = WARNING_THRESHOLDS;

export const rate: Warning = (value) =>
  Math.abs(value) > T.ratePct
    ? `Outside the −${T.ratePct}% to ${T.ratePct}% range most plans use.`
    : null;

export const growth: Warning = (value) =>
  value > T.growthPctMax || value < T.growthPctMin
    ? `Outside the ${T.growthPctMin}% to ${T.growthPctMax}% range most plans use.`
    : null;

export const share: Warning = (value) =>
  value > T.sharePctMax ? `Above ${T.sharePctMax}%, which is unusual here.` : null;

export const amount: Warning = (value) =>
  value >= T.amountDollars ? 'At or above $100 million, which is unusual.' : null;

export const deduction: Warning = (value) =>
  value > T.deductionDollars ? 'Above $1 million, which is unusual for a deduction.' : null;

export const phase: Warning = (value) =>
  value === T.phaseMultiplier ? 'A multiplier of 0 means this phase spends nothing.' : null;

/**
 * Warns of a year before the plan's first. `consequence` says what the projection does with such a
 * year.
 */
const past =
  (consequence: (startYear: number, context: WarningContext) => string): Warning =>
  (year, context) => {
    const { startYear } = context;
    if (startYear === null || year >= startYear) return null;
    return `Before this plan's first year (${startYear})${consequence(startYear, context)}`;
  };

export const pastYear = past(() => '.');

export const pastPurchase = past(
  () =>
    ', so the purchase is treated as already paid: its cost is not taken from the funding account. If that balance still includes it, lower the balance.',
);

export const pastWindowStart = past((startYear, { rothWindowEndYear }) =>
  rothWindowEndYear !== null && rothWindowEndYear < startYear
    ? `, and the window ends in ${rothWindowEndYear}, so no conversion runs.`
    : `, so conversions run from ${startYear}.`,
);

export const pastWindowEnd = past(() => ', so no conversion runs in this window.');

export const pastConversion = past(() => ', so this conversion is not modeled.');

export const pastSale = past(
  (startYear) =>
    `, so its property tax and insurance stop from ${startYear}, and the plan sells it then if it has a value. If it has already been sold, remove the property and add any proceeds to an account.`,
);

export const pastPayoff = past(
  (startYear) =>
    `, so the plan pays it off in ${startYear}. If it was paid, set its balance to $0.`,
);

export const pastLineOpening = past(
  (startYear) => `, so the line is modeled as opening in ${startYear}.`,
);
