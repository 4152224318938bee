import { activeParameterComponents } from './componentLookups.ts';
import type { ParameterComponentKey } from './components.ts';
import type { ParameterPack, PerStatus, TaxBracket } from './lawPack.ts';
import { packForYear, type YearLookup } from './packForYear.ts';

/**
 * The factor by which a figure grows from `fromYear` to `toYear`. It is 1 unless `toYear` is later.
 */
export type InflationPath = (fromYear: number, toYear: number) => number;

/** An inflation path with the same rate in every year. The rate is a fraction: 0.025 for 2.5 %. */
export function flatInflationPath(annualRate: number): InflationPath {
  return (fromYear, toYear) => (toYear > fromYear ? (1 + annualRate) ** (toYear - fromYear) : 1);
}

/**
 * The factor by which a component's figures grow to stand in for a later year. It is 1 for years
 * that are loaded or earlier, and for components that are never projected.
 */
export function componentScale(
  lookup: YearLookup,
  key: ParameterComponentKey,
  year: number,
  inflationPath: InflationPath,
): number {
  const { baseYear, standIn } = lookup.components[key];
  if (!standIn || !activeParameterComponents()[key].projectedWhenUnpublished) return 1;
  return indexingScaleFor(baseYear, year, inflationPath, baseYear);
}

/** The factor by which figures of `packYear` grow until `year`. It is 1 up to `latestPackYear`. */
export function indexingScaleFor(
  packYear: number,
  year: number,
  inflationPath: InflationPath,
  latestPackYear: number,
): number {
  return year > latestPackYear ? inflationPath(packYear, year) : 1;
}

/** The factor by which the Social Security program's dollar limits grow until `year`. */
export function limitGrowth(year: number, inflationPath: InflationPath): number {
  return componentScale(packForYear(year), 'ssaProgram', year, inflationPath);
}

/**
 * The pack with its inflation-adjusted income-tax figures multiplied by a factor, unrounded. A
 * factor that is not positive and finite leaves the pack as it is.
 */
export function indexFederalTaxPack(pack: ParameterPack, inflationScale: number): ParameterPack {
  if (inflationScale === 1 || !(inflationScale > 0 && inflationScale < Infinity)) return pack;
  if (last?.pack !== pack || last.inflationScale !== inflationScale) {
    last = { pack, inflationScale, indexed: indexedPack(pack, inflationScale) };
  }
  return last.indexed;
}

/**
 * Keeps the last result, because all candidates of one projected year are priced under the same
 * pack and factor.
 */
let last: { pack: ParameterPack; inflationScale: number; indexed: ParameterPack } | undefined;

function indexedPack(pack: ParameterPack, scale: number): ParameterPack {
  const { federalTax, capitalGains } = pack;
  const { brackets, standardDeduction, age65Addition, amt } = federalTax;
  return {
    ...pack,
    federalTax: {
      ...federalTax,
      brackets: {
        single: scaledBrackets(brackets.single, scale),
        marriedFilingJointly: scaledBrackets(brackets.marriedFilingJointly, scale),
      },
      standardDeduction: scaled(standardDeduction, scale),
      age65Addition: scaled(age65Addition, scale),
      amt: {
        ...amt,
        exemption: scaled(amt.exemption, scale),
        exemptionPhaseOutStart: scaled(amt.exemptionPhaseOutStart, scale),
        rate28StartsAbove: amt.rate28StartsAbove * scale,
      },
    },
    capitalGains: {
      rate15StartsAbove: scaled(capitalGains.rate15StartsAbove, scale),
      rate20StartsAbove: scaled(capitalGains.rate20StartsAbove, scale),
    },
  };
}

function scaledBrackets(brackets: readonly TaxBracket[], scale: number): TaxBracket[] {
  return brackets.map(({ lowerBound, ratePct }) => ({ lowerBound: lowerBound * scale, ratePct }));
}

function scaled({ single, marriedFilingJointly }: PerStatus<number>, scale: number) {
  return { single: single * scale, marriedFilingJointly: marriedFilingJointly * scale };
}
