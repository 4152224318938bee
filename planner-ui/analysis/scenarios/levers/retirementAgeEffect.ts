import {
  dobYear,
  householdPlanningHorizonYear,
  lastYearAlive,
  type Person,
} from '#engine/model/household.ts';
import type { Plan } from '#engine/model/planSchema.ts';
import { ssa44ActiveInYear } from '#engine/projection/annualPass/healthcare/ssa44.ts';
import { traditionalWithdrawalPenaltyRate } from '#engine/projection/annualPass/withdrawals/earlyWithdrawalPenalty.ts';
import { resolveStreamPiaMonthly } from '#engine/socialSecurity/streamPia.ts';
import { holdsProjectedAssets, type ProjectedYears } from './projectedYears.ts';

/**
 * Whether anything follows from one person's other retirement age: in the expected markets, or in others
 * that make the household draw on money that it would not touch.
 */
export function retirementAgeChangeCanAffectProjection(
  plan: Plan,
  person: Person,
  yearsDelta: number,
  startYear: number,
  yearsOf: ProjectedYears,
): boolean {
  const { retirementAge } = person;
  if (retirementAge === null || yearsDelta === 0) return false;
  const ages = [retirementAge, retirementAge + yearsDelta] as const;
  const change = { plan, person, ages, startYear };
  return (
    movesWages(change) ||
    movesSurchargeRelief(change) ||
    movesEarningsRecord(change) ||
    movesPenalties(change, yearsOf)
  );
}

interface RetirementAgeChange {
  readonly plan: Plan;
  readonly person: Person;
  /** The plan's age and the other one. */
  readonly ages: readonly [number, number];
  readonly startYear: number;
}

function movesWages({ plan, person, ages, startYear }: RetirementAgeChange): boolean {
  const born = dobYear(person.dob);
  const firstYear = born + Math.min(...ages);
  const lastYear = Math.min(born + Math.max(...ages) - 1, lastYearAlive(person));
  return (
    firstYear <= householdPlanningHorizonYear(plan) &&
    lastYear >= startYear &&
    plan.incomes.some(
      (income) =>
        income.type === 'wages' &&
        income.personId === person.id &&
        income.endAge === null &&
        income.annualGross > 0,
    )
  );
}

function movesSurchargeRelief({ plan, person, ages, startYear }: RetirementAgeChange): boolean {
  const [current, next] = ages.map((retirementAge) => {
    const people = plan.household.people.map((one) =>
      one.id === person.id ? { ...one, retirementAge } : one,
    );
    return {
      plan: { ...plan, household: { ...plan.household, people } },
      lifeAgeOf: ({ longevity }: Person) => longevity.planningAge,
    };
  });
  return (
    current !== undefined &&
    next !== undefined &&
    projectedYearsFrom(startYear, plan).some(
      (year) => ssa44ActiveInYear(current, year) !== ssa44ActiveInYear(next, year),
    )
  );
}

/** Where earnings are assumed until retirement, they decide the benefit. */
function movesEarningsRecord({ plan, person, ages }: RetirementAgeChange): boolean {
  return plan.incomes.some((income) => {
    if (income.type !== 'socialSecurity' || income.personId !== person.id) return false;
    const [current, next] = ages.map((retirementAge) => {
      const pia = resolveStreamPiaMonthly(income, { dob: person.dob, retirementAge }, null);
      return 'piaMonthly' in pia ? pia.piaMonthly : null;
    });
    return current !== null && next !== null && current !== next;
  });
}

/** Money of an employer's plan is free of penalty once its owner has left late enough. */
function movesPenalties(
  { plan, person, ages, startYear }: RetirementAgeChange,
  yearsOf: ProjectedYears,
): boolean {
  const born = dobYear(person.dob);
  return plan.accounts.some(
    (account) =>
      account.type === 'traditional' &&
      account.kind === 'employer' &&
      account.ownerPersonId === person.id &&
      projectedYearsFrom(startYear, plan).some((year) => {
        if (year < born || year > lastYearAlive(person)) return false;
        const [current, next] = ages.map((ownerRetirementAge) =>
          traditionalWithdrawalPenaltyRate(account, {
            ownerAgeAttained: year - born,
            ownerRetirementAge,
          }),
        );
        return current !== next;
      }) &&
      holdsProjectedAssets(account, plan, yearsOf),
  );
}

function projectedYearsFrom(startYear: number, plan: Plan): number[] {
  const count = Math.max(0, householdPlanningHorizonYear(plan) - startYear + 1);
  return Array.from({ length: count }, (_, index) => startYear + index);
}
