import type { ContributionLimits } from '../../../params/lawPack.ts';
import { indexRothCatchUpWageThreshold } from './electiveDeferrals.ts';
import { indexWithStatutoryRounding } from './statutoryRounding.ts';

/**
 * The steps in which each figure rises, in dollars (IRC §§ 402(g), 414(v), 219(b), 415(d),
 * 401(a)(17)).
 */
const INDEXING_STEPS = {
  employee401k: 500,
  catchUp50: 500,
  superCatchUp60to63: 500,
  ira: 500,
  iraCatchUp50: 100,
  section415cLimit: 1_000,
  section401a17CompensationLimit: 5_000,
} as const;

export type YearContributionLimits = Readonly<
  Record<keyof typeof INDEXING_STEPS | 'hsaCatchUp55' | 'rothCatchUpWageThreshold', number>
>;

/**
 * A year's limits, computed from published ones. `growth` is the factor by which prices have grown
 * since.
 */
export function annualContributionLimits(
  limits: ContributionLimits,
  growth: number,
): YearContributionLimits {
  const indexed = (name: keyof typeof INDEXING_STEPS) =>
    indexWithStatutoryRounding(limits[name], growth, INDEXING_STEPS[name]);
  return {
    employee401k: indexed('employee401k'),
    catchUp50: indexed('catchUp50'),
    superCatchUp60to63: indexed('superCatchUp60to63'),
    ira: indexed('ira'),
    iraCatchUp50: indexed('iraCatchUp50'),
    section415cLimit: indexed('section415cLimit'),
    section401a17CompensationLimit: indexed('section401a17CompensationLimit'),
    // The law does not index this amount.
    hsaCatchUp55: limits.hsaCatchUp55,
    rothCatchUpWageThreshold: indexRothCatchUpWageThreshold(
      limits.rothCatchUpWageThreshold,
      growth,
    ),
  };
}

/** What somebody may defer beyond the limit for everybody, by the age attained in the year. */
export function electiveCatchUpLimit(age: number, limits: YearContributionLimits): number {
  if (age < 50) return 0;
  return age >= 60 && age <= 63 ? limits.superCatchUp60to63 : limits.catchUp50;
}
