import type { ClaimAge, FormerSpouse } from '../model/incomes.ts';
import { claimAgeFromTotalMonths, type MonthIndex } from './claimingArithmetic.ts';
import { ssdiMonthlyBenefit } from './disability.ts';
import { disabledFamilyMaximumOfWorker, familyMaximumOfWorker } from './familyMaximum.ts';
import {
  divorcedSpouseEntitlementAgeMonths,
  formerSpouseSurvivorEntitlementAgeMonths,
  spouseEntitlementAgeMonths,
} from './maritalBenefits.ts';
import { neverClaimedDeceasedFactor, widowEntitlementAgeMonths } from './survivorBenefit.ts';
import {
  claimsOfYear,
  type HouseholdYear,
  type OwnClaim,
  type PersonFacts,
  peopleOfYear,
  type StreamClaim,
} from './yearClaims.ts';

/**
 * Everything that may pay someone in a year, and on whose record. `payableFrom` counts months from
 * January (0); 12 means that nothing is paid in this year.
 */
export interface YearSites {
  readonly year: number;
  readonly people: readonly PersonFacts[];
  readonly claims: readonly StreamClaim[];
  readonly gates: readonly (OwnClaim | undefined)[];
  readonly own: readonly OwnSite[];
  readonly formerSpouse: readonly FormerSpouseSite[];
  readonly couple: CoupleSite | null;
  readonly survivor: SurvivorSite | null;
}

export function sitesOfYear(household: HouseholdYear): YearSites {
  const { year } = household;
  const people = peopleOfYear(household);
  const claims = claimsOfYear(household, people);
  const gates = gatesOf(people, claims);
  const own = ownSites(claims, year);
  return {
    year,
    people,
    claims,
    gates,
    own,
    formerSpouse: formerSpouseSites(claims, people, year),
    couple: coupleSite(people, gates, year),
    survivor: survivorSite(people, gates, own, year),
  };
}

/**
 * Each person's claim that governs benefits on a present or late spouse's record, by place in the
 * household. Undefined if the person has no PIA.
 */
function gatesOf(
  people: readonly PersonFacts[],
  claims: readonly StreamClaim[],
): (OwnClaim | undefined)[] {
  const owned = claims.filter(hasPia);
  return people.map((person) => owned.findLast((claim) => claim.person === person));
}

function hasPia(claim: StreamClaim): claim is OwnClaim {
  return claim.pia !== null;
}

/** A benefit on a person's own record. */
export interface OwnSite {
  readonly claim: OwnClaim;
  readonly kind: 'retirement' | 'ssdi' | 'neverClaimed';
  /** Replaces the benefit that follows from the claim age. Null if nothing replaces it. */
  readonly fixedMonthly: number | null;
  readonly payableFrom: number;
}

/** People who died keep their sites, because the survivor's benefit is calculated from them. */
function ownSites(claims: readonly StreamClaim[], year: number): OwnSite[] {
  const sites: OwnSite[] = [];
  for (const claim of claims) {
    if (!hasPia(claim)) continue;
    const { person, pia, schedule } = claim;
    if (person.deathYear !== null && !hadClaimedBy(claim, person.deathYear)) {
      const factor = neverClaimedDeceasedFactor(person.dob, person.deathYear, 12);
      sites.push({ claim, kind: 'neverClaimed', fixedMonthly: pia * factor, payableFrom: 12 });
      continue;
    }
    const payableFrom = person.alive ? monthInYear(claim.ownStart, year) : 12;
    if (person.alive && payableFrom === 12) continue;
    sites.push(
      schedule === null
        ? { claim, kind: 'retirement', fixedMonthly: null, payableFrom }
        : { claim, kind: 'ssdi', fixedMonthly: ssdiMonthlyBenefit(pia), payableFrom },
    );
  }
  return sites;
}

function hadClaimedBy({ ownStart }: StreamClaim, deathYear: number): boolean {
  return ownStart < (deathYear + 1) * 12;
}

/** A claimant's benefits on the records of former spouses. */
export interface FormerSpouseSite {
  readonly claim: StreamClaim;
  readonly claimAge: ClaimAge;
  /** Null for someone married, minus infinity for the only person in the household. */
  readonly unmarriedFrom: MonthIndex | null;
  readonly records: readonly FormerSpouseSource[];
}

interface FormerSpouseSource {
  readonly record: FormerSpouse;
  readonly sourceKey: string;
  /** The claimant's age in months at which the benefit counts as claimed. */
  readonly entitlementMonths: number;
  readonly payableFrom: number;
}

function formerSpouseSites(
  claims: readonly StreamClaim[],
  people: readonly PersonFacts[],
  year: number,
): FormerSpouseSite[] {
  const sites: FormerSpouseSite[] = [];
  for (const claim of claims) {
    const { stream, person, claimMonths } = claim;
    if (stream.formerSpouses === undefined || !person.alive) continue;
    const unmarriedFrom = unmarriedFromOf(person, people);
    const records = stream.formerSpouses
      .map((record) => formerSpouseSource(record, claim, unmarriedFrom, year))
      .filter(({ payableFrom }) => payableFrom < 12);
    if (records.length === 0) continue;
    sites.push({ claim, claimAge: claimAgeFromTotalMonths(claimMonths), unmarriedFrom, records });
  }
  return sites;
}

function formerSpouseSource(
  record: FormerSpouse,
  { person, claimMonths, survivorClaimMonths }: StreamClaim,
  unmarriedFrom: MonthIndex | null,
  year: number,
): FormerSpouseSource {
  const { dob, zero } = person;
  const isDivorced = record.relationship === 'divorced';
  return {
    record,
    sourceKey: auxiliaryBenefitSourceKey(person.id, 'formerSpouse', record.id),
    entitlementMonths: isDivorced
      ? divorcedSpouseEntitlementAgeMonths(record, dob, claimMonths, unmarriedFrom)
      : formerSpouseSurvivorEntitlementAgeMonths(record, zero, survivorClaimMonths, unmarriedFrom),
    payableFrom: monthInYear(zero + (isDivorced ? claimMonths : survivorClaimMonths), year),
  };
}

/** A household of two is a married couple, up to the end of the year in which one dies. */
function unmarriedFromOf(person: PersonFacts, people: readonly PersonFacts[]): MonthIndex | null {
  if (people.length === 1) return Number.NEGATIVE_INFINITY;
  const spouse = people.find((other) => other !== person);
  if (people.length !== 2 || spouse === undefined || spouse.alive) return null;
  return spouse.deathYear === null ? Number.NEGATIVE_INFINITY : (spouse.deathYear + 1) * 12;
}

/** The benefit of the spouse with the lower PIA on the other's record. */
export interface CoupleSite {
  readonly higher: OwnClaim;
  readonly lower: OwnClaim;
  readonly familyMaximumMonthly: number;
  /**
   * Replaces `familyMaximumMonthly` while the worker's own benefit is a disability benefit. Null if
   * it never is.
   */
  readonly disabledFamilyMaximumMonthly: number | null;
  readonly sourceKey: string;
  readonly entitlementMonths: number;
  readonly payableFrom: number;
}

function coupleSite(
  people: readonly PersonFacts[],
  [first, second]: readonly (OwnClaim | undefined)[],
  year: number,
): CoupleSite | null {
  if (people.length !== 2 || first === undefined || second === undefined) return null;
  if (!first.person.alive || !second.person.alive) return null;
  const [higher, lower] = second.pia > first.pia ? [second, first] : [first, second];
  // A spouse's benefit adds half of the worker's PIA, less the own PIA. Here nothing is left to
  // add.
  if (higher.pia / 2 <= lower.pia) return null;
  const entitlementMonths = spouseEntitlementAgeMonths(
    lower.person.dob,
    lower.claimMonths,
    higher.ownStart,
  );
  return {
    higher,
    lower,
    familyMaximumMonthly: familyMaximumOfWorker(higher.pia, higher.person.dob),
    disabledFamilyMaximumMonthly: disabledFamilyMaximumBeside(higher),
    sourceKey: auxiliaryBenefitSourceKey(lower.person.id, 'currentSpouse', higher.person.id),
    entitlementMonths,
    payableFrom: monthInYear(lower.person.zero + entitlementMonths, year),
  };
}

function disabledFamilyMaximumBeside({ pia, person, stream, schedule }: OwnClaim): number | null {
  return schedule === null || stream.disability === undefined
    ? null
    : disabledFamilyMaximumOfWorker(pia, person.dob, stream.disability);
}

/** A widow's or widower's benefit on the late spouse's record. */
export interface SurvivorSite {
  readonly survivor: OwnClaim;
  readonly deceased: PersonFacts;
  readonly deceasedPia: number;
  readonly deceasedEverReduced: boolean;
  readonly sourceKey: string;
  readonly entitlementMonths: number;
  readonly payableFrom: number;
}

function survivorSite(
  people: readonly PersonFacts[],
  [first, second]: readonly (OwnClaim | undefined)[],
  own: readonly OwnSite[],
  year: number,
): SurvivorSite | null {
  if (people.length !== 2 || first === undefined || second === undefined) return null;
  if (first.person.alive === second.person.alive) return null;
  const [survivor, { person: deceased }] = first.person.alive ? [first, second] : [second, first];
  const entitlementMonths =
    deceased.deathYear === null
      ? survivor.survivorClaimMonths
      : widowEntitlementAgeMonths(
          survivor.person.dob,
          deceased.deathYear,
          survivor.survivorClaimMonths,
        );
  const record = own.filter(({ claim }) => claim.person === deceased);
  return {
    survivor,
    deceased,
    deceasedPia: record.reduce((sum, { claim }) => sum + claim.pia, 0),
    deceasedEverReduced: record.some(
      ({ kind, claim }) => kind === 'retirement' && claim.claimMonths < deceased.fraMonths,
    ),
    sourceKey: auxiliaryBenefitSourceKey(survivor.person.id, 'lateSpouse', deceased.id),
    entitlementMonths,
    payableFrom: monthInYear(survivor.person.zero + entitlementMonths, year),
  };
}

/** The key of one auxiliary benefit of one claimant. It is the same in every year. */
export function auxiliaryBenefitSourceKey(
  claimantId: string,
  kind: 'currentSpouse' | 'lateSpouse' | 'formerSpouse',
  sourceId: string,
): string {
  return `${claimantId}|${kind}|${sourceId}`;
}

function monthInYear(monthIndex: MonthIndex, year: number): number {
  return Math.max(0, Math.min(12, monthIndex - year * 12));
}
