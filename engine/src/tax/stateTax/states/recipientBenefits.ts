import type { RecipientBenefits } from '../../recipientSocialSecurity.ts';
import type { StateHouseholdFacts } from '../../stateHouseholdFacts.ts';

type Facts = StateHouseholdFacts | undefined;

/** A person's Social Security before tax. Undefined: nobody knows who received what. */
export function ownGrossSocialSecurity(facts: Facts, personId: string): number | undefined {
  return ownBenefit(facts, personId, ({ grossSocialSecurity }) => grossSocialSecurity);
}

/** The part of a person's Social Security that the federal return includes, where it is known. */
export function ownIncludedSocialSecurity(facts: Facts, personId: string): number | undefined {
  return ownBenefit(
    facts,
    personId,
    ({ federallyIncludedSocialSecurity }) => federallyIncludedSocialSecurity,
  );
}

/**
 * The same where only the couple's total is known: divided by what each received. Good enough to
 * price a year by, not to call it exact.
 */
export function likelyIncludedSocialSecurity(facts: Facts, personId: string): number | undefined {
  const gross = ownGrossSocialSecurity(facts, personId);
  const included = facts?.federallyIncludedSocialSecurity;
  if (gross === undefined || included === undefined) return undefined;
  let householdGross = 0;
  for (const { grossSocialSecurity } of facts?.recipientSocialSecurity ?? []) {
    householdGross += grossSocialSecurity;
  }
  return gross === 0 ? 0 : (included * gross) / householdGross;
}

/** Who is not among the year's recipients received nothing. */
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
