import * as z from 'zod';
import { compareCodeUnits } from '../foundation/codeUnitOrder.ts';
import { isoMonth, isoYear } from '../params/civilDates.ts';
import {
  calendarYear,
  idSchema,
  isoDate,
  nonNegative,
  stateCode,
  wholeNumber,
} from './fieldKinds.ts';

export const stateMoveSchema = z.object({
  fromYear: calendarYear,
  fromMonth: wholeNumber(1, 12).default(7),
  state: stateCode,
});

const lifeTableEditionSchema = z.object({
  periodYear: calendarYear,
  trusteesReportYear: calendarYear,
});

const percentilePickSchema = z.object({
  pct: z.number().min(1).max(50),
  joint: z.boolean(),
  healthMultiplier: z.exactOptional(z.number().gt(0)),
  partnerHealthMultiplier: z.exactOptional(z.number().gt(0)),
  tableEdition: z.exactOptional(lifeTableEditionSchema),
});

const longevitySchema = z.object({
  planningAge: wholeNumber(60, 120),
  source: z.enum(['model', 'manual', 'percentile']),
  percentile: z.exactOptional(percentilePickSchema),
});

export const personSchema = z.object({
  id: idSchema,
  name: z.string().min(1),
  dob: isoDate,
  sex: z.enum(['female', 'male', 'average']),
  retirementAge: z.number().min(30).max(80).nullable(),
  longevity: longevitySchema,
});

export const householdSchema = z.object({
  filingStatus: z.enum(['single', 'marriedFilingJointly']),
  hasQualifyingDependent: z.boolean().default(false),
  state: stateCode,
  stateMoves: z.array(stateMoveSchema).default(() => []),
  capitalLossCarryforward: nonNegative.default(0),
  people: z.array(personSchema).min(1).max(2),
});

export type StateMove = z.output<typeof stateMoveSchema>;
export type LifeTableEdition = z.output<typeof lifeTableEditionSchema>;
export type Person = z.output<typeof personSchema>;
export type Household = z.output<typeof householdSchema>;

type Residence = Readonly<Pick<Household, 'state'>> & { readonly stateMoves: readonly StateMove[] };

/** A run of months of one year spent in one state. */
export interface ResidencySegment {
  readonly state: string;
  readonly months: number;
}

/** The state that a year ends in. If a year has two moves, the first in the list applies. */
export function stateForYear({ state, stateMoves }: Residence, year: number): string {
  let latest: Pick<StateMove, 'state' | 'fromYear'> = { state, fromYear: Number.NEGATIVE_INFINITY };
  for (const move of stateMoves) {
    if (move.fromYear <= year && move.fromYear > latest.fromYear) latest = move;
  }
  return latest.state;
}

/**
 * Where the household lives in a year, the earlier state first: one segment, or two if it moves to
 * another state after January.
 */
export function stateResidencySegmentsForYear(
  household: Residence,
  year: number,
): ResidencySegment[] {
  const state = stateForYear(household, year);
  const stateBefore = stateForYear(household, year - 1);
  const move = household.stateMoves.find(
    (candidate) => candidate.fromYear === year && candidate.state === state,
  );
  const monthsBefore = move === undefined ? 0 : Math.min(12, Math.max(1, move.fromMonth)) - 1;
  if (monthsBefore === 0 || stateBefore === state) return [{ state, months: 12 }];
  return [
    { state: stateBefore, months: monthsBefore },
    { state, months: 12 - monthsBefore },
  ];
}

export function dobYear(dob: string): number {
  return isoYear(dob);
}

export function dobMonth(dob: string): number {
  return isoMonth(dob);
}

/** The last calendar year in which a person is alive according to the plan. */
export function lastYearAlive({ dob, longevity }: Pick<Person, 'dob' | 'longevity'>): number {
  return dobYear(dob) + longevity.planningAge;
}

/** The last year of the plan: the latest `lastYearAlive` of its people. */
export function householdPlanningHorizonYear(plan: { readonly household: Household }): number {
  return Math.max(...plan.household.people.map(lastYearAlive));
}

const SEX_ORDER: Record<Person['sex'], number> = { female: 0, male: 1, average: 2 };

/**
 * The order of people for calculations whose result depends on it, such as random draws. It does
 * not depend on the order in which the plan lists them.
 */
export function canonicalPeopleOrder<Someone extends Pick<Person, 'id' | 'dob' | 'sex'>>(
  people: readonly Someone[],
): Someone[] {
  return people.toSorted(
    (a, b) =>
      compareCodeUnits(a.dob, b.dob) ||
      SEX_ORDER[a.sex] - SEX_ORDER[b.sex] ||
      compareCodeUnits(a.id, b.id),
  );
}
