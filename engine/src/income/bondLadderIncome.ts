import { type LadderRung, ladderRealFlowsAtOffset, ladderRemainingFace } from './bondLadder.ts';

/**
 * The state of one of the plan's ladders of inflation-protected Treasury bonds (TIPS). Each year
 * hands it to the next.
 */
export interface TipsLadderState {
  readonly id: string;
  /** The year in which the ladder counts as bought. Each rung's `maturityOffset` starts there. */
  readonly anchorYear: number;
  readonly rungs: readonly LadderRung[];
  /**
   * The share of the quoted ladder that the household can pay for: less than 1 where money ran
   * short.
   */
  readonly scale: number;
  /** Undefined for a ladder owned from the start. */
  readonly purchase?: { readonly year: number; readonly fundingAccountId: string } | undefined;
  /** The cost of the whole ladder, in today's dollars. */
  readonly costReal: number;
}

/** Amounts are in the year's dollars. `ladderValue` is the value at the end of the year. */
export type TipsLadderCashRow =
  | { readonly kind: 'none' }
  | { readonly kind: 'preFlow' | 'frozen'; readonly ladderValue: number }
  | {
      readonly kind: 'flow';
      readonly cash: number;
      readonly taxable: number;
      readonly ladderValue: number;
      readonly record: TipsLadderCashRecord;
    };

export interface TipsLadderCashRecord {
  readonly ladderId: string;
  readonly cash: number;
  readonly coupons: number;
  readonly maturingPrincipal: number;
  /** By how much inflation raised the principal: taxed now, though paid out at maturity. */
  readonly accretion: number;
}

export interface TipsLadderYear {
  readonly year: number;
  /** The projection's first year. */
  readonly startYear: number;
  readonly anyAlive: boolean;
  readonly ladderLastAliveYear: number;
  /** The factor by which prices have grown since the projection's first year. */
  readonly inflFactor: number;
  readonly inflFactorFrom: (fromYear: number, toYear: number) => number;
}

/**
 * What each ladder pays in a year and is worth after it. After the last death none pays any more.
 */
export function tipsLadderAnnualCashFlows({
  ladderStates,
  ...at
}: TipsLadderYear & {
  readonly ladderStates: readonly TipsLadderState[];
}): TipsLadderCashRow[] {
  return ladderStates.map((ladder) => {
    const { anchorYear, rungs, purchase, scale } = ladder;
    const valueAfter = (offset: number) =>
      ladderRemainingFace(rungs, offset) * scale * at.inflFactor;
    if (at.year <= anchorYear) {
      return purchase !== undefined && purchase.year <= at.year
        ? { kind: 'preFlow', ladderValue: valueAfter(0) }
        : { kind: 'none' };
    }
    if (at.anyAlive) return flowRow(ladder, at, valueAfter(at.year - anchorYear));
    return {
      kind: 'frozen',
      ladderValue: valueAfter(Math.max(0, at.ladderLastAliveYear - anchorYear)),
    };
  });
}

function flowRow(
  { id, anchorYear, rungs, scale }: TipsLadderState,
  { year, startYear, inflFactor, inflFactorFrom }: TipsLadderYear,
  ladderValue: number,
): TipsLadderCashRow {
  const real = ladderRealFlowsAtOffset(rungs, year - anchorYear);
  const coupons = real.coupons * scale * inflFactor;
  const maturingPrincipal = real.maturingPrincipal * scale * inflFactor;
  const cash = (real.coupons + real.maturingPrincipal) * scale * inflFactor;
  const inflationOfYear = Math.max(0, inflFactor - inflFactorFrom(startYear, year - 1));
  const accretion = real.outstandingFace * scale * inflationOfYear;
  return {
    kind: 'flow',
    cash,
    taxable: coupons + accretion,
    ladderValue,
    record: { ladderId: id, cash, coupons, maturingPrincipal, accretion },
  };
}
