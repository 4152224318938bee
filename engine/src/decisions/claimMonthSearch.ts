import { canonicalPeopleOrder, dobYear, type Person } from '../model/household.ts';
import type { ClaimAge } from '../model/incomes.ts';
import type { Plan } from '../model/planSchema.ts';
import { isClaimAlreadyMade } from '../socialSecurity/openClaimAges.ts';
import type { TaxCalculator } from '../tax/taxCalculator.ts';
import type { DecisionCandidate } from './candidate.ts';
import type { ClaimAgeSweep } from './claimAgeSweep.ts';
import { createDecisionContext, evaluateCandidate } from './evaluateCandidate.ts';
import { objectivePolicyForPlan } from './objectivePolicies.ts';
import { rankEvaluations } from './ranking.ts';

export interface ClaimMonthOptions {
  readonly startYear: number;
  readonly taxCalculator: TaxCalculator;
  /** Receives how many combinations are priced so far. How many it will take is not known. */
  readonly onProgress?: (completed: number) => void;
}

export interface ClaimMonthRefinement {
  readonly claimByPersonId: ClaimMonths;
  readonly endingAfterTaxEstate: number;
  readonly primaryValue: number;
  /** Whether some month is better than the sweep's whole years. */
  readonly moved: boolean;
  readonly estateChangeVsWinner: number;
  readonly primaryChangeVsWinner: number;
  readonly evaluations: number;
  /** How many combinations were better than the best so far, but may not be recommended. */
  readonly rejectedIneligibleBetter: number;
}

export type ClaimMonths = Readonly<Record<string, ClaimAge>>;

/**
 * Looks for a better month around the ages that a sweep of the same plan found best. Null if the
 * sweep has no winner.
 */
export function refineClaimAgeMonthly(
  plan: Plan,
  { objectivePolicyId, winner }: Pick<ClaimAgeSweep, 'objectivePolicyId' | 'winner'>,
  { startYear, taxCalculator, onProgress }: ClaimMonthOptions,
): ClaimMonthRefinement | null {
  if (winner === null) return null;
  const policy = objectivePolicyForPlan(objectivePolicyId, plan);
  const context = createDecisionContext(plan, { startYear, taxCalculator });
  const people = canonicalPeopleOrder(plan.household.people).flatMap((person) => {
    const years = winner.claimByPersonId[person.id];
    return years === undefined
      ? []
      : [{ id: person.id, years, window: claimMonthWindow(years, person, startYear) }];
  });
  let evaluations = 0;
  const found = refineClaimMonths(people, winner, (claim) => {
    const evaluation = evaluateCandidate(context, monthCandidate(plan, claim));
    evaluations += 1;
    onProgress?.(evaluations);
    const [row] = rankEvaluations([evaluation], context, policy, 0).ranked;
    if (row === undefined) throw new Error('a ranking lost its only row');
    const { endingAfterTaxEstate } = evaluation.candidateSummary;
    return { primaryValue: row.primaryValue, eligible: row.eligible, endingAfterTaxEstate };
  });
  const { endingAfterTaxEstate, primaryValue } = found.row;
  return {
    claimByPersonId: found.claimByPersonId,
    endingAfterTaxEstate,
    primaryValue,
    moved: found.moved,
    estateChangeVsWinner: endingAfterTaxEstate - winner.endingAfterTaxEstate,
    primaryChangeVsWinner: primaryValue - winner.primaryValue,
    evaluations,
    rejectedIneligibleBetter: found.rejectedIneligibleBetter,
  };
}

export interface MonthRow {
  readonly primaryValue: number;
  readonly eligible: boolean;
  readonly endingAfterTaxEstate: number;
}

export interface SearchedPerson {
  readonly id: string;
  /** The best whole age. */
  readonly years: number;
  readonly window: readonly ClaimAge[];
}

/** Moves one person's claim at a time to the best month of the window, until no move is better. */
export function refineClaimMonths(
  people: readonly SearchedPerson[],
  start: MonthRow,
  price: (claim: ClaimMonths) => MonthRow,
) {
  const known = new Map<string, MonthRow>();
  const rejected = new Set<string>();
  const keyOf = (claim: ClaimMonths) =>
    people.map(({ id }) => `${claim[id]?.years}-${claim[id]?.months}`).join();
  let best: ClaimMonths = Object.fromEntries(
    people.map(({ id, years }) => [id, { years, months: 0 }]),
  );
  let row = start;
  const first = keyOf(best);
  const mostPasses = people.reduce((product, { window }) => product * window.length, 1) + 1;
  for (let passes = 0, changed = true; changed; passes += 1) {
    if (passes === mostPasses) {
      throw new Error(
        `refineClaimMonths: no fixed point after ${mostPasses} passes, one more than the windows' combinations`,
      );
    }
    changed = false;
    for (const { id, window } of people) {
      for (const claimAge of window) {
        const claim = { ...best, [id]: claimAge };
        const key = keyOf(claim);
        const priced = known.get(key) ?? price(claim);
        known.set(key, priced);
        if (priced.primaryValue <= row.primaryValue) continue;
        if (!priced.eligible) {
          rejected.add(key);
          continue;
        }
        best = claim;
        row = priced;
        changed = true;
      }
    }
  }
  return {
    claimByPersonId: best,
    row,
    moved: keyOf(best) !== first,
    rejectedIneligibleBetter: rejected.size,
  };
}

/**
 * The claim ages to try, in months: at most from a year before `baseYears` to the end of the year
 * after it. Ages that can no longer be chosen are left out.
 */
export function claimMonthWindow(
  baseYears: number,
  person: Pick<Person, 'dob'>,
  startYear: number,
): ClaimAge[] {
  const currentAge = startYear - dobYear(person.dob);
  return [baseYears - 1, baseYears, baseYears + 1]
    .filter((years) => years >= Math.max(62, currentAge) && years <= 70)
    .flatMap((years) =>
      Array.from({ length: years === 70 ? 1 : 12 }, (_, months) => ({ years, months })),
    )
    .filter((claimAge) => !isClaimAlreadyMade(person, claimAge, startYear));
}

function monthCandidate({ incomes }: Plan, claim: ClaimMonths): DecisionCandidate {
  const key = Object.entries(claim)
    .map(([personId, { years, months }]) => `${personId}-${years}-${months}`)
    .join('-');
  return {
    id: `ss-claim-month-${key}`,
    source: 'scenario-sweep',
    category: 'social-security',
    label: `Social Security claim ages to the month: ${key}`,
    explanation:
      'Runs one month-level Social Security claim-age combination through the shared exact-ledger decision engine.',
    planPatch: {
      incomes: incomes.map((income) =>
        income.type === 'socialSecurity'
          ? { ...income, claimAge: claim[income.personId] ?? income.claimAge }
          : income,
      ),
    },
    metadata: { decisionRule: 'socialSecurityClaimMonth' },
  };
}
