import type { CareEvent, Plan } from '#engine/model/plan.ts';
import type { YearResult } from '#engine/projection/yearResult.ts';
import { ordinalSuffixes } from '../../planFields/ordinalSuffixes.ts';
import { nextFreeAge } from './nextFreeAge.ts';

/** The start ages that a plan accepts. */
const START_AGES = { min: 40, max: 110 };

export const USUAL_CARE = { startAge: 85, durationYears: 3, annualCost: 110_000 };

/** The person and start age to suggest for the next care event. Null if every age is taken. */
export function nextCareEvent({
  household,
  careEvents,
}: Plan): Pick<CareEvent, 'personId' | 'startAge'> | null {
  const startAgesOf = (personId: string) =>
    careEvents.filter((event) => event.personId === personId).map(({ startAge }) => startAge);
  const people = household.people.map(({ id }) => ({ personId: id, taken: startAgesOf(id) }));
  const withoutEventsFirst = [
    ...people.filter(({ taken }) => taken.length === 0),
    ...people.filter(({ taken }) => taken.length > 0),
  ];
  for (const { personId, taken } of withoutEventsFirst) {
    const startAge = nextFreeAge(taken, USUAL_CARE.startAge, START_AGES);
    if (startAge !== null) return { personId, startAge };
  }
  return null;
}

interface DuplicateCareEvents extends Pick<CareEvent, 'personId' | 'startAge'> {
  readonly name: string;
  readonly count: number;
}

/** Care events of one person that start at the same age, which may be a mistake. */
export function duplicateCareEvents(plan: Plan): readonly DuplicateCareEvents[] {
  const alike = Map.groupBy(plan.careEvents, ({ startAge, personId }) => `${startAge} ${personId}`);
  return [...alike.values()].flatMap((events) => {
    const [first] = events;
    if (!first || events.length < 2) return [];
    const { personId, startAge } = first;
    const name = personName(plan, personId) ?? 'This person';
    return [{ personId, name, startAge, count: events.length }];
  });
}

export function careEventTitles(plan: Plan): readonly string[] {
  const titles = plan.careEvents.map(
    ({ personId, startAge }) => `${personName(plan, personId) ?? 'Care'} · age ${startAge}`,
  );
  const suffixes = ordinalSuffixes(titles);
  return titles.map((title, index) => `${title}${suffixes[index]}`);
}

/** The care events of people in the household. Other events cost nothing. */
export function liveCareEvents(plan: Plan): readonly CareEvent[] {
  return plan.careEvents.filter(({ personId }) => personName(plan, personId) !== undefined);
}

interface CareYear {
  readonly year: number;
  /** In dollars of the plan's first year, before any policy pays. */
  readonly cost: number;
}

/** The first year in which the projection pays for an event. Null if there is none. */
export function firstCareYear(
  event: CareEvent,
  careEvents: readonly CareEvent[],
  years: readonly YearResult[],
): CareYear | null {
  const first = years.find((year) => isInCare(event, year));
  if (!first || event.annualCost === 0) return null;
  // `careCost` covers all care of the year, so the event gets its share by annual cost.
  const together = careEvents.filter((other) => isInCare(other, first));
  const share = event.annualCost / together.reduce((sum, { annualCost }) => sum + annualCost, 0);
  return { year: first.year, cost: (first.expenses.careCost * share) / first.inflationScale };
}

const isInCare = (
  { personId, startAge, durationYears }: CareEvent,
  { people }: Pick<YearResult, 'people'>,
): boolean =>
  people.some(
    (person) =>
      person.personId === personId &&
      person.alive &&
      person.ageAttained >= startAge &&
      person.ageAttained < startAge + durationYears,
  );

function personName({ household }: Plan, personId: string): string | undefined {
  return household.people.find(({ id }) => id === personId)?.name;
}
