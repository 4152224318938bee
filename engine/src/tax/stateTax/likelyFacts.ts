import type { RecipientBenefits } from '../recipientSocialSecurity.ts';
import type { RetirementDistributionFact } from '../retirementDistributionFacts.ts';
import type { OwnerStateTaxFacts, StateHouseholdFacts } from '../stateHouseholdFacts.ts';
import { resolvedDistributions } from './callOptions.ts';
import { isRailroadSource, rowsByOwner, totalIncluded } from './distributionRows.ts';
import { federalFactsFor, stateTaxableSocialSecurity } from './federalFacts.ts';
import type { StateRecord } from './records/stateRecord.ts';
import { stateLawOf } from './stateLaws.ts';
import type { StateTaxInput, StateTaxOptions, StateTaxWarning } from './stateTaxTypes.ts';

/**
 * Takes a step of a state's return by the stated facts. Where one is missing that the return itself
 * tells, the amount is that of the likely facts: few households state them, and without the relief
 * nearly everybody's tax would be too high. The warnings stay, since nobody confirmed those facts.
 */
export function withLikelyFacts<Step extends { readonly warnings: readonly StateTaxWarning[] }>(
  record: StateRecord,
  input: StateTaxInput,
  options: StateTaxOptions,
  step: (options: StateTaxOptions, isLikely: boolean) => Step,
): Step {
  const stated = step(options, false);
  if (stated.warnings.length === 0) return stated;
  const householdFacts = likelyFacts(record, input, options);
  return { ...step({ ...options, householdFacts }, true), warnings: stated.warnings };
}

/** The stated facts, and what the year's income says of the others. */
function likelyFacts(
  { code }: StateRecord,
  input: StateTaxInput,
  options: StateTaxOptions,
): StateHouseholdFacts {
  const { usGovernmentInterest = 0, ssBenefits } = input;
  const stated = options.householdFacts ?? {};
  const rows = resolvedDistributions(options) ?? [];
  const { agi } = federalFactsFor(input, options)();
  // Of the return that the AGI is of: a part of a year has less Social Security of its own.
  const taxableSocialSecurity =
    stated.federallyIncludedSocialSecurity ??
    options.federalOverride?.taxableSocialSecurity ??
    stateTaxableSocialSecurity(input, options);
  const owners = stated.ownerStateTaxFacts ?? ownersOf(rows);
  const recipients = withLikelyShares(
    stated.recipientSocialSecurity?.length
      ? stated.recipientSocialSecurity
      : owners.map(({ ownerPersonId }) => ({
          ownerPersonId,
          grossSocialSecurity: ssBenefits / owners.length,
          grossRailroadTier1: 0,
        })),
    taxableSocialSecurity,
  );
  const { stateFilingStatus = input.filingStatus, federalExemptionCount } = stated;
  const filers = stateFilingStatus === 'marriedFilingJointly' ? 2 : 1;
  const ofState = stateLawOf(code).likelyFacts?.({
    year: input.year,
    rows,
    owners,
    recipients,
    taxableSocialSecurity,
    otherIncome: agi - taxableSocialSecurity,
    usGovernmentInterest,
    gains: Math.max(0, input.capitalGains),
  });
  return {
    stateFilingStatus,
    exemptionTaxpayerCount: filers,
    exemptionDependentCount: 0,
    federalAgi: agi,
    federallyIncludedSocialSecurity: taxableSocialSecurity,
    householdGrossSocialSecurity: ssBenefits,
    householdGrossRailroadBenefits: totalIncluded(rows.filter(isRailroadSource)),
    ...ofState,
    ...stated,
    federalExemptionCount: federalExemptionCount?.known
      ? federalExemptionCount
      : { known: true, value: filers },
    // A state adds to what is known of each person.
    ownerStateTaxFacts: ofState?.ownerStateTaxFacts ?? owners,
    recipientSocialSecurity: recipients,
  };
}

function ownersOf(rows: readonly RetirementDistributionFact[]): readonly OwnerStateTaxFacts[] {
  return Array.from(rowsByOwner(rows), ([ownerPersonId, [first]]) => ({
    ownerPersonId,
    ...(first?.recipientAgeKnown && { recipientAgeYears: first.recipientAgeYears }),
  }));
}

/** The federal return includes a part of a couple's benefits, not of either's. */
function withLikelyShares(
  recipients: readonly RecipientBenefits[],
  taxableSocialSecurity: number,
): readonly RecipientBenefits[] {
  const gross = recipients.reduce((sum, recipient) => sum + recipient.grossSocialSecurity, 0);
  const taxablePart = gross > 0 ? taxableSocialSecurity / gross : 0;
  return recipients.map((recipient) => ({
    federallyIncludedSocialSecurity: recipient.grossSocialSecurity * taxablePart,
    ...recipient,
  }));
}
