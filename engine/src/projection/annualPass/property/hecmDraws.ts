import type { Account } from '../../../model/accounts.ts';
import { ANNUAL_FUNDING_TOLERANCE_PLAN_DOLLARS } from '../../../model/exactCents.ts';
import { availableHecmCredit, type HecmLine } from './hecmLine.ts';

type OpenLines = ReadonlyMap<string, Readonly<HecmLine>>;

export interface HecmDraw {
  readonly propertyAccountId: string;
  readonly amount: number;
}

export interface CoordinatedHecmEligibility {
  readonly propertyAccountIds: readonly string[];
  /** How much the reverse mortgages of `propertyAccountIds` can still lend. */
  readonly capacity: number;
}

export interface HecmDrawYear {
  readonly accounts: readonly Account[];
  readonly hecmStates: OpenLines;
  readonly anyAlive: boolean;
  readonly year: number;
  readonly startYear: number;
  readonly priorYearPortfolioReturnPct: number;
}

/**
 * The homes whose reverse mortgages pay for spending after a bad year, so that the portfolio is not
 * sold down.
 */
export function annualCoordinatedHecmEligibility({
  accounts,
  hecmStates,
  anyAlive,
  year,
  startYear,
  priorYearPortfolioReturnPct,
}: HecmDrawYear): CoordinatedHecmEligibility {
  const propertyAccountIds: string[] = [];
  let capacity = 0;
  if (anyAlive && year > startYear && priorYearPortfolioReturnPct < 0) {
    for (const [propertyAccountId, line] of linesInPlanOrder(accounts, hecmStates, 'coordinated')) {
      const available = availableHecmCredit(line);
      if (available <= 0) continue;
      propertyAccountIds.push(propertyAccountId);
      capacity += available;
    }
  }
  return { propertyAccountIds, capacity };
}

/**
 * Divides `acceptedDraw` among the lines of credit, in the order of `propertyAccountIds`. Each line
 * lends all it can before the next one does.
 */
export function annualCoordinatedHecmAllocations(
  acceptedDraw: number,
  propertyAccountIds: readonly string[],
  hecmStates: OpenLines,
): HecmDraw[] {
  const lines = propertyAccountIds.flatMap((id) => {
    const line = hecmStates.get(id);
    return line === undefined ? [] : [[id, line] as const];
  });
  return drawsFrom(lines, acceptedDraw);
}

export interface HecmBackstopPlan {
  readonly allocations: readonly HecmDraw[];
  readonly draw: number;
  readonly shortfallAfterHecm: number;
}

/**
 * Lets all open lines of credit, whatever their `drawPolicy`, lend what the accounts cannot pay.
 */
export function annualHecmBackstopPlan({
  accounts,
  hecmStates,
  portfolioShortfall,
  anyAlive,
}: Pick<HecmDrawYear, 'accounts' | 'hecmStates' | 'anyAlive'> & {
  readonly portfolioShortfall: number;
}): HecmBackstopPlan {
  const allocations = anyAlive
    ? drawsFrom(linesInPlanOrder(accounts, hecmStates), portfolioShortfall)
    : [];
  const draw = allocations.reduce((total, { amount }) => total + amount, 0);
  return { allocations, draw, shortfallAfterHecm: Math.max(0, portfolioShortfall - draw) };
}

function drawsFrom(
  lines: Iterable<readonly [string, Readonly<HecmLine>]>,
  wanted: number,
): HecmDraw[] {
  const draws: HecmDraw[] = [];
  let remaining = wanted;
  for (const [propertyAccountId, line] of lines) {
    if (remaining <= ANNUAL_FUNDING_TOLERANCE_PLAN_DOLLARS) break;
    const amount = Math.min(remaining, availableHecmCredit(line));
    if (amount <= 0) continue;
    draws.push({ propertyAccountId, amount });
    remaining -= amount;
  }
  return draws;
}

/** The open lines by the account id of their home, in the order of the plan. */
function linesInPlanOrder(
  accounts: readonly Account[],
  hecmStates: OpenLines,
  drawPolicy?: 'coordinated',
): Map<string, Readonly<HecmLine>> {
  const lines = new Map<string, Readonly<HecmLine>>();
  if (hecmStates.size === 0) return lines;
  for (const account of accounts) {
    if (account.type !== 'property' || account.hecm === undefined) continue;
    if (drawPolicy !== undefined && account.hecm.drawPolicy !== drawPolicy) continue;
    const line = hecmStates.get(account.id);
    if (line !== undefined) lines.set(account.id, line);
  }
  return lines;
}
