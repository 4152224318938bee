import { lastYearAlive, type Person, type Plan } from '#engine/model/plan.ts';
import { age70HalfThresholdYear } from '../household/householdChanges.ts';
import { classifiableIraAccounts } from './eligibilityFacts.ts';

/** A possible donor, and the tax years whose deductible IRA contributions have to be on record. */
export interface ContributionDonor {
  readonly person: Person;
  readonly years: readonly number[];
}

export function contributionDonors(plan: Plan, throughYear: number): readonly ContributionDonor[] {
  const facts = plan.retirementActionEligibilityFacts?.deductibleIraContributions ?? [];
  const concerned = new Set([
    ...classifiableIraAccounts(plan).map(({ ownerPersonId }) => ownerPersonId),
    ...facts.map(({ donorPersonId }) => donorPersonId),
  ]);
  return plan.household.people
    .filter(({ id }) => concerned.has(id))
    .map((person) => ({ person, years: deductibleContributionYears(plan, person, throughYear) }))
    .filter(({ years }) => years.length > 0);
}

function deductibleContributionYears(
  plan: Plan,
  person: Person,
  throughYear: number,
): readonly number[] {
  const first = age70HalfThresholdYear(person.dob);
  if (first === null) return [];
  const last = contributionThroughYearFor(plan, person, throughYear);
  return Array.from({ length: Math.max(0, last - first + 1) }, (_, index) => first + index);
}

/**
 * The last year to ask about. It is later than `throughYear` if there is a later gift, which needs
 * the answers of all years up to its own. Gifts planned for after the donor's death do not count.
 */
function contributionThroughYearFor(plan: Plan, person: Person, throughYear: number): number {
  const giftYears = plan.strategies.retirementActions
    .filter((action) => action.kind === 'qcd' && action.donorPersonId === person.id)
    .map(({ year }) => year)
    .filter((year) => year <= lastYearAlive(person));
  return Math.max(throughYear, ...giftYears);
}
