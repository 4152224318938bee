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
 * Whether another retirement age of one person changes wages, the relief from Medicare's surcharge,
 * the Social Security benefit, or the penalty for early withdrawals. The penalty counts even for an
 * account that the household does not touch in the expected markets, because it may have to in poor
 * ones. Does not examine conversions and regular early payments (SEPP) out of employer plans.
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
  /** The retirement age in the plan, and the changed one. */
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

/** Whether the Social Security benefit changes, which may assume earnings until retirement. */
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

/**
 * Whether an early-withdrawal penalty changes: money from an employer's plan is free of it if its
 * owner has left the job late enough.
 */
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
