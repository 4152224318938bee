import { interpolate } from '../foundation/interpolate.ts';
import type { AgeTable, FplRegion, PackFilingStatus, ParameterPack, PerStatus } from './lawPack.ts';
import {
  ACA_COVERAGE_YEARS,
  type AcaCoverageYear,
  HSA_LIMIT_YEARS,
  type HsaLimitYear,
  RMD_START_AGES,
} from './yearTables.ts';

/**
 * A year table's figures for a year. If the table has none for that year, `isStandIn` is true, and
 * the latest figures before it are used, or else the first ones.
 */
export interface YearTableAnswer<Block> {
  readonly params: Block;
  readonly isStandIn: boolean;
}

export function acaParametersForCoverageYear(year: number): YearTableAnswer<AcaCoverageYear> {
  const params =
    ACA_COVERAGE_YEARS.findLast((block) => block.coverageYear <= year) ?? ACA_COVERAGE_YEARS[0];
  return { params, isStandIn: params.coverageYear !== year };
}

export function hsaLimitsForYear(year: number): YearTableAnswer<HsaLimitYear> {
  const params = HSA_LIMIT_YEARS.findLast((block) => block.year <= year) ?? HSA_LIMIT_YEARS[0];
  return { params, isStandIn: params.year !== year };
}

/** The region whose poverty guidelines apply in a state. */
export function fplRegionForState(state: string): FplRegion {
  return FPL_REGION_OF_STATE[state.toUpperCase()] ?? 'contiguous';
}

const FPL_REGION_OF_STATE: Readonly<Record<string, FplRegion>> = { AK: 'alaska', HI: 'hawaii' };

export function rmdStartAgeForBirthYear(birthYear: number): number {
  const row = RMD_START_AGES.findLast(({ bornFrom }) => bornFrom <= birthYear) ?? RMD_START_AGES[0];
  return row.age;
}

/** The Uniform Lifetime Table's distribution period; absent where the table has no such age. */
export function uniformLifetimeDivisor(pack: ParameterPack, age: number): number | undefined {
  return pack.rmd.uniformLifetimeTable[Math.min(age, OLDEST_TABLE_AGE)];
}

export function singleLifeExpectancyYears(pack: ParameterPack, age: number): number {
  const wholeAge = Math.min(Math.max(Math.floor(age), 0), OLDEST_TABLE_AGE);
  const years = pack.rmd.singleLifeTable[wholeAge];
  if (years === undefined || !(years > 0)) {
    throw new RangeError(`Single Life Table has no usable life expectancy for age ${wholeAge}`);
  }
  return years;
}

/** The entry of the life tables that stands for every higher age too. */
const OLDEST_TABLE_AGE = 120;

/** The years of payments that a life annuity is expected to make, from the age at its start. */
export function annuityExpectedReturnMultiple(pack: ParameterPack, ageAtStart: number): number {
  return interpolatedByAge(pack.annuities.expectedReturnMultiples, ageAtStart);
}

/** A reverse mortgage's principal limit in percent of the home's value. */
export function hecmPrincipalLimitFactorPct(pack: ParameterPack, ageAtOpen: number): number {
  return interpolatedByAge(pack.hecm.principalLimitFactorPctByAge, ageAtOpen);
}

function interpolatedByAge(table: AgeTable, age: number): number {
  const rows = Object.entries(table).map(([key, value]) => [Number(key), value] as const);
  return table[age] ?? interpolate(rows, age);
}

/** The deduction of a year's pack for a household that does not itemize. */
export function standardDeduction(
  pack: ParameterPack,
  filingStatus: PackFilingStatus,
  peopleAged65Plus: number,
): number {
  const { standardDeduction: basic, age65Addition } = pack.federalTax;
  return (
    basic[filingStatus] +
    age65StandardDeductionAddition(age65Addition, filingStatus, peopleAged65Plus)
  );
}

export function age65StandardDeductionAddition(
  perPerson: PerStatus<number>,
  filingStatus: PackFilingStatus,
  peopleAged65Plus: number,
): number {
  return perPerson[filingStatus] * peopleAged65Plus;
}
