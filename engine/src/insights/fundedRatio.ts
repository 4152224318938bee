import { type RealYieldCurve, realPresentValue } from '../markets/realYieldCurve.ts';
import type { Plan } from '../model/planSchema.ts';
import {
  householdRetirement,
  type PersonRetirement,
  type RetirementRule,
} from '../projection/householdRetirement.ts';
import type { YearResult } from '../projection/yearResult.ts';

/**
 * The first year whose essential spending counts for the funded ratio: the year of the household's
 * retirement. Before that, wages pay for the spending.
 */
export type FundedRatioStart = RetirementStart | NoStart;

export interface RetirementStart extends NotRetiring {
  /** The first year that counts, never before the projection starts. */
  readonly fromYear: number;
  /** The person who retires last. The members below are about this person. */
  readonly personId: string;
  readonly retirementYear: number;
  readonly rule: RetirementRule;
  readonly lastYearAlive: number;
}

/** Nobody retires within the plan. */
interface NoStart extends NotRetiring {
  readonly fromYear: null;
  readonly personId: null;
  readonly retirementYear: null;
  readonly rule: null;
  readonly lastYearAlive: null;
}

interface NotRetiring {
  /** The people who do not retire within the plan. */
  readonly notRetiring: readonly PersonRetirement[];
}

export function fundedRatioStart(
  plan: Pick<Plan, 'household' | 'incomes'>,
  startYear: number,
): FundedRatioStart {
  const { retirement, notRetiring } = householdRetirement(plan, startYear);
  if (retirement === null) {
    return {
      fromYear: null,
      personId: null,
      retirementYear: null,
      rule: null,
      lastYearAlive: null,
      notRetiring,
    };
  }
  const { personId, year, rule, lastYearAlive } = retirement;
  return {
    fromYear: Math.max(year, startYear),
    personId,
    retirementYear: year,
    rule,
    lastYearAlive,
    notRetiring,
  };
}

/**
 * How much of the essential spending is covered by guaranteed income. Present values are in dollars
 * of the start year.
 */
export interface FundedRatio {
  readonly essentialSpendingPv: number;
  readonly guaranteedIncomePv: number;
  /** Above 100 where more comes in than is needed. */
  readonly fundedRatioPct: number;
  readonly unfundedPv: number;
  /** The first year that counts. `toYear` is the last. */
  readonly fromYear: number;
  readonly toYear: number;
}

export interface FundedRatioInput {
  readonly years: readonly FloorYear[];
  readonly startYear: number;
  /** Turns an amount of a year into dollars of the start year. */
  readonly deflate: (year: number, nominal: number) => number;
  readonly curve: RealYieldCurve;
  readonly fromYear?: number;
}

/** The members of a projected year from which the ratio is calculated. */
interface FloorYear extends Pick<YearResult, 'year'> {
  readonly expenses: Pick<YearResult['expenses'], 'requiredSpending'>;
  readonly incomes: Pick<
    YearResult['incomes'],
    'socialSecurity' | 'pension' | 'annuity' | 'tipsLadder'
  >;
}

/** Null where nothing essential is spent. */
export function computeFundedRatio({
  years,
  startYear,
  deflate,
  curve,
  fromYear = startYear,
}: FundedRatioInput): FundedRatio | null {
  const counted = years.filter(({ year }) => year >= fromYear);
  const presentValueOf = (amountOf: (year: FloorYear) => number) =>
    realPresentValue(
      counted.map((year) => ({
        yearsFromNow: year.year - startYear,
        realAmount: deflate(year.year, amountOf(year)),
      })),
      curve,
    );
  const essentialSpendingPv = presentValueOf(({ expenses }) => expenses.requiredSpending);
  if (essentialSpendingPv <= 0) return null;
  const guaranteedIncomePv = presentValueOf(
    ({ incomes }) =>
      incomes.socialSecurity + incomes.pension + incomes.annuity + incomes.tipsLadder,
  );
  return {
    essentialSpendingPv,
    guaranteedIncomePv,
    fundedRatioPct: (guaranteedIncomePv / essentialSpendingPv) * 100,
    unfundedPv: Math.max(0, essentialSpendingPv - guaranteedIncomePv),
    fromYear,
    toYear: counted.at(-1)?.year ?? fromYear,
  };
}
