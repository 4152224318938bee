import type { PositiveUsdCents } from '#engine/model/fieldKinds.ts';
import type { Person, Plan, QcdCharityDesignation } from '#engine/model/plan.ts';
import { positiveDollarsToCents } from './exactCents.ts';
import {
  exactDateForYear,
  exactExecutionSequence,
  executionSlotAlreadyUsed,
} from './manualIntent.ts';
import { retirementActionManualPersonSupportIssue } from './manualSupport.ts';
import {
  mintQcdCharityDesignationId,
  type QcdCharityClaim,
  qcdCharityDesignationIdConflict,
} from './qcdCharityId.ts';
import { exactActionYear, QCD_CHARITY_ATTESTATIONS, type QcdAuthoringDraft } from './qcdDraft.ts';
import { qcdSourceSupportIssue } from './qcdSources.ts';
import { type ChoiceWords, soleChoice } from './soleChoice.ts';

/** A gift as it was entered, before it has an id. */
interface QcdIntent extends QcdCharityClaim {
  readonly kind: 'qcd';
  readonly requestedAmount: PositiveUsdCents;
  readonly provenance: { readonly source: 'manual' };
  readonly sourceAllocation: {
    readonly sourceAccountId: string;
    readonly requestedAmount: PositiveUsdCents;
  };
  readonly charity: QcdCharityDesignation;
}

type QcdIntentResult =
  | { readonly ok: true; readonly intent: QcdIntent }
  | { readonly ok: false; readonly issues: readonly string[] };

/** The gift that a draft describes, or what is missing or wrong, in the order of the form. */
export function buildQcdAuthoringIntent(draft: QcdAuthoringDraft, plan: Plan): QcdIntentResult {
  const issues: string[] = [];
  const year = exactActionYear(draft.year);
  if (year === null) issues.push("Enter the gift's tax year as a four-digit year.");
  const donor = donorOf(draft, plan, year, issues);
  checkSource(draft, plan, donor, year, issues);
  const requestedAmount = positiveDollarsToCents(draft.giftAmountDollars);
  if (requestedAmount === null) {
    issues.push('Enter the gift amount as an exact dollars-and-cents figure above $0.00.');
  }
  const day = dayOf(draft, plan, year, issues);
  const charity = charityOf(draft, issues);
  const claim = donor && day && { donorPersonId: donor.id, ...day };
  const conflict = claim && qcdCharityDesignationIdConflict(plan, claim);
  if (conflict) issues.push(conflict);
  if (issues.length > 0 || !requestedAmount || !charity || !claim) return { ok: false, issues };
  return {
    ok: true,
    intent: {
      kind: 'qcd',
      ...claim,
      requestedAmount,
      provenance: { source: 'manual' },
      sourceAllocation: { sourceAccountId: draft.sourceAccountId, requestedAmount },
      charity: { designationId: mintQcdCharityDesignationId(claim), ...charity },
    },
  };
}

const DONOR_WORDS: ChoiceWords = {
  unchosen: 'Choose the donor for this gift.',
  gone: 'The selected donor is no longer available in this Plan. Choose a current household member.',
  repeated: 'The selected donor ID is duplicated in this Plan. Choose a unique household member.',
};

function donorOf(
  { donorPersonId }: QcdAuthoringDraft,
  { household }: Plan,
  year: number | null,
  issues: string[],
): Person | null {
  const donor = soleChoice(household.people, donorPersonId, DONOR_WORDS, issues);
  const issue =
    donor && year !== null ? retirementActionManualPersonSupportIssue(donor, year) : null;
  if (issue !== null) issues.push(issue);
  return donor;
}

const SOURCE_WORDS: ChoiceWords = {
  unchosen: 'Choose the source IRA for this gift.',
  gone: 'The selected source IRA is no longer available in this Plan. Choose the source IRA again.',
  repeated:
    'The selected source IRA ID is duplicated in this Plan. Choose a unique source account.',
};

function checkSource(
  { sourceAccountId }: QcdAuthoringDraft,
  plan: Plan,
  donor: Person | null,
  year: number | null,
  issues: string[],
): void {
  const source = soleChoice(plan.accounts, sourceAccountId, SOURCE_WORDS, issues);
  if (source === null || donor === null || year === null) return;
  const exclusion = qcdSourceSupportIssue(plan, source, donor.id, year);
  if (exclusion !== null) issues.push(exclusion.message);
}

function dayOf(
  { executionDate, executionSequence: typed }: QcdAuthoringDraft,
  { strategies }: Plan,
  year: number | null,
  issues: string[],
): Omit<QcdCharityClaim, 'donorPersonId'> | null {
  const isDated = year !== null && exactDateForYear(executionDate, year);
  if (year === null) issues.push("Choose the gift date once the gift's tax year is entered.");
  else if (!isDated) issues.push(`Choose a valid gift date in ${year}.`);
  const executionSequence = exactExecutionSequence(typed);
  if (executionSequence === null) issues.push('Enter a positive whole-number execution sequence.');
  if (!isDated || executionSequence === null) return null;
  // A new gift has no id yet, so no action of the plan is left out of the comparison.
  if (
    executionSlotAlreadyUsed('', strategies.retirementActions, executionDate, executionSequence)
  ) {
    issues.push(
      'Another retirement action already uses this execution date and sequence. Choose an unused sequence.',
    );
  }
  return { year, executionDate, executionSequence };
}

function charityOf(
  draft: QcdAuthoringDraft,
  issues: string[],
): Omit<QcdCharityDesignation, 'designationId'> | null {
  const { designationKind } = draft;
  const name = draft.charityName.trim();
  if (name === '') issues.push("Enter the charity's name.");
  if (designationKind === '') issues.push('Choose the charity type.');
  for (const { key, label } of QCD_CHARITY_ATTESTATIONS) {
    if (!draft[key]) issues.push(`Confirm this statement before saving: ${label}`);
  }
  if (designationKind === '') return null;
  return {
    name,
    designationKind,
    directFromCustodianAttested: draft.directFromCustodianAttested,
    eligibleOrganizationAttested: draft.eligibleOrganizationAttested,
    notDonorAdvisedFundOrSupportingOrganizationAttested:
      draft.notDonorAdvisedFundOrSupportingOrganizationAttested,
    notSplitInterestEntityAttested: draft.notSplitInterestEntityAttested,
    entireDistributionOtherwiseDeductibleAttested:
      draft.entireDistributionOtherwiseDeductibleAttested,
  };
}
