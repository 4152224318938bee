import {
  claimAgeTotalMonths,
  dobOfRecord,
  type MonthIndex,
} from '#engine/socialSecurity/claimingArithmetic.ts';
import { ssdiSchedule } from '#engine/socialSecurity/disability.ts';
import { divorcedExFirstMonthIndex } from '#engine/socialSecurity/maritalBenefits.ts';
import { SURVIVOR_EARLIEST_AGE } from '#engine/socialSecurity/survivorBenefit.ts';
import type { PathHousehold, PathPerson } from './benefitPathYear.ts';
import { lastEarningsTestYear, personAges } from './personAges.ts';

/**
 * From this year on, only cost-of-living increases and benefit cuts change a household's benefits,
 * as long as nobody dies. `withCredits` says whether months that the earnings test withheld can
 * still raise the benefits at full retirement age.
 */
export function steadyFromYear(
  { people, startYear }: Pick<PathHousehold, 'people' | 'startYear'>,
  withCredits = true,
): number {
  const changes = people.flatMap((person) => [
    ...(withCredits ? fullRetirementMonths(person) : []),
    ...claimMonths(person),
  ]);
  return Math.max(startYear, ...changes.map((month) => Math.floor(month / 12))) + 1;
}

function fullRetirementMonths({ person }: Pick<PathPerson, 'person'>): MonthIndex[] {
  const { zero, fraMonths, survivorFraMonths } = personAges(person);
  return [zero + fraMonths, zero + survivorFraMonths];
}

/** The months in which the person's benefits can begin, on their own or another's record. */
function claimMonths({ person, stream }: PathPerson): MonthIndex[] {
  if (stream === null) return [];
  const { dob, zero } = personAges(person);
  const schedule = stream.disability === undefined ? null : ssdiSchedule(dob, stream.disability);
  return [
    (dob.year + stream.claimAge.years) * 12,
    zero + claimAgeTotalMonths(stream.claimAge),
    ...(schedule === null ? [] : [schedule.firstPayableMonthIndex, schedule.fraMonthIndex]),
    ...(stream.formerSpouses ?? []).map((record) =>
      record.relationship === 'divorced'
        ? divorcedExFirstMonthIndex(dobOfRecord(record))
        : (dob.year + SURVIVOR_EARLIEST_AGE) * 12,
    ),
  ];
}

/** Whether the earnings test can withhold anything. */
export function hasWagesBeforeFullRetirement({ people, startYear, wages }: PathHousehold): boolean {
  return people.some(({ person }) => {
    const lastYear = lastEarningsTestYear(person);
    for (let year = startYear; year <= lastYear; year += 1) {
      if (wages(person.id, year) > 0) return true;
    }
    return false;
  });
}
