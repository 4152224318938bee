import type { Person } from '../model/household.ts';
import type { ClaimAge, SocialSecurityIncome } from '../model/incomes.ts';
import type { Plan } from '../model/planSchema.ts';
import { socialSecurityColaAssumptionPct } from './benefitAdjustments.ts';
import { disabilityReplacesClaimAge } from './disability.ts';
import { claimYearOf, isClaimAlreadyMade } from './openClaimAges.ts';
import { type PiaAsOf, resolveStreamPiaMonthly } from './streamPia.ts';

export interface ClaimEntry {
  readonly personId: string;
  readonly streamId: string;
  readonly claimAge: ClaimAge;
  readonly claimYear: number;
}

/** The claims of `claimAgeStreams`. Both lists are in the order of the household's people. */
export interface OpenClaims {
  readonly open: readonly ClaimEntry[];
  /** Claims that were made before the plan starts. */
  readonly alreadyClaimed: readonly ClaimEntry[];
}

export interface StreamOfPerson {
  readonly stream: SocialSecurityIncome;
  readonly person: Person;
}

/**
 * Separates the claims of `claimAgeStreams` that were made before the plan starts from the others.
 */
export function openClaims(
  plan: Pick<Plan, 'household' | 'incomes'>,
  startYear: number,
): OpenClaims {
  const { people } = plan.household;
  const open: ClaimEntry[] = [];
  const alreadyClaimed: ClaimEntry[] = [];
  const streams = claimAgeStreams(plan).toSorted(
    (a, b) => people.indexOf(a.person) - people.indexOf(b.person),
  );
  for (const { stream, person } of streams) {
    const claimAge = { ...stream.claimAge };
    const list = isClaimAlreadyMade(person, claimAge, startYear) ? alreadyClaimed : open;
    list.push({
      personId: person.id,
      streamId: stream.id,
      claimAge,
      claimYear: claimYearOf(person, claimAge),
    });
  }
  return { open, alreadyClaimed };
}

/**
 * The first two streams with a PIA or an earnings record, without those whose person is not in the
 * household.
 */
export function claimAgeStreams({
  household,
  incomes,
}: Pick<Plan, 'household' | 'incomes'>): StreamOfPerson[] {
  return incomes
    .filter((income) => income.type === 'socialSecurity')
    .filter(({ piaMonthly, earnings }) => (piaMonthly ?? 0) > 0 || (earnings ?? []).length > 0)
    .slice(0, 2)
    .flatMap((stream) => {
      const person = household.people.find(({ id }) => id === stream.personId);
      return person === undefined ? [] : [{ stream, person }];
    });
}

/** Someone with a benefit worth claiming, and its PIA in dollars of the plan's first year. */
export interface SocialSecurityClaimant extends StreamOfPerson {
  readonly piaMonthly: number;
}

/**
 * The people whose first stream has a benefit worth claiming, in household order, whether or not
 * they have claimed it.
 */
export function socialSecurityClaimants(
  plan: Pick<Plan, 'household' | 'incomes' | 'assumptions'>,
  startYear: number,
): SocialSecurityClaimant[] {
  const asOf: PiaAsOf = {
    startYear,
    colaAssumptionPct: socialSecurityColaAssumptionPct(plan.assumptions),
  };
  const claimants: SocialSecurityClaimant[] = [];
  for (const person of plan.household.people) {
    const stream = socialSecurityStreamFor(plan, person.id);
    if (stream === undefined) continue;
    const pia = resolveStreamPiaMonthly(stream, person, asOf);
    if ('piaMonthly' in pia && pia.piaMonthly > 0) {
      claimants.push({ person, stream, piaMonthly: pia.piaMonthly });
    }
  }
  return claimants;
}

/** Whether a claim age can still be chosen when the plan starts. */
export function canChooseClaimAge({ person, stream }: StreamOfPerson, startYear: number): boolean {
  return (
    !disabilityReplacesClaimAge(stream, person) &&
    !isClaimAlreadyMade(person, stream.claimAge, startYear)
  );
}

/** A person's first stream. */
export function socialSecurityStreamFor(
  plan: Pick<Plan, 'incomes'>,
  personId: string,
): SocialSecurityIncome | undefined {
  return plan.incomes
    .filter((income) => income.type === 'socialSecurity')
    .find((stream) => stream.personId === personId);
}
