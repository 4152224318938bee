import type { Assumptions } from '#engine/model/assumptions.ts';
import { dobYear, type Person } from '#engine/model/household.ts';
import type { SocialSecurityIncome } from '#engine/model/incomes.ts';
import { flatInflationPath, limitGrowth } from '#engine/params/indexing.ts';
import { packForYear } from '#engine/params/packForYear.ts';
import {
  type SocialSecurityYearResult,
  socialSecurityYear,
} from '#engine/socialSecurity/socialSecurityYear.ts';
import type { WagesInYear } from './planWages.ts';

/** A person whose benefits are calculated without the rest of the plan. */
export interface PathPerson {
  readonly person: Readonly<Pick<Person, 'id' | 'name' | 'dob'>>;
  /** Null if no benefit is calculated for the person. */
  readonly stream: SocialSecurityIncome | null;
  /** In dollars of the plan's first year. */
  readonly piaMonthly: number;
}

export type BenefitAssumptions = Readonly<
  Pick<Assumptions, 'inflationPct' | 'ssCola' | 'ssHaircut'>
>;

export interface PathHousehold {
  /** One person, or two who are treated as a couple. */
  readonly people: readonly PathPerson[];
  readonly startYear: number;
  readonly assumptions: BenefitAssumptions;
  readonly wages: WagesInYear;
}

/** How many months the earnings test has withheld so far. They raise benefits later on. */
export interface WithheldCredits {
  /** Months of people's own benefits, by the person's id. */
  readonly own: ReadonlyMap<string, number>;
  /** Keyed, like `spouse`, by `sourceKey`, which tells who is paid and on whose record. */
  readonly survivor: ReadonlyMap<string, number>;
  readonly spouse: ReadonlyMap<string, number>;
}

export const NO_CREDITS: WithheldCredits = {
  own: new Map(),
  survivor: new Map(),
  spouse: new Map(),
};

/** Maps the id of each person who dies to the last year in which they are alive. */
export type Deaths = ReadonlyMap<string, number>;

interface PathYearCall {
  readonly year: number;
  readonly deaths: Deaths;
  readonly credits: WithheldCredits;
  readonly withWages: boolean;
  /**
   * The factor by which cost-of-living increases have raised benefits since the first year.
   * `haircut` is the share that is left after a benefit cut.
   */
  readonly cola: number;
  readonly haircut: number;
}

/** Calculates a household's benefits in one year, by the same rules as the projection. */
export function householdPathYear(
  { people, assumptions, wages }: PathHousehold,
  { year, deaths, credits, withWages, cola, haircut }: PathYearCall,
): SocialSecurityYearResult {
  const streams = people.flatMap(({ stream }) => stream ?? []);
  const wagesByPerson = new Map<string, number>();
  const piaByStreamId = new Map<string, number>();
  for (const { person, stream, piaMonthly } of people) {
    if (stream !== null) piaByStreamId.set(stream.id, piaMonthly);
    if (!withWages || year > (deaths.get(person.id) ?? year)) continue;
    const earned = wages(person.id, year);
    if (earned > 0) wagesByPerson.set(person.id, earned);
  }
  return socialSecurityYear({
    year,
    incomes: streams,
    people: people.map(({ person }) => person),
    stateOf: (personId) => {
      const born = dobYear(people.find(({ person }) => person.id === personId)?.person.dob ?? '');
      const deathYear = deaths.get(personId);
      return deathYear === undefined
        ? { alive: true }
        : { alive: year <= deathYear, lifeAge: deathYear - born };
    },
    resolvedPiaByStreamId: piaByStreamId,
    wagesByPerson,
    withheldMonthsByPerson: credits.own,
    withheldSurvivorMonthsBySource: credits.survivor,
    withheldSpouseMonthsBySource: credits.spouse,
    ssColaFactor: cola,
    ssHaircutFactor: haircut,
    pack: packForYear(year).pack,
    limitGrowth: limitGrowth(year, flatInflationPath(assumptions.inflationPct / 100)),
  });
}

/**
 * Returns `credits` with the months that a year withheld, or `credits` itself if there are none.
 */
export function withWrites(
  credits: WithheldCredits,
  {
    withheldMonthWrites: own,
    withheldSurvivorMonthWrites: survivor,
    withheldSpouseMonthWrites: spouse,
  }: Pick<
    SocialSecurityYearResult,
    'withheldMonthWrites' | 'withheldSurvivorMonthWrites' | 'withheldSpouseMonthWrites'
  >,
): WithheldCredits {
  if (own.length + survivor.length + spouse.length === 0) return credits;
  return {
    own: new Map([...credits.own, ...own.map((row) => [row.personId, row.value] as const)]),
    survivor: withSources(credits.survivor, survivor),
    spouse: withSources(credits.spouse, spouse),
  };
}

const withSources = (
  counts: ReadonlyMap<string, number>,
  writes: SocialSecurityYearResult['withheldSpouseMonthWrites'],
) => new Map([...counts, ...writes.map(({ sourceKey, value }) => [sourceKey, value] as const)]);

export const hasCredits = ({ own, survivor, spouse }: WithheldCredits): boolean =>
  [own, survivor, spouse].some((counts) => [...counts.values()].some((count) => count > 0));
