import type { QcdCharityDesignation } from '#engine/model/plan.ts';
import type { Option } from '../../kit/option.ts';

/** The statements about charity and payment that the user confirms. All of them must be true. */
export const QCD_CHARITY_ATTESTATIONS = [
  {
    key: 'directFromCustodianAttested',
    label:
      'My IRA custodian will pay the charity directly. The money will not pass through my hands.',
  },
  {
    key: 'eligibleOrganizationAttested',
    label: 'The recipient is a charity that can accept tax-deductible gifts.',
  },
  {
    key: 'notDonorAdvisedFundOrSupportingOrganizationAttested',
    label: 'The recipient is not a donor-advised fund and not a supporting organization.',
  },
  {
    key: 'notSplitInterestEntityAttested',
    label: 'The recipient is not a charitable remainder trust and not a charitable gift annuity.',
  },
  {
    key: 'entireDistributionOtherwiseDeductibleAttested',
    label:
      'I will get nothing back for this gift, and the whole amount would be deductible if I itemized.',
  },
] as const;

type DesignationKind = QcdCharityDesignation['designationKind'];

/** Every kind of recipient. If the projection does not model the chosen one, its result says so. */
export const QCD_DESIGNATION_KIND_OPTIONS: readonly Option<DesignationKind>[] = [
  { value: 'eligiblePublicCharity', label: 'Public charity' },
  { value: 'donorAdvisedFund', label: 'Donor-advised fund' },
  { value: 'supportingOrganization', label: 'Supporting organization' },
  { value: 'splitInterestEntity', label: 'Charitable remainder trust or gift annuity' },
  { value: 'unknown', label: 'Not sure' },
];

/** A gift as far as it was entered. An empty text stands for no answer. */
export interface QcdAuthoringDraft
  extends Record<(typeof QCD_CHARITY_ATTESTATIONS)[number]['key'], boolean> {
  /** As it was typed. The same applies to `executionSequence`. */
  readonly year: string;
  readonly donorPersonId: string;
  readonly sourceAccountId: string;
  readonly giftAmountDollars: number | null;
  readonly executionDate: string;
  readonly executionSequence: string;
  readonly charityName: string;
  readonly designationKind: DesignationKind | '';
}

export function emptyQcdAuthoringDraft(year: number): QcdAuthoringDraft {
  return {
    year: String(year),
    donorPersonId: '',
    sourceAccountId: '',
    giftAmountDollars: null,
    executionDate: '',
    executionSequence: '',
    charityName: '',
    designationKind: '',
    directFromCustodianAttested: false,
    eligibleOrganizationAttested: false,
    notDonorAdvisedFundOrSupportingOrganizationAttested: false,
    notSplitInterestEntityAttested: false,
    entireDistributionOtherwiseDeductibleAttested: false,
  };
}

export function exactActionYear(text: string): number | null {
  return /^[0-9]{4}$/.test(text) ? Number(text) : null;
}
