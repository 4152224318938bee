import { ANNUAL_FUNDING_TOLERANCE_PLAN_DOLLARS as TOLERANCE } from '../../model/exactCents.ts';
import {
  ANNUAL_FUNDING_FIXED_POINT_MAX_EVALUATIONS,
  DEFAULT_DIRECT_ITERATION_LIMIT,
} from '../constants.ts';
import type { FundingPrice, FundingRequest, FundingYear } from './fundingYear.ts';

const MOST_STEPS = 64;

export interface PricedNeed {
  readonly request: FundingRequest;
  readonly price: FundingPrice;
  /** `requiredNeed` less the need that was priced. Positive if the priced need was too small. */
  readonly residual: number;
}

export interface FundingRoot extends PricedNeed {
  readonly converged: boolean;
  /** 0 when converged. */
  readonly closestResidual: number;
}

export interface SolveLimits {
  readonly evaluations?: number;
  readonly directIterations?: number;
}

/** Counts every need that is priced. */
export class CountedFundingYear {
  evaluationCount = 0;
  readonly #year: Pick<FundingYear<unknown>, 'price'>;

  constructor(year: Pick<FundingYear<unknown>, 'price'>) {
    this.#year = year;
  }

  price(request: FundingRequest): PricedNeed {
    this.evaluationCount += 1;
    const price = this.#year.price(request);
    return { request, price, residual: price.requiredNeed - request.need };
  }
}

/**
 * Finds the need at which the withdrawals pay for the year and also for the taxes, penalties and
 * premiums that they cause themselves.
 */
export function solveFundingRoot(
  year: CountedFundingYear,
  initial: FundingRequest,
  {
    evaluations = ANNUAL_FUNDING_FIXED_POINT_MAX_EVALUATIONS,
    directIterations = DEFAULT_DIRECT_ITERATION_LIMIT,
  }: SolveLimits = {},
): FundingRoot {
  const lastEvaluation = year.evaluationCount + evaluations;
  const hasBudget = () => year.evaluationCount < lastEvaluation;
  const at = (need: number) => year.price({ ...initial, need });

  // Each candidate is the `requiredNeed` of the one before. This converges quickly if a further
  // dollar of withdrawal costs little tax.
  let direct = year.price(initial);
  for (let made = 1; !isRoot(direct) && made < directIterations && hasBudget(); made += 1) {
    direct = at(direct.price.requiredNeed);
  }
  if (isRoot(direct)) return converged(direct);

  let lower = at(0);
  let upper = at(Math.max(1, direct.request.need, direct.price.requiredNeed));
  for (
    let step = 0;
    step < MOST_STEPS && upper.residual > TOLERANCE && !isExhausted(upper) && hasBudget();
    step += 1
  ) {
    upper = at(upper.request.need * 2);
  }
  // Nothing more can be withdrawn: a larger need changes neither the withdrawals nor their taxes.
  // The required need is then the solution, with a shortfall.
  if (upper.residual > TOLERANCE && isExhausted(upper) && hasBudget()) {
    upper = at(Math.max(upper.request.need, upper.price.requiredNeed));
  }
  if (isRoot(upper)) return converged(upper);

  for (let step = 0; step < MOST_STEPS && upper.residual <= 0 && hasBudget(); step += 1) {
    const middle = at((lower.request.need + upper.request.need) / 2);
    if (isRoot(middle)) return converged(middle);
    if (middle.residual > 0) lower = middle;
    else upper = middle;
    if (upper.request.need - lower.request.need <= TOLERANCE) break;
  }
  const closest = Math.abs(lower.residual) <= Math.abs(upper.residual) ? lower : upper;
  return { ...closest, converged: false, closestResidual: Math.abs(closest.residual) };
}

export function isRoot({ residual }: PricedNeed): boolean {
  return Math.abs(residual) <= TOLERANCE;
}

function isExhausted({ price }: PricedNeed): boolean {
  return price.shortfall > TOLERANCE;
}

function converged(root: PricedNeed): FundingRoot {
  return { ...root, converged: true, closestResidual: 0 };
}
