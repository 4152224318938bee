/** Percent of covered earnings that Social Security (OASDI) takes, without Medicare's tax. */
interface OasdiTaxRates {
  readonly employee: number;
  readonly employer: number;
  /** The whole tax of the self-employed. Null if self-employment was not covered yet. */
  readonly selfEmployed: number | null;
}

/**
 * The tax rates of a year. Null before the tax existed. The latest published rates also apply to
 * later years.
 */
export function ratesForYear(year: number): OasdiTaxRates | null {
  return OASDI_TAX_RATES.findLast(({ fromYear }) => fromYear <= year) ?? null;
}

/** Social Security Administration, "Social Security & Medicare tax rates", up to 2026. */
const OASDI_TAX_RATES: readonly (OasdiTaxRates & { readonly fromYear: number })[] = [
  { fromYear: 1937, employee: 1, employer: 1, selfEmployed: null },
  { fromYear: 1950, employee: 1.5, employer: 1.5, selfEmployed: null },
  { fromYear: 1951, employee: 1.5, employer: 1.5, selfEmployed: 2.25 },
  { fromYear: 1954, employee: 2, employer: 2, selfEmployed: 3 },
  { fromYear: 1957, employee: 2.25, employer: 2.25, selfEmployed: 3.375 },
  { fromYear: 1959, employee: 2.5, employer: 2.5, selfEmployed: 3.75 },
  { fromYear: 1960, employee: 3, employer: 3, selfEmployed: 4.5 },
  { fromYear: 1962, employee: 3.125, employer: 3.125, selfEmployed: 4.7 },
  { fromYear: 1963, employee: 3.625, employer: 3.625, selfEmployed: 5.4 },
  { fromYear: 1966, employee: 3.85, employer: 3.85, selfEmployed: 5.8 },
  { fromYear: 1967, employee: 3.9, employer: 3.9, selfEmployed: 5.9 },
  { fromYear: 1968, employee: 3.8, employer: 3.8, selfEmployed: 5.8 },
  { fromYear: 1969, employee: 4.2, employer: 4.2, selfEmployed: 6.3 },
  { fromYear: 1971, employee: 4.6, employer: 4.6, selfEmployed: 6.9 },
  { fromYear: 1973, employee: 4.85, employer: 4.85, selfEmployed: 7 },
  { fromYear: 1974, employee: 4.95, employer: 4.95, selfEmployed: 7 },
  { fromYear: 1978, employee: 5.05, employer: 5.05, selfEmployed: 7.1 },
  { fromYear: 1979, employee: 5.08, employer: 5.08, selfEmployed: 7.05 },
  { fromYear: 1981, employee: 5.35, employer: 5.35, selfEmployed: 8 },
  { fromYear: 1982, employee: 5.4, employer: 5.4, selfEmployed: 8.05 },
  { fromYear: 1984, employee: 5.4, employer: 5.7, selfEmployed: 11.4 },
  { fromYear: 1985, employee: 5.7, employer: 5.7, selfEmployed: 11.4 },
  { fromYear: 1988, employee: 6.06, employer: 6.06, selfEmployed: 12.12 },
  { fromYear: 1990, employee: 6.2, employer: 6.2, selfEmployed: 12.4 },
  { fromYear: 2011, employee: 4.2, employer: 6.2, selfEmployed: 10.4 },
  { fromYear: 2013, employee: 6.2, employer: 6.2, selfEmployed: 12.4 },
];

/**
 * Converts a dollar of `year` into dollars of `startYear`, by published consumer prices and then by
 * the plan's inflation.
 */
export function todayDollarFactor(year: number, startYear: number, inflationPct: number): number {
  const growth = 1 + inflationPct / 100;
  const index = CPI_U_ANNUAL_AVERAGE[year - CPI_U_FIRST_YEAR];
  const latest = CPI_U_ANNUAL_AVERAGE.at(-1);
  return index === undefined || latest === undefined
    ? growth ** (startYear - year)
    : (latest / index) * growth ** (startYear - CPI_U_LATEST_YEAR);
}

const CPI_U_FIRST_YEAR = 1937;

/**
 * Bureau of Labor Statistics, Consumer Price Index for All Urban Consumers: all items, U.S. city
 * average, annual average, 1982–84 = 100.
 */
const CPI_U_ANNUAL_AVERAGE: readonly number[] = [
  ...[14.4, 14.1, 13.9],
  ...[14, 14.7, 16.3, 17.3, 17.6, 18, 19.5, 22.3, 24.1, 23.8],
  ...[24.1, 26, 26.5, 26.7, 26.9, 26.8, 27.2, 28.1, 28.9, 29.1],
  ...[29.6, 29.9, 30.2, 30.6, 31, 31.5, 32.4, 33.4, 34.8, 36.7],
  ...[38.8, 40.5, 41.8, 44.4, 49.3, 53.8, 56.9, 60.6, 65.2, 72.6],
  ...[82.4, 90.9, 96.5, 99.6, 103.9, 107.6, 109.6, 113.6, 118.3, 124],
  ...[130.7, 136.2, 140.3, 144.5, 148.2, 152.4, 156.9, 160.5, 163, 166.6],
  ...[172.2, 177.1, 179.9, 184, 188.9, 195.3, 201.6, 207.342, 215.303, 214.537],
  ...[218.056, 224.939, 229.594, 232.957, 236.736, 237.017, 240.007, 245.12, 251.107, 255.657],
  ...[258.811, 270.97, 292.655, 304.702, 313.689, 321.943],
];

const CPI_U_LATEST_YEAR = CPI_U_FIRST_YEAR + CPI_U_ANNUAL_AVERAGE.length - 1;
