import { ANNUAL_FUNDING_TOLERANCE_PLAN_DOLLARS as TOLERANCE } from '../../model/exactCents.ts';
import {
  ANNUAL_FUNDING_FIXED_POINT_MAX_EVALUATIONS,
  COORDINATED_HECM_DRAW_PASS_LIMIT,
} from '../constants.ts';
import { CountedFundingYear, type FundingRoot, isRoot, solveFundingRoot } from './fundingRoot.ts';
import type { FundingRequest, FundingYear } from './fundingYear.ts';

/**
 * What a year has to pay for, and the money that it has before the search for withdrawals, in plan
 * dollars.
 */
export interface FundingUses {
  /** Expenses and contributions. */
  readonly spendingUsesBeforeTax: number;
  /** The cash that is available before the search for withdrawals, without reverse mortgages. */
  readonly baseCashInflows: number;
  /** What reverse mortgages may lend before any withdrawal. */
  readonly coordinatedHecmCapacity: number;
  /** Whether the year has marketplace premiums for which the plan applies a credit. */
  readonly acaActive: boolean;
  readonly acaGrossEnrollmentPremium: number;
  readonly acaInitialSupportCodeCount: number;
}

export interface AnnualFunding<Evaluation> {
  readonly evaluation: Evaluation;
  readonly converged: boolean;
  /**
   * How far the result of the main search is from a solution, in dollars. 0 if the search
   * converged.
   */
  readonly closestResidual: number;
  readonly evaluationCount: number;
  readonly maxEvaluationCount: number;
  readonly acceptedCoordinatedHecmDraw: number;
  readonly acceptedCashInflows: number;
  /**
   * Whether the main search failed in a year with `acaActive`. The whole premium is then funded.
   */
  readonly acaFixedPointFailed: boolean;
  /**
   * Whether two solutions were found, one with the premium tax credit and one without it. The more
   * expensive one is then funded.
   */
  readonly acaConflictingCliffBasins: boolean;
}

const WHOLE_BUDGET = {
  evaluations: ANNUAL_FUNDING_FIXED_POINT_MAX_EVALUATIONS,
  directIterations: ANNUAL_FUNDING_FIXED_POINT_MAX_EVALUATIONS,
};

/** Finds the withdrawals that pay for a year, and what reverse mortgages lend before them. */
export function annualFundingFixedPoint<Evaluation>(
  uses: FundingUses,
  year: FundingYear<Evaluation>,
): AnnualFunding<Evaluation> {
  const { spendingUsesBeforeTax, baseCashInflows } = uses;
  const draw = coordinatedDraw(uses, year);
  const cashInflows = baseCashInflows + draw;
  const preTaxNeed = Math.max(0, spendingUsesBeforeTax - cashInflows);

  const counted = new CountedFundingYear(year);
  const main = solveFundingRoot(counted, { need: preTaxNeed, cashInflows, forceGrossAca: false });
  const acaFixedPointFailed = !main.converged && uses.acaActive;
  let accepted = acaFixedPointFailed
    ? solveFundingRoot(counted, {
        need: Math.max(0, main.price.requiredNeed),
        cashInflows,
        forceGrossAca: true,
      })
    : main;
  let acaConflictingCliffBasins = false;
  if (uses.acaActive && main.converged && uses.acaInitialSupportCodeCount === 0) {
    const other = answerBeyondCliff(counted, main, preTaxNeed, uses);
    acaConflictingCliffBasins = other !== null;
    accepted = other ?? main;
  }
  return {
    evaluation: year.record(accepted.request),
    converged: accepted.converged,
    closestResidual: main.closestResidual,
    evaluationCount: counted.evaluationCount,
    maxEvaluationCount: ANNUAL_FUNDING_FIXED_POINT_MAX_EVALUATIONS,
    acceptedCoordinatedHecmDraw: draw,
    acceptedCashInflows: cashInflows,
    acaFixedPointFailed,
    acaConflictingCliffBasins,
  };
}

/**
 * How much the reverse mortgages lend before any withdrawal. This pays for spending, including
 * health premiums, but not for taxes. 0 if no stable amount is found.
 */
function coordinatedDraw(uses: FundingUses, year: Pick<FundingYear<unknown>, 'price'>): number {
  const { spendingUsesBeforeTax, baseCashInflows, coordinatedHecmCapacity: capacity } = uses;
  if (capacity <= TOLERANCE || spendingUsesBeforeTax - baseCashInflows <= TOLERANCE) return 0;
  const counted = new CountedFundingYear(year);
  let draw = 0;
  for (let pass = 0; pass < COORDINATED_HECM_DRAW_PASS_LIMIT; pass += 1) {
    const cashInflows = baseCashInflows + draw;
    const need = Math.max(0, spendingUsesBeforeTax - cashInflows);
    const root = solveFundingRoot(counted, { need, cashInflows, forceGrossAca: false });
    if (!root.converged) return 0;
    const next = Math.min(capacity, Math.max(0, root.price.spendingBeforeTax - baseCashInflows));
    if (Math.abs(next - draw) <= TOLERANCE) return draw;
    draw = next;
  }
  return 0;
}

/**
 * Looks for a second solution on the other side of the income limit for the premium tax credit.
 * Null if none is found; otherwise the solution without the credit, which costs more.
 */
function answerBeyondCliff(
  year: CountedFundingYear,
  main: FundingRoot,
  preTaxNeed: number,
  { acaGrossEnrollmentPremium }: FundingUses,
): FundingRoot | null {
  const { price, request } = main;
  const from = (need: number, forceGrossAca: boolean): FundingRequest => ({
    ...request,
    need,
    forceGrossAca,
  });
  if (price.overCliff === null) return null;
  if (price.overCliff) {
    const lowNeed = Math.max(0, preTaxNeed - acaGrossEnrollmentPremium);
    const low = solveFundingRoot(year, from(lowNeed, false), WHOLE_BUDGET);
    const isCheaperAnswer =
      low.converged &&
      !low.price.hasSupportCodes &&
      low.price.overCliff === false &&
      low.price.healthcare + TOLERANCE < price.healthcare;
    return isCheaperAnswer ? main : null;
  }
  const gross = solveFundingRoot(year, from(preTaxNeed, true), WHOLE_BUDGET);
  if (!gross.converged) return null;
  const credited = year.price(from(gross.request.need, false));
  const isDearerAnswer =
    isRoot(credited) &&
    !credited.price.hasSupportCodes &&
    credited.price.overCliff === true &&
    credited.price.healthcare > price.healthcare + TOLERANCE;
  return isDearerAnswer ? { ...credited, converged: true, closestResidual: 0 } : null;
}
