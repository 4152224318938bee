import { compareScalars } from './figures.ts';

/** What a projection has to say about how long the money lasts. */
export interface ProjectedYears {
  readonly startYear: number;
  readonly endYear: number;
  /** The first year that cannot be funded. Null: the money lasts. */
  readonly depletionYear: number | null;
}

export interface MoneyLastsFigures {
  readonly depletionYear: number | null;
  /** Before the start year where not even that is funded. */
  readonly lastFundedYear: number;
  readonly endYear: number;
  readonly yearsShortOfPlanEnd: number;
}

/**
 * By how many years the money of the proposal lasts longer. Where one of them lasts to its end, it
 * might have lasted on, so the difference is a bound.
 */
export interface MoneyLastsComparison {
  readonly baseline: MoneyLastsFigures;
  readonly proposal: MoneyLastsFigures;
  readonly delta: number | null;
  readonly bound: 'bothFull' | 'atLeast' | 'atMost' | null;
}

export function lastFundedYear({ endYear, depletionYear }: ProjectedYears): number {
  return depletionYear === null ? endYear : depletionYear - 1;
}

export function moneyLasts(projection: ProjectedYears): MoneyLastsFigures {
  const { startYear, endYear, depletionYear } = projection;
  if (!Number.isInteger(startYear) || !Number.isInteger(endYear)) {
    throw new RangeError(
      `A projection's start and end years must be whole years; got ${startYear} and ${endYear}`,
    );
  }
  const isProjected = (year: number) =>
    Number.isInteger(year) && year >= startYear && year <= endYear;
  if (depletionYear !== null && !isProjected(depletionYear)) {
    throw new RangeError(
      `Depletion year ${depletionYear} is not one of the projection's years ${startYear} to ${endYear}`,
    );
  }
  const lastFunded = lastFundedYear(projection);
  return {
    depletionYear,
    lastFundedYear: lastFunded,
    endYear,
    yearsShortOfPlanEnd: endYear - lastFunded,
  };
}

export function compareMoneyLasts(
  baselineYears: ProjectedYears,
  proposalYears: ProjectedYears,
): MoneyLastsComparison {
  const baseline = moneyLasts(baselineYears);
  const proposal = moneyLasts(proposalYears);
  const baselineLasts = baseline.depletionYear === null;
  const proposalLasts = proposal.depletionYear === null;
  if (baselineLasts && proposalLasts) return { baseline, proposal, delta: null, bound: 'bothFull' };
  const { delta } = compareScalars(baseline.lastFundedYear, proposal.lastFundedYear);
  const bound = proposalLasts ? 'atLeast' : baselineLasts ? 'atMost' : null;
  return { baseline, proposal, delta, bound };
}
