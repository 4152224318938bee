/*
 * Projects one plan in several homes and tells how taxes, estate and depletion differ. `homesOf`
 * turns the candidates into plans, `rowOf` projects each of them on its own, and `heldAgainst`
 * then sets each candidate's taxes against the baseline, which therefore has to be calculated
 * first. Random markets are an optional last step that only fills in success rates. A candidate
 * that does not fit the plan keeps its place as a row with an error and neutral figures, so rows
 * and candidates stay aligned.
 */
import type { MarketModelConfig } from '../../markets/createMarketModel.ts';
import { stateForYear } from '../../model/household.ts';
import type { Plan } from '../../model/planSchema.ts';
import { comparePlansOnSharedMarketPaths } from '../../montecarlo/sharedMarketPaths.ts';
import { projectionDollarBasis, toTodayDollars } from '../../projection/dollarBasis.ts';
import { simulatePlan } from '../../projection/simulate/simulatePlan.ts';
import { summarizeProjection } from '../../projection/summary.ts';
import { taxCalculatorFor } from '../../tax/taxCalculator.ts';
import { compareScalars } from '../figures.ts';
import { homesOf, type RelocatedHome } from './homes.ts';
import { type StateTaxLine, stateTaxLines } from './recordedStateTax.ts';
import type { RelocationCandidate } from './scenarioPatch.ts';
import { attributeStateTax, type RelocationDrivers } from './stateRuleDrivers.ts';

export interface RelocationOptions {
  /**
   * Also decides which moves are already past: a candidate whose `moveYear` is earlier lives in
   * its state from the start.
   */
  readonly startYear: number;
  /** If absent or null, random markets are not simulated. */
  readonly monteCarlo?: RelocationMarkets | null;
}

export interface RelocationMarkets {
  readonly model: MarketModelConfig;
  readonly pathCount: number;
  readonly seed: number;
}

/**
 * One plan in several homes. Amounts are in dollars of their own years, unless their name says
 * `TodayDollars`.
 */
export interface RelocationComparison {
  readonly startYear: number;
  /** The plan as it is, then the candidates in their order. */
  readonly rows: readonly RelocationRow[];
  /**
   * Null if no random markets were simulated.
   */
  readonly monteCarlo: Omit<RelocationMarkets, 'model'> | null;
}

/**
 * Leaves out the plan of the home, so that a row carries only figures and texts besides its
 * candidate.
 */
export interface RelocationRow extends Omit<RelocatedHome, 'plan'> {
  /**
   * Where the household lives in the last year. For a candidate that does not fit the plan, its
   * state.
   */
  readonly destinationState: string;
  /** Whether the tax of every year could be calculated completely. */
  readonly modeled: boolean;
  /**
   * The sum of `stateTaxByYear`. It is 0 for a candidate that does not fit, so check `error`
   * before reading a 0 as a state without tax.
   */
  readonly lifetimeStateLocalTax: number;
  readonly lifetimeTaxesAndPenalties: number;
  /**
   * Positive if this home costs more than the baseline. Null for the baseline itself and for a
   * candidate that does not fit.
   */
  readonly lifetimeTaxesAndPenaltiesDeltaVsBaseline: number | null;
  readonly endingAfterTaxEstate: number;
  /**
   * Null if the projection has no years, because there is then no basis for converting dollars.
   */
  readonly endingAfterTaxEstateTodayDollars: number | null;
  readonly endingNetWorth: number;
  readonly depletionYear: number | null;
  /**
   * The start year for a candidate that does not fit, since nothing was projected.
   */
  readonly endYear: number;
  /**
   * Null without random markets, and for a candidate that was not simulated in them.
   */
  readonly successRate: number | null;
  readonly drivers: RelocationDrivers | null;
  /**
   * Lacks the years for which the projection recorded no tax input.
   */
  readonly stateTaxByYear: readonly { readonly year: number; readonly tax: number }[];
  readonly warnings: readonly string[];
}

/** Compares the plan as it is with the same plan in up to five other homes. */
export function compareRelocationCandidates(
  plan: Plan,
  candidates: readonly RelocationCandidate[],
  { startYear, monteCarlo = null }: RelocationOptions,
): RelocationComparison {
  // The baseline comes first. The destructuring below relies on this order.
  const homes = homesOf(plan, candidates, startYear);
  const [baseline, ...others] = homes.map((home) => rowOf(home, startYear));
  if (baseline === undefined) throw new Error('A relocation comparison has lost its baseline');
  const rows = [baseline, ...others.map((row) => heldAgainst(baseline, row))];
  const comparison = { startYear, rows, monteCarlo: null };
  if (monteCarlo === null) return comparison;
  // All homes face the same markets, so their success rates differ by home and not by luck. Homes
  // without a plan are left out, and each of the others brings a tax calculator made from its own
  // plan, because a candidate can change the tax assumptions.
  const shared = comparePlansOnSharedMarketPaths(
    homes.flatMap(({ id, label, plan: moved }) =>
      moved ? { id, label, plan: moved, taxCalculator: taxCalculatorFor(moved) } : [],
    ),
    { ...monteCarlo, startYear, taxCalculator: taxCalculatorFor(plan) },
  );
  // Matched by id and not by position, because the shared run has fewer rows than the comparison
  // as soon as one candidate was refused.
  const rates = new Map(shared.rows.map(({ id, summary }) => [id, summary.successRate]));
  return withSuccessRates(comparison, monteCarlo, rates);
}

/**
 * Returns a new comparison and leaves the given one unchanged. An id without a rate gets null,
 * which is how refused candidates end up without one.
 */
export function withSuccessRates(
  { startYear, rows }: RelocationComparison,
  { pathCount, seed }: RelocationMarkets,
  rateById: ReadonlyMap<string, number>,
): RelocationComparison {
  return {
    startYear,
    rows: rows.map((row) => ({ ...row, successRate: rateById.get(row.id) ?? null })),
    monteCarlo: { pathCount, seed },
  };
}

/**
 * Simulates the plan once and derives everything else from that result. The state tax is
 * recalculated from the recorded years, because the projection holds only its sum with the federal
 * tax.
 */
function rowOf({ plan, ...home }: RelocatedHome, startYear: number): RelocationRow {
  if (plan === null) return { ...home, ...refusedFigures(home, startYear) };
  const result = simulatePlan(plan, { startYear, taxCalculator: taxCalculatorFor(plan) });
  const summary = summarizeProjection(plan, result, { conversionFreeRun: null });
  const { endYear, years, depletionYear } = result;
  const { endingAfterTaxEstate: estate, endingNetWorth, lifetimeTaxesAndPenalties } = summary;
  const lines = stateTaxLines(plan, result);
  const destinationState = stateForYear(plan.household, endYear);
  // The rules of the last state of residence are the ones explained, even if the household moves
  // there late.
  const { drivers, warning } = attributeStateTax(plan, destinationState, startYear, lines);
  return {
    ...home,
    destinationState,
    modeled: lines.every(({ isComplete }) => isComplete),
    lifetimeStateLocalTax: drivers.totalStateLocalTax,
    lifetimeTaxesAndPenalties,
    lifetimeTaxesAndPenaltiesDeltaVsBaseline: null,
    endingAfterTaxEstate: estate,
    endingAfterTaxEstateTodayDollars:
      years.length > 0 ? toTodayDollars(projectionDollarBasis(result), endYear, estate) : null,
    endingNetWorth,
    depletionYear,
    endYear,
    successRate: null,
    drivers,
    stateTaxByYear: lines.map(({ year, tax }) => ({ year, tax })),
    warnings: [
      ...unreachedMove(home, destinationState, endYear),
      ...(warning === null ? [] : [warning]),
      ...incompleteYears(lines),
      ...result.warnings,
    ],
  };
}

/**
 * Gives a refused candidate the same fields as a projected one, so that readers of the rows need
 * no second shape.
 */
function refusedFigures({ candidate }: Pick<RelocationRow, 'candidate'>, startYear: number) {
  return {
    destinationState: candidate?.state.toUpperCase() ?? '',
    modeled: false,
    lifetimeStateLocalTax: 0,
    lifetimeTaxesAndPenalties: 0,
    lifetimeTaxesAndPenaltiesDeltaVsBaseline: null,
    endingAfterTaxEstate: 0,
    endingAfterTaxEstateTodayDollars: null,
    endingNetWorth: 0,
    depletionYear: null,
    endYear: startYear,
    successRate: null,
    drivers: null,
    stateTaxByYear: [],
    warnings: [],
  };
}

/**
 * Recognizes an unreached move by its result: the state of the last year is not the candidate's.
 * For a move to FL in 2070 in a plan that ends in 2055, `destination` is still AL.
 */
function unreachedMove(
  { candidate }: Pick<RelocationRow, 'candidate'>,
  destination: string,
  endYear: number,
): string[] {
  if (candidate === null) return [];
  const state = candidate.state.toUpperCase();
  if (state === destination) return [];
  const when = candidate.moveYear === undefined ? '' : ` in ${candidate.moveYear}`;
  return [
    `The planned move to ${state}${when} falls after the plan horizon (${endYear}), so this row never becomes a ${state} resident — it prices the unmoved plan.`,
  ];
}

/**
 * Names only the first incomplete year, however many there are.
 */
function incompleteYears(lines: readonly StateTaxLine[]): string[] {
  const first = lines.find(({ isComplete }) => !isComplete);
  if (first === undefined) return [];
  return [
    'One or more years produced an incomplete state-tax result; this row is not ranked as exact.',
    `Year ${first.year} taxComputation is incomplete; this row is not ranked as exact.`,
  ];
}

function heldAgainst(baseline: RelocationRow, row: RelocationRow): RelocationRow {
  // The zeros of a refused candidate would otherwise appear as a large tax saving.
  if (row.error !== null) return row;
  const { delta } = compareScalars(
    baseline.lifetimeTaxesAndPenalties,
    row.lifetimeTaxesAndPenalties,
  );
  return { ...row, lifetimeTaxesAndPenaltiesDeltaVsBaseline: delta };
}
