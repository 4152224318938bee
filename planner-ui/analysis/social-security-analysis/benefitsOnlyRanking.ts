import type { ClaimAge, SocialSecurityIncome } from '#engine/model/incomes.ts';
import type { Plan } from '#engine/model/planSchema.ts';
import { resolvedPias } from '#engine/projection/simulate/runFacts.ts';
import { disabilityReplacesClaimAge } from '#engine/socialSecurity/disability.ts';
import {
  benefitsOnlyClaimAges,
  claimYearOf,
  isClaimAlreadyMade,
} from '#engine/socialSecurity/openClaimAges.ts';
import {
  type ClaimEntry,
  type SocialSecurityClaimant,
  socialSecurityClaimants,
  socialSecurityStreamFor,
} from '#engine/socialSecurity/openClaims.ts';
import type { PathPerson } from './benefitPathYear.ts';
import {
  lastYearFor,
  presentValueOfPaths,
  type WeightedPerson,
  weightedPerson,
} from './expectedBenefits.ts';
import { type HouseholdPaths, priceHouseholdPaths } from './householdPaths.ts';
import { planWages } from './planWages.ts';

interface RankedClaims {
  /** Whose claim is still open, in household order. */
  readonly personIds: readonly string[];
  /** Whose benefit starts with a disability. There are no rows then. */
  readonly disabilityPersonIds: readonly string[];
  /** Claims made before the plan starts. They stay as they are. */
  readonly alreadyClaimed: readonly ClaimEntry[];
}

interface ClaimCombination {
  /** Whole ages of those whose claim is open. */
  readonly claimByPersonId: Readonly<Record<string, number>>;
  /** Whose wages withhold benefits. */
  readonly withheldBy: readonly string[];
}

export interface PricedBenefitsRanking extends RankedClaims {
  readonly rows: readonly PricedCombination[];
  readonly weighted: readonly WeightedPerson[];
  readonly payeeIds: readonly string[];
}

interface PricedCombination extends ClaimCombination {
  readonly paths: HouseholdPaths;
}

export interface BenefitsOnlyRow extends ClaimCombination {
  /** In dollars of the plan's first year. */
  readonly expectedPv: number;
}

export interface BenefitsOnlyRanking extends RankedClaims {
  readonly ranked: readonly BenefitsOnlyRow[];
}

/** Ranks claim ages by the worth of the benefits alone. */
export function weighBenefitsOnlyRanking(
  { rows, weighted, payeeIds, ...claims }: PricedBenefitsRanking,
  discountRate: number,
): BenefitsOnlyRanking {
  const ranked = rows
    .map(({ paths, ...row }) => ({
      ...row,
      expectedPv: presentValueOfPaths(paths, weighted, payeeIds, discountRate),
    }))
    .sort((a, b) => b.expectedPv - a.expectedPv);
  return { ...claims, ranked };
}

/** Prices the benefits of every combination. The discount rate plays no part in it. */
export function priceBenefitsOnlyRanking(plan: Plan, startYear: number): PricedBenefitsRanking {
  const { people } = plan.household;
  const claimants = socialSecurityClaimants(plan, startYear);
  const isMade = ({ person, stream }: SocialSecurityClaimant) =>
    isClaimAlreadyMade(person, stream.claimAge, startYear);
  const personIds = claimants.filter((one) => !isMade(one)).map(({ person }) => person.id);
  const weighted = people.map((person) => weightedPerson(person, startYear));
  const dependents = dependentsOf(plan, claimants, startYear);
  const ranking = {
    personIds,
    weighted,
    payeeIds: [...claimants, ...dependents].map(({ person }) => person.id),
    disabilityPersonIds: claimants
      .filter(({ stream, person }) => disabilityReplacesClaimAge(stream, person))
      .map(({ person }) => person.id),
    alreadyClaimed: claimants.filter(isMade).map(claimEntryOf),
  };
  if (ranking.disabilityPersonIds.length > 0 || personIds.length === 0) {
    return { ...ranking, rows: [] };
  }

  const household = { startYear, assumptions: plan.assumptions, wages: planWages(plan, startYear) };
  const lastYear = lastYearFor(startYear, weighted);
  const rows = claimCombinations(claimants, startYear).map((claims): PricedCombination => {
    const members = [...claims.values(), ...dependents];
    const paths = priceHouseholdPaths(
      {
        ...household,
        people: people.flatMap(({ id }) => members.filter((one) => one.person.id === id)),
      },
      lastYear,
    );
    const charged = paths.alive.excessChargedByPerson;
    return {
      claimByPersonId: Object.fromEntries(
        personIds.flatMap((id) => {
          const age = claims.get(id)?.stream.claimAge.years;
          return age === undefined ? [] : [[id, age]];
        }),
      ),
      withheldBy: people.map(({ id }) => id).filter((id) => (charged.get(id) ?? 0) > 0),
      paths,
    };
  });
  return { ...ranking, rows };
}

function claimEntryOf({ person, stream }: SocialSecurityClaimant): ClaimEntry {
  const { id: streamId, claimAge } = stream;
  return { personId: person.id, streamId, claimAge, claimYear: claimYearOf(person, claimAge) };
}

type Claims = ReadonlyMap<string, SocialSecurityClaimant>;

/** The first claimant's age changes slowest. */
function claimCombinations(
  claimants: readonly SocialSecurityClaimant[],
  startYear: number,
): Claims[] {
  return claimants.reduce<Claims[]>(
    (combinations, claimant) => {
      const { person, stream } = claimant;
      const claims = isClaimAlreadyMade(person, stream.claimAge, startYear)
        ? [claimant]
        : benefitsOnlyClaimAges(person, startYear).map((years) => ({
            ...claimant,
            stream: streamAtClaimAge(stream, { years, months: 0 }),
          }));
      return combinations.flatMap((chosen) =>
        claims.map((claim) => new Map([...chosen, [person.id, claim]])),
      );
    },
    [new Map()],
  );
}

export const streamAtClaimAge = (
  stream: SocialSecurityIncome,
  claimAge: ClaimAge,
): SocialSecurityIncome => ({ ...stream, claimAge });

/** Whoever has not worked for a benefit may still draw on the spouse's record. */
function dependentsOf(plan: Plan, claimants: readonly SocialSecurityClaimant[], startYear: number) {
  const pias = resolvedPias(plan, startYear);
  return plan.household.people
    .filter((person) => !claimants.some((claimant) => claimant.person === person))
    .map((person): PathPerson => {
      const stream = socialSecurityStreamFor(plan, person.id);
      const hasPia = stream !== undefined && pias.has(stream.id);
      return { person, stream: hasPia ? stream : null, piaMonthly: 0 };
    });
}
