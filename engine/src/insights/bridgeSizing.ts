import { buildLadder } from '../income/bondLadder.ts';
import type { RealYieldCurve } from '../markets/realYieldCurve.ts';
import type { ClaimAge } from '../model/incomes.ts';
import type { CivilDate } from '../params/civilDates.ts';
import { claimFactor } from '../socialSecurity/claimingArithmetic.ts';

export interface BridgeSizingInput {
  /** The worker's primary insurance amount. Amounts are in today's dollars. */
  readonly piaMonthly: number;
  readonly dob: CivilDate;
  readonly claimAge: Readonly<ClaimAge>;
  /** The first year of the projection. */
  readonly currentYear: number;
  readonly retirementYear: number;
  readonly curve: RealYieldCurve;
}

export interface BridgeSizing {
  readonly monthlyAge62Benefit: number;
  readonly annualRealAmount: number;
  /** The first year that the ladder has to pay. `endYear` is the last. */
  readonly startYear: number;
  readonly endYear: number;
  readonly years: number;
  /** The cost of a ladder that pays `annualRealAmount` from `startYear` to `endYear`. */
  readonly ladderCost: number;
}

const EARLIEST_CLAIM_AGE = { years: 62, months: 0 };

/**
 * Sizes a bond ladder that pays as much as a benefit claimed at 62, until the later claim. Null if
 * there is no benefit, or no year to wait for it.
 */
export function sizeBridge({
  piaMonthly,
  dob,
  claimAge,
  currentYear,
  retirementYear,
  curve,
}: BridgeSizingInput): BridgeSizing | null {
  // A ladder pays at the earliest in the year after its purchase.
  const startYear = Math.max(retirementYear, dob.year + EARLIEST_CLAIM_AGE.years, currentYear + 1);
  const claimYear = dob.year + claimAge.years;
  const endYear = claimAge.months > 0 ? claimYear : claimYear - 1;
  if (piaMonthly <= 0 || endYear < startYear) return null;

  const years = endYear - startYear + 1;
  const factor = claimFactor(dob.year, dob.month, dob.day, EARLIEST_CLAIM_AGE);
  const monthlyAge62Benefit = piaMonthly * factor;
  const annualRealAmount = 12 * monthlyAge62Benefit;
  const { totalCost: ladderCost } = buildLadder({
    annualRealIncome: annualRealAmount,
    firstPayoutOffset: startYear - currentYear,
    payoutYears: years,
    curve,
  });
  return { monthlyAge62Benefit, annualRealAmount, startYear, endYear, years, ladderCost };
}
