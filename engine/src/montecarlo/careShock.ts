import type { Rng } from '../foundation/rng.ts';
import { dobYear, type Person } from '../model/household.ts';
import type { CareEvent } from '../model/insuranceAndIncomeFloor.ts';

/** How likely long-term care is, and what it is like. */
export interface CareShockParams {
  /** The chance, from 0 to 1, that a person who lives long enough needs care. */
  readonly incidence: number;
  readonly minOnsetAge: number;
  readonly maxOnsetAge: number;
  readonly durations: readonly CareDuration[];
  /** In today's dollars. */
  readonly annualCost: number;
}

interface CareDuration {
  readonly years: number;
  /** How likely this duration is among people who need care, in proportion to the other weights. */
  readonly weight: number;
}

/** The assumptions of the Monte Carlo page, if the user adds the risk of long-term care. */
export const DEFAULT_LTC_SHOCK: CareShockParams = {
  incidence: 0.5,
  minOnsetAge: 75,
  maxOnsetAge: 90,
  durations: [
    { years: 1, weight: 50 },
    { years: 3, weight: 30 },
    { years: 5, weight: 20 },
  ],
  annualCost: 100_000,
};

/** Draws who of a household needs care, from when on and for how long. */
export function sampleCareEvents(
  rng: Rng,
  people: readonly Pick<Person, 'id' | 'dob'>[],
  startYear: number,
  { incidence, minOnsetAge, maxOnsetAge, durations, annualCost }: CareShockParams,
): CareEvent[] {
  return people.flatMap(({ id: personId, dob }) => {
    if (rng.next() >= incidence) return [];
    const onsetAge = minOnsetAge + rng.nextInt(Math.max(0, maxOnsetAge - minOnsetAge) + 1);
    return {
      id: `ltc-shock-${personId}`,
      personId,
      startAge: Math.max(startYear - dobYear(dob), onsetAge),
      durationYears: pickDuration(rng, durations),
      annualCost,
    };
  });
}

export function pickDuration(rng: Rng, durations: readonly CareDuration[]): number {
  const total = durations.reduce((sum, { weight }) => sum + weight, 0);
  let left = rng.next() * total;
  for (const { years, weight } of durations) {
    left -= weight;
    if (left < 0) return years;
  }
  return durations.at(-1)?.years ?? 0;
}
