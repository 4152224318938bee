import type { AbwPolicy } from '../../../model/expenses.ts';

/** Defaults for everything that an amortization policy does not state. */
export const ABW_DEFAULTS = {
  returnSource: 'fixed',
  fixedRealReturnPct: 3.8,
  startingCape: 25,
  equitySharePct: 60,
  bondRealYieldPct: 2,
  tiltPct: 0,
  horizon: 'planningAge',
} as const satisfies Required<AbwPolicy>;

/** What the portfolio is expected to earn a year above inflation. */
export function abwExpectedRealReturnPct(abw: AbwPolicy | undefined): number {
  const policy = { ...ABW_DEFAULTS, ...abw };
  switch (policy.returnSource) {
    case 'tips':
      return policy.bondRealYieldPct;
    case 'cape': {
      const stocks = policy.equitySharePct / 100;
      return (100 / policy.startingCape) * stocks + policy.bondRealYieldPct * (1 - stocks);
    }
    default:
      return policy.fixedRealReturnPct;
  }
}

/** If `growth` is this close to 1, the formula of the geometric series loses precision. */
const LEVEL_TOLERANCE = 1e-9;

/**
 * The amount to spend this year. If spending then changes by the planned tilt each year, in real
 * terms, and returns are as expected, the balance lasts exactly until the last year.
 */
export function abwAnnualPayment(
  balance: number,
  realReturnPct: number,
  tiltPct: number,
  remainingYears: number,
): number {
  if (!Number.isFinite(balance) || balance <= 0) return 0;
  const years = Math.floor(remainingYears);
  if (years <= 1) return balance;
  const growth = (1 + tiltPct / 100) / (1 + realReturnPct / 100);
  const isSeries = Number.isFinite(growth) && growth > 0 && Math.abs(growth - 1) > LEVEL_TOLERANCE;
  return isSeries ? (balance * (1 - growth)) / (1 - growth ** years) : balance / years;
}
