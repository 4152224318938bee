/*
 * Prepares the input of a year's earnings test and records what it withholds. `testedPeople` works
 * out what each living person earned above the limit, and `testEarnings` takes such a list. It
 * runs the test with two callbacks: one lists who is due what in a month, the other counts a
 * withheld month. Both read the month through `payable`, and the counts go into the caller's
 * `withheld`, which is changed in place.
 */
import type { ParameterPack } from '../params/lawPack.ts';
import type { Arrangement, MonthComposition, WithheldMonths } from './composeMonth.ts';
import {
  type EarningsTestDue,
  type EarningsTestPerson,
  type EarningsTestResult,
  earningsTestYear,
  excessEarnings,
} from './earningsTest.ts';
import type { PersonFacts } from './yearClaims.ts';
import type { YearSites } from './yearSites.ts';

/**
 * The household's living people with their excess earnings, which the earnings test charges against
 * benefits. Amounts are in the year's dollars.
 */
export function testedPeople(
  { year, people, own }: YearSites,
  wagesByPerson: ReadonlyMap<string, number>,
  { socialSecurity }: Pick<ParameterPack, 'socialSecurity'>,
  limitGrowth: number,
): EarningsTestPerson[] {
  const tested: EarningsTestPerson[] = [];
  for (const person of people) {
    const { id, fraMonthIndex, alive } = person;
    if (!alive) continue;
    // Work while disabled has a rule of its own, substantial gainful activity.
    const disabled = own.some(({ kind, claim }) => kind === 'ssdi' && claim.person === person);
    // An `ssdi` site exists for a living person if the benefit is payable by December, so the
    // excess is 0 for the whole year, even if payments begin in October. The person still stays in
    // the list.
    const excess = disabled
      ? 0
      : excessEarnings({
          wages: wagesByPerson.get(id) ?? 0,
          fraMonthIndex,
          year,
          belowFraExemptAnnual: socialSecurity.earningsTestBelowFraAnnual * limitGrowth,
          fraYearExemptAnnual: socialSecurity.earningsTestFraYearAnnual * limitGrowth,
        });
    tested.push({ id, excess, fraMonthIndex });
  }
  return tested;
}

/** `scale` converts the amounts of `payable` to the dollars that the year pays. */
export function testEarnings(
  sites: YearSites,
  people: readonly EarningsTestPerson[],
  payable: (month: number) => MonthComposition,
  withheld: WithheldMonths,
  scale: number,
): EarningsTestResult {
  return earningsTestYear({
    year: sites.year,
    people,
    workerId: sites.couple?.higher.person.id ?? null,
    // Adding the month to `year * 12` puts it on the scale of `MonthIndex`, so that it can be
    // compared with starts and ends. Month 5 of 2030 becomes 24365.
    due: (month) => duesOf(sites, payable(month), scale, sites.year * 12 + month),
    credit: (month, personId, benefit) => {
      // Own benefits are counted by person, auxiliary ones by source key, so only the latter need
      // the month's arrangement.
      if (benefit === 'own') {
        withheld.own.bump(personId);
        return;
      }
      const position = sites.people.findIndex(({ id }) => id === personId);
      const auxiliary = payable(month).arrangements[position]?.auxiliary;
      // The loose comparison covers both a missing arrangement and one without an auxiliary
      // benefit.
      if (auxiliary == null) return;
      // Every kind other than `survivor` is counted with the spouse's benefits.
      const counts = auxiliary.kind === 'survivor' ? withheld.survivor : withheld.spouse;
      counts.bump(auxiliary.sourceKey);
    },
  });
}

function duesOf(
  { people, gates }: YearSites,
  { arrangements }: MonthComposition,
  scale: number,
  at: number,
): Map<string, EarningsTestDue> {
  const dues = new Map<string, EarningsTestDue>();
  people.forEach((person, position) => {
    const arrangement = arrangements[position];
    if (arrangement == null || arrangement.total <= 0) return;
    // Without a PIA there is no gate. Infinity then keeps both own flags false in every month.
    const ownStart = gates[position]?.auxiliaryStart ?? Number.POSITIVE_INFINITY;
    dues.set(person.id, dueOf(arrangement, person, ownStart, scale, at));
  });
  return dues;
}

/**
 * Splits a month's total into the own part and the rest. With a total of 1500, an own part of 1000
 * and a scale of 1.5, 1500 is own and 750 auxiliary.
 */
function dueOf(
  { total, ownPart, auxiliary }: Arrangement,
  person: PersonFacts,
  ownStart: number,
  scale: number,
  at: number,
): EarningsTestDue {
  const own = ownPart * scale;
  // This also tells the compiler that `auxiliary` is not null where `periodEnd` is read below.
  const auxiliaryEntitled = auxiliary !== null && at >= auxiliary.periodStart;
  return {
    own,
    auxiliary: Math.max(0, total * scale - own),
    auxiliaryWorkerId: auxiliary?.workerId ?? null,
    ownEntitled: at >= ownStart,
    auxiliaryEntitled,
    ownInReductionPeriod: at >= ownStart && at < person.fraMonthIndex,
    auxiliaryInReductionPeriod: auxiliaryEntitled && at < auxiliary.periodEnd,
  };
}
