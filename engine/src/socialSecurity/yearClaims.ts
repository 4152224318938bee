import type { Person } from '../model/household.ts';
import type { IncomeStream, SocialSecurityIncome } from '../model/incomes.ts';
import type { CivilDate } from '../params/civilDates.ts';
import {
  attainedAgeZeroMonthIndex,
  delayedCreditMonthlyPct,
  dobOfRecord,
  effectiveBirthYear,
  fraForBirthYear,
  fraTotalMonths,
  type MonthIndex,
  payableClaimAgeMonths,
  survivorFraForBirthYear,
} from './claimingArithmetic.ts';
import { type SsdiSchedule, ssdiSchedule } from './disability.ts';
import { survivorClaimMonths } from './survivorBenefit.ts';

/** The household in one year. */
export interface HouseholdYear {
  readonly year: number;
  readonly incomes: readonly IncomeStream[];
  readonly people: readonly Readonly<Pick<Person, 'id' | 'name' | 'dob'>>[];
  readonly stateOf: (personId: string) => PersonYearState;
  /** PIAs in dollars of the plan's first year. A stream without a PIA is missing. */
  readonly resolvedPiaByStreamId: ReadonlyMap<string, number>;
}

interface PersonYearState {
  /**
   * Whether the person is alive at the beginning of the year. So it is still true in the year of
   * death.
   */
  readonly alive: boolean;
  /** The age attained in the year of death, where that is known. */
  readonly lifeAge?: number;
}

export interface PersonFacts {
  readonly id: string;
  readonly name: string;
  /** The place in the household. */
  readonly position: number;
  readonly dob: CivilDate;
  /** The month from which the person's age in months is counted. */
  readonly zero: MonthIndex;
  readonly fraMonths: number;
  readonly fraMonthIndex: MonthIndex;
  readonly survivorFraMonths: number;
  readonly survivorFraMonthIndex: MonthIndex;
  readonly delayedCreditPct: number;
  readonly alive: boolean;
  /** Null for the living, and where it is not known. */
  readonly deathYear: number | null;
}

/** One Social Security stream of the plan, and when its benefits count as claimed. */
export interface StreamClaim {
  readonly stream: SocialSecurityIncome;
  readonly person: PersonFacts;
  /** Null if the stream has no PIA. It can then only pay on a former spouse's record. */
  readonly pia: number | null;
  /** The disability benefit that takes the place of the claim. Null if there is none. */
  readonly schedule: SsdiSchedule | null;
  readonly claimMonths: number;
  /** Like `claimMonths`, for benefits on the record of someone who died. */
  readonly survivorClaimMonths: number;
  readonly ownStart: MonthIndex;
  readonly auxiliaryStart: MonthIndex;
}

export interface OwnClaim extends StreamClaim {
  readonly pia: number;
}

export function peopleOfYear({ people, stateOf }: HouseholdYear): PersonFacts[] {
  return people.map(({ id, name, dob: date }, position) => {
    const dob = dobOfRecord({ dob: date });
    const zero = attainedAgeZeroMonthIndex(dob);
    const effectiveYear = effectiveBirthYear(dob.year, dob.month, dob.day);
    const fraMonths = fraTotalMonths(fraForBirthYear(effectiveYear));
    const survivorFraMonths = fraTotalMonths(survivorFraForBirthYear(effectiveYear));
    const { alive, lifeAge } = stateOf(id);
    return {
      id,
      name,
      position,
      dob,
      zero,
      fraMonths,
      fraMonthIndex: zero + fraMonths,
      survivorFraMonths,
      survivorFraMonthIndex: zero + survivorFraMonths,
      delayedCreditPct: delayedCreditMonthlyPct(effectiveYear),
      alive,
      deathYear: alive || lifeAge === undefined ? null : dob.year + lifeAge,
    };
  });
}

/** The claims of a household's Social Security streams, in the plan's order. */
export function claimsOfYear(
  { incomes, resolvedPiaByStreamId }: HouseholdYear,
  people: readonly PersonFacts[],
): StreamClaim[] {
  const claims: StreamClaim[] = [];
  for (const stream of incomes) {
    if (stream.type !== 'socialSecurity') continue;
    const person = people.find(({ id }) => id === stream.personId);
    if (person === undefined) continue;
    claims.push(claimOf(stream, person, resolvedPiaByStreamId.get(stream.id) ?? null));
  }
  return claims;
}

function claimOf(
  stream: SocialSecurityIncome,
  person: PersonFacts,
  pia: number | null,
): StreamClaim {
  const schedule =
    stream.disability === undefined ? null : ssdiSchedule(person.dob, stream.disability);
  const chosenMonths = payableClaimAgeMonths(stream.claimAge);
  // Disabled people can claim as a spouse like others, but not before their disability benefit is
  // paid. At full retirement age, the agency claims for them.
  const claimMonths =
    schedule === null
      ? chosenMonths
      : Math.max(
          schedule.firstPayableMonthIndex - person.zero,
          Math.min(chosenMonths, person.fraMonths),
        );
  const auxiliaryStart = person.zero + claimMonths;
  const ownStart = schedule?.firstPayableMonthIndex ?? auxiliaryStart;
  return {
    stream,
    person,
    pia,
    schedule,
    claimMonths,
    survivorClaimMonths: survivorClaimMonths(claimMonths, person.survivorFraMonths),
    ownStart,
    auxiliaryStart,
  };
}
