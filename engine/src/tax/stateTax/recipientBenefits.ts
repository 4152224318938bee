import type { RecipientBenefits } from '../recipientSocialSecurity.ts';
import type { StateHouseholdFacts } from '../stateHouseholdFacts.ts';

type Facts = StateHouseholdFacts | undefined;

/** A person's Social Security before tax. Undefined if it is unknown who received what. */
export function ownGrossSocialSecurity(facts: Facts, personId: string): number | undefined {
  if (facts?.householdGrossSocialSecurity === 0) return 0;
  return ownBenefit(facts, personId, ({ grossSocialSecurity }) => grossSocialSecurity);
}

/** The part of a person's Social Security that the federal return includes, where it is known. */
export function ownIncludedSocialSecurity(facts: Facts, personId: string): number | undefined {
  if (facts?.federallyIncludedSocialSecurity === 0) return 0;
  return ownBenefit(
    facts,
    personId,
    ({ federallyIncludedSocialSecurity }) => federallyIncludedSocialSecurity,
  );
}

/**
 * 0 for a person who is not among the year's recipients. Undefined if no recipient is known, or not
 * this person's amount.
 */
function ownBenefit(
  facts: Facts,
  personId: string,
  benefitOf: (recipient: RecipientBenefits) => number | undefined,
): number | undefined {
  const recipients = facts?.recipientSocialSecurity;
  if (recipients === undefined || recipients.length === 0) return undefined;
  const own = recipients.find(({ ownerPersonId }) => ownerPersonId === personId);
  return own === undefined ? 0 : benefitOf(own);
}
