import type { Assumptions, SsCola, SsHaircut } from '../model/assumptions.ts';
import { flatInflationPath, type InflationPath } from '../params/indexing.ts';
import { floorToDime } from './piaFromEarnings.ts';
import { COLA_PCT_BY_YEAR } from './publishedSeries.ts';

export interface PiaWithIncreases {
  readonly piaMonthly: number;
  /** The years whose increase is not published, so that an assumed one took its place. */
  readonly standInYears: readonly number[];
}

/** Carries a PIA on from the year of eligibility, rounding down to the dime at every increase. */
export function piaWithCostOfLivingIncreases(
  piaMonthly: number,
  eligibilityYear: number,
  lastColaYear: number,
  colaAssumptionPct: number,
): PiaWithIncreases {
  const standInYears: number[] = [];
  let pia = piaMonthly;
  for (let year = eligibilityYear; year <= lastColaYear; year += 1) {
    const published = COLA_PCT_BY_YEAR[year];
    if (published === undefined) standInYears.push(year);
    pia = floorToDime(pia * (1 + (published ?? colaAssumptionPct) / 100));
  }
  return { piaMonthly: pia, standInYears };
}

/**
 * The factor by which the increases published so far have raised benefits since a year of
 * eligibility.
 */
export function publishedIncreasesSince(eligibilityYear: number): number {
  return Object.entries(COLA_PCT_BY_YEAR)
    .filter(([year]) => Number(year) >= eligibilityYear)
    .reduce((growth, [, pct]) => growth * (1 + pct / 100), 1);
}

export function socialSecurityColaAssumptionPct(
  assumptions: Readonly<Pick<Assumptions, 'ssCola' | 'inflationPct'>>,
): number {
  const { ssCola, inflationPct } = assumptions;
  return ssCola.mode === 'fixed' ? ssCola.annualPct : inflationPct;
}

/** The factor by which benefits grow from the plan's first year to a year. */
export function socialSecurityColaFactor(
  ssCola: Readonly<SsCola>,
  inflationFrom: InflationPath,
  startYear: number,
  year: number,
): number {
  const path = ssCola.mode === 'fixed' ? flatInflationPath(ssCola.annualPct / 100) : inflationFrom;
  return path(startYear, year);
}

/**
 * The share of benefits that is paid in a year: less than 1 from the year on in which the plan
 * assumes a cut.
 */
export function socialSecurityHaircutFactor(
  ssHaircut: Readonly<SsHaircut> | null,
  year: number,
): number {
  return ssHaircut === null || year < ssHaircut.fromYear ? 1 : 1 - ssHaircut.cutPct / 100;
}
