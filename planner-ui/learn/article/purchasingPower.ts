const AMOUNT = 50_000;
const INFLATION_PCT = 3;
const YEARS = 30;

interface PurchasingPower {
  /** Years from now. */
  readonly year: number;
  readonly value: number;
}

/** What a fixed amount can still buy after each year of inflation. */
export const PURCHASING_POWER: readonly PurchasingPower[] = Array.from(
  { length: YEARS + 1 },
  (_, year) => ({ year, value: Math.round(AMOUNT / (1 + INFLATION_PCT / 100) ** year) }),
);
