import type { ExpensePhase, Person, Plan } from '#engine/model/plan.ts';
import { STEP_YEARS } from './spendingShapes.ts';

/** The age assumed for people without a retirement age. */
const USUAL_RETIREMENT_AGE = 65;
const FIRST_OWN_PHASE_AGE = 75;
const LAST_PHASE_AGE = 110;

/** The person whose age the phases follow. Undefined if the household no longer has this person. */
export function phasesPersonOf({ household, expenses }: Plan): Person | undefined {
  const [first, second] = household.people;
  const { phasesAgeOf } = expenses;
  if (!second || phasesAgeOf === undefined) return first;
  return household.people.find(({ id }) => id === phasesAgeOf);
}

export const retirementAgeOfPhases = (plan: Plan): number =>
  phasesPersonOf(plan)?.retirementAge ?? USUAL_RETIREMENT_AGE;

/** Replaces the phases in `plan` itself. */
export function setPhases(plan: Plan, phases: ExpensePhase[]): void {
  const { household, expenses } = plan;
  const person = phasesPersonOf(plan) ?? household.people[0];
  expenses.phases = phases;
  // In a plan for two people, phases have to name the person whose age they follow.
  if (household.people.length > 1 && person) expenses.phasesAgeOf = person.id;
}

export function nextPhase(phases: readonly ExpensePhase[]): ExpensePhase {
  const last = phases.at(-1);
  const fromAge = last ? Math.min(last.fromAge + STEP_YEARS, LAST_PHASE_AGE) : FIRST_OWN_PHASE_AGE;
  return { fromAge, multiplier: 1 };
}
