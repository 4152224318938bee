import { interpolate } from '../foundation/interpolate.ts';
/** What inflation-protected Treasury bonds pay on top of inflation, by their years to maturity. */
export interface RealYieldCurve {
  readonly asOfIso: string;
  readonly source: string;
  /** Sorted by maturity, the shortest first. */
  readonly points: readonly RealYieldPoint[];
}

interface RealYieldPoint {
  readonly maturityYears: number;
  readonly realYieldPct: number;
}

/** In percent. */
export function realYieldAt({ points }: RealYieldCurve, maturityYears: number): number {
  return interpolate(
    points.map((point) => [point.maturityYears, point.realYieldPct] as const),
    maturityYears,
  );
}

export interface RealFlow {
  readonly yearsFromNow: number;
  /** In today's dollars. */
  readonly realAmount: number;
}

/** The value of future flows in today's dollars. Past flows are left out. */
export function realPresentValue(flows: readonly RealFlow[], curve: RealYieldCurve): number {
  let value = 0;
  for (const { yearsFromNow, realAmount } of flows) {
    if (yearsFromNow >= 0 && realAmount !== 0) value += discounted(realAmount, yearsFromNow, curve);
  }
  return value;
}

export function discounted(realAmount: number, years: number, curve: RealYieldCurve): number {
  return years === 0 ? realAmount : realAmount / (1 + realYieldAt(curve, years) / 100) ** years;
}
