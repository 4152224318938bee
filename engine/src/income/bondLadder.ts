import { discounted, type RealYieldCurve, realYieldAt } from '../markets/realYieldCurve.ts';
import type { TipsLadder } from '../model/insuranceAndIncomeFloor.ts';
import { REAL_YIELD_CURVE_2026 } from '../params/planningFigures.ts';

/** One bond of a ladder. Amounts are in dollars of the projection's first year. */
export interface LadderRung {
  /** Whole years since the anchor year, in which the ladder counts as bought. */
  readonly maturityOffset: number;
  readonly face: number;
  readonly couponRatePct: number;
  readonly cost: number;
}

export interface LadderBuild {
  /** Sorted by maturity, the earliest first. */
  readonly rungs: readonly LadderRung[];
  readonly totalCost: number;
  readonly targetAnnualRealIncome: number;
  /** The income of each year from the first after the anchor year to the last maturity. */
  readonly annualRealIncomeByOffset: readonly number[];
}

export interface PlanLadderQuote {
  readonly build: LadderBuild;
  readonly anchorYear: number;
  /** The calendar year in which each rung matures. */
  readonly maturityYears: readonly number[];
  readonly incomeYieldPct: number;
}

/** What a plan's ladder holds and costs; null when it pays nothing. */
export function quotePlanLadder(
  ladder: Readonly<TipsLadder>,
  startYear: number,
  curve: RealYieldCurve = REAL_YIELD_CURVE_2026,
): PlanLadderQuote | null {
  const window = planLadderWindow(ladder, startYear);
  if (window === null) return null;
  const { anchorYear, firstPayoutOffset, payoutYears } = window;
  const build = buildLadder({
    annualRealIncome: ladder.annualRealAmount,
    firstPayoutOffset,
    payoutYears,
    curve,
  });
  return {
    build,
    anchorYear,
    maturityYears: build.rungs.map(({ maturityOffset }) => anchorYear + maturityOffset),
    incomeYieldPct: ladderIncomeYieldPct(build),
  };
}

export interface LadderWindow {
  readonly anchorYear: number;
  readonly effectiveStartYear: number;
  readonly firstPayoutOffset: number;
  readonly payoutYears: number;
}

/**
 * The years in which a ladder is bought and pays. A ladder that the household already owns counts
 * as bought in the year before the projection. Null if the ladder pays nothing.
 */
export function planLadderWindow(
  { startYear: firstPayoutYear, endYear, annualRealAmount, purchase }: Readonly<TipsLadder>,
  startYear: number,
): LadderWindow | null {
  const anchorYear = purchase?.year ?? startYear - 1;
  const effectiveStartYear = Math.max(firstPayoutYear, anchorYear + 1);
  if (endYear < effectiveStartYear || annualRealAmount <= 0) return null;
  return {
    anchorYear,
    effectiveStartYear,
    firstPayoutOffset: effectiveStartYear - anchorYear,
    payoutYears: endYear - effectiveStartYear + 1,
  };
}

export interface LadderTarget {
  readonly annualRealIncome: number;
  readonly firstPayoutOffset: number;
  readonly payoutYears: number;
  readonly curve: RealYieldCurve;
}

/**
 * Builds a ladder in which one bond matures in each payout year. The last bond is sized first,
 * because the coupons of later bonds are part of each year's income.
 */
export function buildLadder({
  annualRealIncome,
  firstPayoutOffset,
  payoutYears,
  curve,
}: LadderTarget): LadderBuild {
  const first = Math.max(1, Math.round(firstPayoutOffset));
  const last = first + Math.max(1, Math.round(payoutYears)) - 1;
  const rungs: LadderRung[] = [];
  let laterCoupons = 0;
  for (let offset = last; offset >= first; offset -= 1) {
    const couponRatePct = tipsCouponRatePct(realYieldAt(curve, offset));
    const couponFraction = couponRatePct / 100;
    const face = Math.max(0, annualRealIncome - laterCoupons) / (1 + couponFraction);
    laterCoupons += face * couponFraction;
    const cost = priceRung(face, couponRatePct, offset, curve);
    rungs.push({ maturityOffset: offset, face, couponRatePct, cost });
  }
  rungs.reverse();
  return {
    rungs,
    totalCost: rungs.reduce((total, { cost }) => total + cost, 0),
    targetAnnualRealIncome: annualRealIncome,
    annualRealIncomeByOffset: Array.from({ length: last }, (_, index) => {
      const { coupons, maturingPrincipal } = ladderRealFlowsAtOffset(rungs, index + 1);
      return coupons + maturingPrincipal;
    }),
  };
}

/**
 * The coupon rate of a bond that is issued at par. It equals the real yield, but is never negative.
 */
export function tipsCouponRatePct(realYieldPct: number): number {
  return Math.max(0, realYieldPct);
}

export function priceRung(
  face: number,
  couponRatePct: number,
  maturityOffset: number,
  curve: RealYieldCurve,
): number {
  const coupon = (face * couponRatePct) / 100;
  let price = 0;
  for (let years = 1; years <= maturityOffset; years += 1) {
    price += discounted(years === maturityOffset ? coupon + face : coupon, years, curve);
  }
  return price;
}

export interface LadderRealFlows {
  readonly coupons: number;
  readonly maturingPrincipal: number;
  /** The face of all bonds held in the year, including those that mature in it. */
  readonly outstandingFace: number;
}

export function ladderRealFlowsAtOffset(
  rungs: readonly LadderRung[],
  offset: number,
): LadderRealFlows {
  let coupons = 0;
  let maturingPrincipal = 0;
  let outstandingFace = 0;
  for (const { maturityOffset, face, couponRatePct } of rungs) {
    if (maturityOffset < offset) continue;
    outstandingFace += face;
    coupons += (face * couponRatePct) / 100;
    if (maturityOffset === offset) maturingPrincipal += face;
  }
  return { coupons, maturingPrincipal, outstandingFace };
}

/**
 * The face of the bonds that a ladder still holds at the end of a year, after that year's bond has
 * been paid out.
 */
export function ladderRemainingFace(rungs: readonly LadderRung[], offset: number): number {
  let remaining = 0;
  for (const { maturityOffset, face } of rungs) if (maturityOffset > offset) remaining += face;
  return remaining;
}

export function ladderIncomeYieldPct({ totalCost, targetAnnualRealIncome }: LadderBuild): number {
  if (!(Number.isFinite(totalCost) && totalCost > 0 && Number.isFinite(targetAnnualRealIncome))) {
    throw new RangeError(
      `A ladder's income yield needs a positive finite cost and a finite income; got cost ${totalCost} and income ${targetAnnualRealIncome}.`,
    );
  }
  return (targetAnnualRealIncome / totalCost) * 100;
}
