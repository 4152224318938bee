import { removeStaleAcaContracts } from '#engine/model/acaContractRemovals.ts';
import {
  clearRetirementActionAnnualTaxFactsForOwners,
  type Person,
  type Plan,
} from '#engine/model/plan.ts';
import { parseCivilIsoDate } from '#engine/params/civilDates.ts';
import { isOrdinarySavings } from '../accounts/accountKinds.ts';
import { newId } from '../newId.ts';

// The functions in this file that take a plan and return nothing change it. Screens call them in
// `update`, which passes a copy of the open plan.

export function updatePersonDob(plan: Plan, index: number, dob: string): void {
  const person = plan.household.people[index];
  if (!person) return;
  person.dob = dob;
  const facts = plan.retirementActionEligibilityFacts;
  const firstYear = age70HalfThresholdYear(dob);
  if (!facts || firstYear === null) return;
  // Deductible contributions affect charitable gifts only from the year in which the donor turns
  // 70½. The plan refuses earlier ones.
  facts.deductibleIraContributions = facts.deductibleIraContributions.filter(
    ({ donorPersonId, taxYear }) => donorPersonId !== person.id || taxYear >= firstYear,
  );
}

/** The calendar year in which someone turns 70½. */
export function age70HalfThresholdYear(dob: string): number | null {
  const born = parseCivilIsoDate(dob);
  if (!born) return null;
  const year = born.year + (born.month <= 6 ? 70 : 71);
  return year > 9999 ? null : year;
}

export function newPartner(): Person {
  return {
    id: newId(),
    name: 'Partner',
    dob: '1965-01-01',
    sex: 'average',
    retirementAge: 65,
    longevity: { planningAge: 95, source: 'manual' },
  };
}

export function addPartner(plan: Plan, partner: Person): void {
  const { household, expenses, accounts } = plan;
  const [first] = household.people;
  household.people.push(partner);
  household.filingStatus = 'marriedFilingJointly';
  if (first) {
    // Spending phases and the contributions to joint accounts followed the only person's age. With
    // two people, the plan has to name the person whose age they follow.
    expenses.phasesAgeOf ??= first.id;
    for (const account of accounts) {
      if (!isOrdinarySavings(account) || account.ownerPersonId !== null) continue;
      if (account.contributionSchedule?.length) account.contributionScheduleAgeOf ??= first.id;
    }
  }
  removeStaleAcaContracts(expenses.healthcare, 'partnerAdded');
}

/** Removes a partner with their incomes, insurance and care. The other person gets the accounts. */
export function removePartner(plan: Plan, personId: string): void {
  const { household, expenses } = plan;
  household.people = household.people.filter(({ id }) => id !== personId);
  household.filingStatus = 'single';
  const [primary] = household.people;
  if (!primary) return;

  for (const account of plan.accounts) {
    if (account.ownerPersonId === personId) account.ownerPersonId = primary.id;
    if (!isOrdinarySavings(account) || account.contributionScheduleAgeOf === undefined) continue;
    if (account.ownerPersonId === null) account.contributionScheduleAgeOf = primary.id;
    else delete account.contributionScheduleAgeOf;
  }
  if (expenses.phasesAgeOf !== undefined) expenses.phasesAgeOf = primary.id;
  plan.incomes = plan.incomes.filter(
    (income) => !('personId' in income) || income.personId !== personId,
  );
  plan.insurance = plan.insurance.filter(
    (policy) => (policy.kind === 'ltc' ? policy.owner : policy.insured) !== personId,
  );
  for (const policy of plan.insurance) {
    if (policy.kind === 'permanentLife' && policy.beneficiary === personId) {
      policy.beneficiary = 'estate';
    }
  }
  plan.careEvents = plan.careEvents.filter((event) => event.personId !== personId);
  const facts = plan.retirementActionEligibilityFacts;
  if (facts) {
    facts.deductibleIraContributions = facts.deductibleIraContributions.filter(
      ({ donorPersonId }) => donorPersonId !== personId,
    );
  }
  clearRetirementActionAnnualTaxFactsForOwners(plan, [personId, primary.id]);
  removeStaleAcaContracts(expenses.healthcare, 'partnerRemoved');
}
