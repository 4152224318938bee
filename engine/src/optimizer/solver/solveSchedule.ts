/*
 * Turns the optimizer's input into a model, has it solved, and translates the solver's named
 * columns into a schedule in dollars. Without a feasible solution the result carries a status and
 * no figures. Otherwise each year is first read into a rounded row, and its tax is then worked out
 * again from that row, not taken from the solver. The column names carry the position of the year
 * in the input, so they must agree with those that the model builder gives out.
 */
import { conversionScheduleTotal } from '../../decisions/conversionExecution.ts';
import { DEFAULT_MAX_NODES, DEFAULT_TIME_LIMIT_SEC, MAX_HIGHS_INT } from '../constants.ts';
import { roundDollars } from '../conversions.ts';
import type { BracketSegment, OptimizerInput, OptimizerYear, SolvedModel } from '../types/input.ts';
import type { OptimizerSchedule, ScheduleYear } from '../types/schedule.ts';
import { buildOptimizerModel } from './conversionModel.ts';
import { getHighs } from './highsSolver.ts';
import { bracketSegments, irmaaIncrements } from './yearLaw.ts';

/**
 * Solves the conversion model, and reads each year's conversion and withdrawals off the solution.
 */
export async function optimizeSchedule(input: OptimizerInput): Promise<OptimizerSchedule> {
  const { lp } = buildOptimizerModel(input);
  const { maxNodes = DEFAULT_MAX_NODES, timeLimitSec = DEFAULT_TIME_LIMIT_SEC } = input.options;
  // NaN and infinity are not integers either, so they are refused too, before a solver is fetched.
  if (!Number.isInteger(maxNodes) || maxNodes < 1 || maxNodes > MAX_HIGHS_INT) {
    throw new RangeError(
      `maxNodes must be a whole number from 1 to ${MAX_HIGHS_INT}; got ${maxNodes}`,
    );
  }
  const solve = input.options.solve ?? (await getHighs(input.options.locateFile)).solve;
  // The clock starts once the solver is at hand, so `solveMs` leaves out the time it takes to get
  // it.
  const start = clock.now();
  const solved = await solve(lp, {
    output_flag: false,
    time_limit: timeLimitSec,
    mip_max_nodes: maxNodes,
  });
  const solveMs = clock.now() - start;
  const status = scheduleStatus(solved);
  // The solution decides here, not the status: a run that ended at a time or node limit goes on if
  // it found a feasible schedule.
  if (solved.primalStatus !== 'Feasible') {
    return {
      status,
      endingAfterTax: null,
      lifetimeTax: null,
      schedule: [],
      conversions: [],
      conversionTotal: 0,
      solveMs,
    };
  }
  const { objective } = solved;
  if (objective === null || !Number.isFinite(objective)) {
    throw new Error(`A feasible solution must carry a finite objective; got ${objective}`);
  }
  // `t` counts from 0 and is part of the column names; it is not the calendar year.
  const years = input.years.map((year, t) => {
    const row = scheduleYear(input, year, t, solved);
    return { row, tax: taxOfYear(input, year, row) };
  });
  const schedule = years.map(({ row }) => row);
  // Tiny amounts stay in the schedule's rows, but are neither listed as conversions nor part of
  // their total.
  const conversions = schedule
    .filter(({ conversion }) => conversion > LEAST_CONVERSION)
    .map(({ year, conversion }) => ({ year, amount: conversion }));
  return {
    status,
    endingAfterTax: roundDollars(objective),
    lifetimeTax: roundDollars(years.reduce((sum, { tax }) => sum + tax, 0)),
    schedule,
    conversions,
    conversionTotal: conversionScheduleTotal(conversions),
    solveMs,
  };
}

/**
 * In dollars. A conversion must exceed this to be listed, so that a numerical remnant of the
 * solver does not become an action.
 */
const LEAST_CONVERSION = 0.5;

/** The most precise clock that is available. */
const clock = (globalThis as { performance?: { now(): number } }).performance ?? Date;

/** A solver that stopped at a limit may have found a schedule all the same. */
export function scheduleStatus({ modelStatus, primalStatus }: SolvedModel): ScheduleStatus {
  const isFeasible = primalStatus === 'Feasible';
  switch (modelStatus) {
    case 'Optimal':
      return isFeasible ? 'optimal' : 'infeasible';
    // This status and the timeout come with or without a schedule; `endingAfterTax` is null if
    // there is none.
    case 'Solution limit reached':
      return 'node-limit';
    case 'Time limit reached':
    case 'Iteration limit reached':
      return 'timeout';
    case 'Infeasible':
    case 'Primal infeasible or unbounded':
      return 'infeasible';
    // A status not named above, such as an interruption, is judged by whether there is a solution.
    default:
      return isFeasible ? 'feasible' : 'infeasible';
  }
}

type ScheduleStatus = OptimizerSchedule['status'];

/**
 * Flows of the year bear the number `t`, while its closing balances are the columns of `t + 1`,
 * which the next year opens with.
 */
function scheduleYear(
  { taxableBasisRatio }: OptimizerInput,
  { year, pack }: OptimizerYear,
  t: number,
  { columns }: SolvedModel,
): ScheduleYear {
  const solvedDollars = (variable: string) => roundDollars(columns.get(variable) ?? 0);
  const withdrawTaxable = solvedDollars(`wtax${t}`);
  // The solver may return a yes-or-no column slightly off 0 or 1, hence the comparison with 0.5
  // below. The highest paid tier counts: 1, 1, 0 gives tier 2, and no paid tier gives -1 + 1 = 0.
  const tiers = pack.medicare.irmaaTiers.map((_, tier) => columns.get(`irmaa${t}_${tier}`) ?? 0);
  return {
    year,
    conversion: solvedDollars(`conv${t}`),
    withdrawTraditional: solvedDollars(`wt${t}`),
    withdrawInheritedTraditional: solvedDollars(`wi${t}`),
    withdrawOther: solvedDollars(`wo${t}`),
    withdrawTaxable,
    taxableGainRealized: roundDollars(withdrawTaxable * (1 - taxableBasisRatio)),
    taxableOrdinary: solvedDollars(`ti${t}`),
    irmaaTier: tiers.findLastIndex((isPaid) => isPaid > 0.5) + 1,
    endTrad: solvedDollars(`trad${t + 1}`),
    endInheritedTrad: solvedDollars(`inh${t + 1}`),
    endOther: solvedDollars(`other${t + 1}`),
    endTaxable: solvedDollars(`taxable${t + 1}`),
  };
}

/** The year's taxes and surcharges according to the model. */
function taxOfYear(
  { ltcgRate }: OptimizerInput,
  year: OptimizerYear,
  { taxableOrdinary, taxableGainRealized, irmaaTier }: ScheduleYear,
): number {
  return (
    federalTaxOn(taxableOrdinary, year) +
    taxableOrdinary * year.stateRate +
    stateBracketTaxOn(taxableOrdinary, year) +
    irmaaSurchargeFor(year, irmaaTier) +
    taxableGainRealized * ltcgRate
  );
}

export function federalTaxOn(
  taxableOrdinary: number,
  { pack, filingStatus }: Pick<OptimizerYear, 'pack' | 'filingStatus'>,
): number {
  return taxOverSegments(taxableOrdinary, bracketSegments(pack, filingStatus));
}

export function stateBracketTaxOn(
  taxableOrdinary: number,
  { stateBrackets = [] }: Pick<OptimizerYear, 'stateBrackets'>,
): number {
  return taxOverSegments(taxableOrdinary, stateBrackets);
}

/**
 * Fills the segments from the lowest up; a width of null takes all that remains. For 50,000 in
 * segments of 10,000 at 10 %, 40,000 at 20 % and an open one at 30 %, the tax is 1,000 + 8,000 +
 * 0.
 */
function taxOverSegments(taxable: number, segments: readonly BracketSegment[]): number {
  let remaining = taxable;
  let tax = 0;
  for (const { width, rate } of segments) {
    const taken = Math.min(remaining, width ?? remaining);
    tax += taken * rate;
    remaining -= taken;
  }
  return tax;
}

/** Each tier is paid on top of those below it. */
function irmaaSurchargeFor({ pack }: OptimizerYear, tier: number): number {
  // Tier 2 adds up the first two increments, and tier 0 adds up none.
  const paid = irmaaIncrements(pack).slice(0, tier);
  return paid.reduce((sum, { surcharge }) => sum + surcharge, 0);
}
