import type { PackFilingStatus, ParameterPack } from '../params/lawPack.ts';
import { taxableSocialSecurity } from './taxableSocialSecurity.ts';

const CLOSE_ENOUGH_DOLLARS = 0.01;
const MOST_STEPS = 60;

/**
 * How much more long-term gain the year can take before a part of it is taxed at 15 %. Searched
 * for, since each dollar of gain can make up to 85 cents of Social Security benefits taxable too.
 */
export function zeroRateLtcgHeadroom(
  pack: ParameterPack,
  taxStatus: PackFilingStatus,
  ordinaryExcludingSs: number,
  currentGains: number,
  currentQualifiedDividends: number,
  ssBenefits: number,
  deduction: number,
  taxExemptInterest = 0,
  foreignExclusionAddback = 0,
  benefitsStatus = taxStatus,
): number {
  const threshold = pack.capitalGains.rate15StartsAbove[taxStatus];
  const income = ordinaryExcludingSs + currentGains + currentQualifiedDividends;
  const taxableIncomeWith = (extraGain: number) => {
    const agiExcludingSs = income + extraGain;
    const taxableBenefits = taxableSocialSecurity(
      pack,
      benefitsStatus,
      agiExcludingSs,
      ssBenefits,
      taxExemptInterest,
      foreignExclusionAddback,
    );
    return Math.max(0, agiExcludingSs + taxableBenefits - deduction);
  };

  if (taxableIncomeWith(0) >= threshold) return 0;
  let low = 0;
  let high = threshold;
  if (taxableIncomeWith(threshold) <= threshold) {
    low = threshold;
    // With this gain, the income reaches the threshold even without benefits.
    high = threshold + deduction - income;
  }
  for (let step = 0; step < MOST_STEPS && high - low > CLOSE_ENOUGH_DOLLARS; step += 1) {
    const middle = (low + high) / 2;
    if (taxableIncomeWith(middle) <= threshold) low = middle;
    else high = middle;
  }
  return low;
}
