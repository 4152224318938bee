/** The real yields of inflation-protected Treasury bonds, by maturity. */
export const REAL_YIELD_CURVE_2026 = {
  asOfIso: '2026-06-30',
  source: 'U.S. Treasury Daily Par Real Yield Curve Rates',
  points: [
    { maturityYears: 5, realYieldPct: 1.93 },
    { maturityYears: 7, realYieldPct: 2.06 },
    { maturityYears: 10, realYieldPct: 2.2 },
    { maturityYears: 20, realYieldPct: 2.54 },
    { maturityYears: 30, realYieldPct: 2.73 },
  ],
} as const;

/**
 * The default for a plan's cut of Social Security benefits, according to the 2026 Trustees Report.
 * Frozen, because a plan may only change its own copy.
 */
export const TRUSTEES_DEFAULT_SS_HAIRCUT = Object.freeze({ fromYear: 2034, cutPct: 17 });
