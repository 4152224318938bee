/*
 * Turns the Social Security claims of a plan into candidates for the optimizer. A candidate's
 * patch carries the complete income list, in which a single claim has another age and the other
 * incomes are the same objects as before. Nothing is simulated here; the ages depend on the
 * person's date of birth and the start year. The list is empty if there is no claim or no open
 * age.
 */
import type { DecisionCandidate } from '../decisions/candidate.ts';
import type { DecisionContext } from '../decisions/evaluateCandidate.ts';
import type { Person } from '../model/household.ts';
import type { ClaimAge, SocialSecurityIncome } from '../model/incomes.ts';
import { possessiveOf } from '../model/possessiveOf.ts';
import {
  effectiveBirthYear,
  fraForBirthYear,
  socialSecurityDobParts,
} from '../socialSecurity/claimingArithmetic.ts';
import { isClaimAlreadyMade } from '../socialSecurity/openClaimAges.ts';

/** An age to try for a claim: 62, full retirement age, or 70. */
export interface CanonicalClaimAge extends ClaimAge {
  /** Ends the candidate's label. */
  readonly suffix: string;
}

/**
 * The number of claims for which other ages are tried. Each candidate costs a whole run of the
 * optimizer.
 */
export const MAX_CLAIMS = 2;

export const socialSecurityClaimGenerator = {
  id: 'social-security-claim-age',
  /** Moves one claim at a time to each canonical age that is still open. */
  generate({ plan, simulateOptions: { startYear } }: DecisionContext): DecisionCandidate[] {
    const { incomes, household } = plan;
    // The limit applies in plan order before made claims are dropped, so a claim that is already
    // made still takes up a place.
    return incomes
      .filter((income) => income.type === 'socialSecurity')
      .slice(0, MAX_CLAIMS)
      .flatMap((claim) => {
        // If no person matches, no age counts as already claimed, and the full retirement age
        // falls back to 67.
        const person = household.people.find(({ id }) => id === claim.personId);
        const isMade = (age: ClaimAge) =>
          person !== undefined && isClaimAlreadyMade(person, age, startYear);
        if (isMade(claim.claimAge)) return [];
        // A claim at 67 by someone whose full retirement age is 67 leaves 62 and 70, less those
        // already past.
        return canonicalClaimAges(person)
          .filter((age) => !isSameAge(age, claim.claimAge) && !isMade(age))
          .map((age) => ({
            ...candidateTexts(claim, person, age),
            source: 'heuristic',
            category: 'social-security',
            planPatch: {
              incomes: incomes.map((income) =>
                income === claim
                  ? { ...claim, claimAge: { years: age.years, months: age.months } }
                  : income,
              ),
            },
          }));
      });
  },
};

/**
 * A full retirement age of 66 years and 10 months gives the suffix "at 66 and 10 months (FRA)".
 */
export function canonicalClaimAges(person?: Pick<Person, 'dob'>): CanonicalClaimAge[] {
  const full = fullRetirementAge(person);
  const label = full.months === 0 ? `${full.years}` : `${full.years} and ${full.months} months`;
  return [
    { years: 62, months: 0, suffix: 'at 62' },
    { ...full, suffix: `at ${label} (FRA)` },
    { years: 70, months: 0, suffix: 'at 70' },
  ];
}

/**
 * The effective birth year, worked out from the whole date, decides the age, not the calendar year
 * alone.
 */
function fullRetirementAge(person: Pick<Person, 'dob'> | undefined): ClaimAge {
  if (person === undefined) return { years: 67, months: 0 };
  const { y, m, d } = socialSecurityDobParts(person);
  const { years, extraMonths } = fraForBirthYear(effectiveBirthYear(y, m, d));
  return { years, months: extraMonths };
}

const isSameAge = (a: ClaimAge, b: ClaimAge) => a.years === b.years && a.months === b.months;

/**
 * The id joins the claim's id with the new age, which keeps the candidates of one claim apart.
 */
function candidateTexts(
  { id, claimAge }: SocialSecurityIncome,
  person: Person | undefined,
  { years, months, suffix }: CanonicalClaimAge,
) {
  const name = person?.name ?? 'household member';
  return {
    id: `ss-claim-${id}-${years}-${months}`,
    label: `${name} claims Social Security ${suffix}`,
    explanation: `Moves ${possessiveOf(name)} claim from ${claimAge.years}y${claimAge.months}m to ${years}y${months}m and reprices the whole plan on the exact ledger.`,
  };
}
