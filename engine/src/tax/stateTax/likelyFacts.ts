import type { RecipientBenefits } from '../recipientSocialSecurity.ts';
import type { RetirementDistributionFact } from '../retirementDistributionFacts.ts';
import type { OwnerStateTaxFacts, StateHouseholdFacts } from '../stateHouseholdFacts.ts';
import { resolvedDistributions } from './callOptions.ts';
import {
  isInPrivateBucket,
  isRailroadSource,
  isUnclassifiedSource,
  rowsByOwner,
  totalIncluded,
} from './distributionRows.ts';
import { federalFactsFor, stateTaxableSocialSecurity } from './federalFacts.ts';
import { likelyPension } from './likelyPension.ts';
import type { LikelyYear } from './likelyYear.ts';
import type { StateRecord } from './records/stateRecord.ts';
import { stateLawOf } from './stateLaws.ts';
import type { StateTaxInput, StateTaxOptions, StateTaxWarning } from './stateTaxTypes.ts';

/**
 * Computes a step of a state's return from the stated facts. Missing facts are taken from the
 * year's other figures, if these reveal them. For facts that only the household knows, the step
 * assumes the likeliest ones, because it would otherwise withhold a relief that the household
 * probably has. The warnings about these facts stay.
 */
export function withLikelyFacts<Step extends { readonly warnings: readonly StateTaxWarning[] }>(
  record: StateRecord,
  input: StateTaxInput,
  options: StateTaxOptions,
  step: (options: StateTaxOptions) => Step,
): Step {
  const rows = resolvedDistributions(options);
  const { largestPensionSystem } = stateLawOf(record.code);
  // Whether a fact about a pension may be missing. Some states do not warn of that.
  const isPensionOpen = rows?.some(
    (row) =>
      isUnclassifiedSource(row) || (largestPensionSystem !== undefined && !isInPrivateBucket(row)),
  );
  const isSettled = ({ warnings }: Step) => warnings.length === 0 && !isPensionOpen;

  const stated = step(options);
  if (isSettled(stated)) return stated;
  const year = likelyYear(input, options);
  const told = factsFromReturn(record, year, options.householdFacts ?? {});
  const known = step({ ...options, householdFacts: told });
  if (isSettled(known)) return known;
  const likely = step({
    ...options,
    householdFacts: likelyFacts(record, year, told),
    retirementDistributions: rows?.map((row) =>
      likelyPension(row, record.code, largestPensionSystem),
    ),
  });
  return { ...likely, warnings: known.warnings };
}

function likelyYear(input: StateTaxInput, options: StateTaxOptions): LikelyYear {
  const { usGovernmentInterest = 0, ssBenefits } = input;
  const stated = options.householdFacts ?? {};
  const rows = resolvedDistributions(options) ?? [];
  const { agi } = federalFactsFor(input, options)();
  // The amount for the whole year if it is known, because the AGI is for the whole year, too.
  // `input` may be only a part of the year.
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
  return {
    year: input.year,
    filingStatus: stated.stateFilingStatus ?? input.filingStatus,
    rows,
    owners,
    recipients,
    socialSecurity: ssBenefits,
    taxableSocialSecurity,
    federalAgi: agi,
    otherIncome: agi - taxableSocialSecurity,
    usGovernmentInterest,
    gains: Math.max(0, input.capitalGains),
  };
}

/** The stated facts, and what the year's own return says of the others. */
function factsFromReturn(
  { code }: StateRecord,
  year: LikelyYear,
  stated: StateHouseholdFacts,
): StateHouseholdFacts {
  const { filingStatus, taxableSocialSecurity, owners } = year;
  const ofState = stateLawOf(code).factsFromReturn?.(year);
  const exemptionTaxpayerCount = filingStatus === 'marriedFilingJointly' ? 2 : 1;
  return withFederalExemptions({
    stateFilingStatus: filingStatus,
    exemptionTaxpayerCount,
    federalAgi: year.federalAgi,
    federallyIncludedSocialSecurity: taxableSocialSecurity,
    householdGrossSocialSecurity: year.socialSecurity,
    householdGrossRailroadBenefits: totalIncluded(year.rows.filter(isRailroadSource)),
    ...ofState,
    ...stated,
    // The state's own `factsFromReturn` may know more about each person.
    ownerStateTaxFacts: ofState?.ownerStateTaxFacts ?? owners,
    recipientSocialSecurity: year.recipients,
  });
}

function likelyFacts(
  { code }: StateRecord,
  year: LikelyYear,
  told: StateHouseholdFacts,
): StateHouseholdFacts {
  const { ownerStateTaxFacts: owners = [] } = told;
  const ofState = stateLawOf(code).likelyFacts?.({ ...year, owners });
  return withFederalExemptions({
    exemptionDependentCount: 0,
    ...ofState,
    ...told,
    ownerStateTaxFacts: ofState?.ownerStateTaxFacts ?? owners,
  });
}

/**
 * Adds a missing federal exemption count: the number of people who file and of their dependents.
 */
function withFederalExemptions(facts: StateHouseholdFacts): StateHouseholdFacts {
  const { federalExemptionCount, exemptionTaxpayerCount, exemptionDependentCount } = facts;
  if (
    federalExemptionCount?.known ||
    exemptionTaxpayerCount === undefined ||
    exemptionDependentCount === undefined
  ) {
    return facts;
  }
  const value = exemptionTaxpayerCount + exemptionDependentCount;
  return { ...facts, federalExemptionCount: { known: true, value } };
}

function ownersOf(rows: readonly RetirementDistributionFact[]): readonly OwnerStateTaxFacts[] {
  return Array.from(rowsByOwner(rows), ([ownerPersonId, [first]]) => ({
    ownerPersonId,
    ...(first?.recipientAgeKnown && { recipientAgeYears: first.recipientAgeYears }),
  }));
}

/**
 * Gives all recipients the same taxable part of their benefits, unless theirs is stated. The
 * federal return only tells it for the whole household.
 */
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
