import { interpolate } from '../foundation/interpolate.ts';
import { survivalCurve } from '../longevity/survival.ts';

/** An assumption: what an insurer earns on the premium, after its costs. */
const INTEREST = 0.045;
/**
 * Lowers the risk of dying, because people who buy an annuity live longer than most. The value is a
 * choice.
 */
const BUYERS_HAZARD = 0.7;
const AGES = [50, 55, 60, 65, 70, 75, 80, 85, 90, 95];

/**
 * Estimates of what an annuity pays each year, as a fraction of its premium, by the age at which it
 * starts. Insurers' quotes differ.
 */
const SPIA_PAYOUT_POINTS = AGES.map((age) => {
  const { survivalTo } = survivalCurve(age, 'average', BUYERS_HAZARD);
  let worthOfADollar = 0;
  for (let year = 0; age + year <= 119; year += 1) {
    const alive = (survivalTo(year) + survivalTo(year + 1)) / 2;
    worthOfADollar += alive / (1 + INTEREST) ** (year + 0.5);
  }
  return [age, Math.round(10_000 / worthOfADollar) / 10_000] as const;
});

/** The yearly income, as a fraction of the premium. */
export const spiaPayoutRate = (startAge: number): number =>
  interpolate(SPIA_PAYOUT_POINTS, startAge);
