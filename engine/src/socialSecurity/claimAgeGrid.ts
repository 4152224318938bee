/*
 * Builds one variant of a plan for each combination of whole-year claim ages that its people can
 * still choose. The open claims are found first, without those whose age a disability benefit
 * makes irrelevant. Their owners are then crossed with their open ages, and each combination
 * becomes a candidate whose patch replaces the plan's incomes. The plan itself is not changed.
 */
import type { Person } from '../model/household.ts';
import type { IncomeStream } from '../model/incomes.ts';
import type { Plan } from '../model/planSchema.ts';
import { disabilityReplacesClaimAge } from './disability.ts';
import { gridClaimAges } from './openClaimAges.ts';
import { type ClaimEntry, claimAgeStreams, openClaims } from './openClaims.ts';

/** A variant of the plan for one combination of claim ages. */
export interface ClaimGridCandidate {
  readonly id: string;
  readonly source: 'scenario-sweep';
  readonly category: 'social-security';
  readonly label: string;
  readonly explanation: string;
  /**
   * The complete list of incomes, including those that the candidate leaves as they are.
   */
  readonly planPatch: { readonly incomes: readonly IncomeStream[] };
  readonly metadata: {
    readonly decisionRule: 'socialSecurityClaimGrid';
    readonly claimByPersonId: Readonly<Record<string, number>>;
  };
}

/** What the grid reads of a decision's context. */
export interface ClaimGridContext {
  readonly plan: Plan;
  readonly simulateOptions: { readonly startYear: number };
}

export const socialSecurityClaimGridGenerator = {
  /**
   * Every combination of the claim ages that can still be chosen, in whole years. The first
   * person's age changes slowest.
   */
  generate({ plan, simulateOptions }: ClaimGridContext): ClaimGridCandidate[] {
    const { startYear } = simulateOptions;
    const claims = claimAgeGridClaims(plan, startYear);
    // Filtering the household, not the claims, fixes the order of people and lists a person with
    // two open streams once.
    const claimants = plan.household.people.filter(({ id }) =>
      claims.some((claim) => claim.personId === id),
    );
    // Without this return, the empty starting combination below would come out as a candidate that
    // varies nobody.
    if (claimants.length === 0) return [];
    const variedStreams = new Set(claims.map((claim) => claim.streamId));
    // Each step extends every combination so far by each open age of the next person, so the
    // counts multiply: two ages for one person and nine for another give 18 candidates.
    return claimants
      .reduce<Choice[][]>(
        (combinations, person) =>
          combinations.flatMap((chosen) =>
            gridClaimAges(person, startYear).map((age) => [...chosen, { person, age }]),
          ),
        [[]],
      )
      .map((choices) => candidateOf(choices, plan.incomes, variedStreams));
  },
};

/** The open claims whose age decides when the benefit starts. */
export function claimAgeGridClaims(
  plan: Pick<Plan, 'household' | 'incomes'>,
  startYear: number,
): ClaimEntry[] {
  // Collected by stream id, not by person, so another stream of the same person can stay in the
  // grid.
  const paidWithDisability = new Set(
    claimAgeStreams(plan)
      .filter(({ stream, person }) => disabilityReplacesClaimAge(stream, person))
      .map(({ stream }) => stream.id),
  );
  return openClaims(plan, startYear).open.filter(
    ({ streamId }) => !paidWithDisability.has(streamId),
  );
}

interface Choice {
  readonly person: Person;
  readonly age: number;
}

/**
 * Turns one combination into a candidate. The id and the label list people in the order of
 * `choices`.
 */
function candidateOf(
  choices: readonly Choice[],
  incomes: readonly IncomeStream[],
  variedStreams: ReadonlySet<string>,
): ClaimGridCandidate {
  const ages = new Map(choices.map(({ person, age }) => [person.id, age]));
  return {
    id: `ss-claim-grid-${choices.map(({ person, age }) => `${person.id}-${age}`).join('-')}`,
    source: 'scenario-sweep',
    category: 'social-security',
    label: `Social Security claim ages: ${choices.map(({ person, age }) => `${person.name} ${age}`).join(' / ')}`,
    explanation:
      'Runs this whole-year Social Security claim-age combination through the shared exact-ledger decision engine.',
    planPatch: {
      incomes: incomes.map((income) => {
        // Streams outside the grid, such as claims already made, keep their own age even if their
        // owner is being varied.
        if (income.type !== 'socialSecurity' || !variedStreams.has(income.id)) return income;
        const years = ages.get(income.personId) ?? income.claimAge.years;
        // The months are reset, so a planned 69 years and 6 months becomes exactly 69 in the
        // variant for 69. The copy leaves the plan's own stream alone.
        return { ...income, claimAge: { years, months: 0 } };
      }),
    },
    metadata: {
      decisionRule: 'socialSecurityClaimGrid',
      claimByPersonId: Object.fromEntries(ages),
    },
  };
}
