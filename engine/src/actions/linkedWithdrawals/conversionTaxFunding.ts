import { deriveActionStructuralId } from '../../foundation/structuralIds.ts';
import { exactSum, requireCents } from '../../ira/basis/basisEvidenceFields.ts';
import { exactCentLargestRemainderSlices } from '../../model/exactCents.ts';
import { asUsdCents, type UsdCents } from '../../model/fieldKinds.ts';
import type { FilingStatus } from '../../tax/filingStatus.ts';
import { type ExactCentAmount, liabilityIncrease, nearestCent } from './annualLiability.ts';
import type { LiabilityRun } from './liabilityRun.ts';

/** Who files a year's federal return together. */
export interface ConversionFundingTaxUnitEvidence {
  readonly taxUnitId: string;
  readonly taxYear: number;
  readonly federalFilingStatus: FilingStatus;
  readonly stateFilingStatusId: string;
  readonly taxUnitEvidenceId: string;
  readonly taxUnitMemberPersonIds: readonly string[];
}

/**
 * A linked conversion, its weight when the year's tax is divided, and the amount that its
 * withdrawal paid.
 */
export interface FundedConversion {
  readonly conversionActionId: string;
  readonly conversionPersonId: string;
  /** The taxable part of what was converted. */
  readonly allocationWeight: UsdCents;
  readonly fundedAmount: UsdCents;
}

/** Whether a withdrawal paid to the cent what its conversion costs in taxes. */
export interface ConversionTaxFundingEvidence extends FundedConversion {
  readonly annualGroupId: string;
  readonly taxUnit: ConversionFundingTaxUnitEvidence;
  readonly baselineAnnualTaxLiabilityEvidenceId: string;
  readonly candidateAnnualTaxLiabilityEvidenceId: string;
  readonly baselineAnnualTaxLiability: ExactCentAmount;
  readonly candidateAnnualTaxLiability: ExactCentAmount;
  /**
   * The tax that all linked conversions of the year cause together, before it is rounded to
   * `annualGroupRequiredFundingAmount`.
   */
  readonly unquantizedAnnualGroupRequiredFundingAmount: ExactCentAmount;
  readonly annualGroupRequiredFundingAmount: UsdCents;
  readonly annualGroupFundedAmount: UsdCents;
  readonly currencyMinorUnit: 0.01;
  readonly liabilityQuantization: 'nearestCentHalfUp';
  /** From 1, in the order in which the conversions run. */
  readonly allocationOrder: number;
  readonly requiredFundingAmount: UsdCents;
  readonly evaluation: 'satisfied' | 'mismatch';
  readonly fundingEquality: 'exactCentQuantized' | 'notEqual';
  readonly fundedAmountDifference: number;
  readonly annualGroupFundedAmountDifference: number;
  readonly mismatchKind?: 'memberAndGroup' | 'memberOnly' | 'groupOnly';
}

export type ConversionTaxFunding =
  | { readonly ok: true; readonly members: readonly ConversionTaxFundingEvidence[] }
  | { readonly ok: false; readonly issues: readonly string[] };

/**
 * Determines how much of a year's tax each linked conversion causes. Their common tax is divided in
 * proportion to the taxable part of each.
 */
export function buildConversionTaxFundingAnnualGroupEvidence(
  taxUnit: ConversionFundingTaxUnitEvidence,
  baseline: LiabilityRun,
  candidate: LiabilityRun,
  members: readonly FundedConversion[],
): ConversionTaxFunding {
  const unquantized = liabilityIncrease(baseline.liability, candidate.liability);
  const required = nearestCent(unquantized);
  const weights = members.map(({ allocationWeight }) => BigInt(allocationWeight));
  const issues = members.flatMap(({ conversionPersonId }, place) =>
    taxUnit.taxUnitMemberPersonIds.includes(conversionPersonId)
      ? []
      : `members.${place}.conversionPersonId: The converting person must be a member of the named tax unit`,
  );
  if (required > 0 && weights.every((weight) => weight === 0n)) {
    issues.push(
      'members: A positive group requirement cannot be allocated across zero total weight',
    );
  }
  if (issues.length > 0) return { ok: false, issues };

  const funded = exactSum(members.map(({ fundedAmount }) => fundedAmount));
  const groupFunded = requireCents(funded, 'The funding of a year');
  const groupDifference = groupFunded - required;
  const shares = exactCentLargestRemainderSlices(BigInt(required), weights);
  const group = {
    annualGroupId: deriveActionStructuralId('conversion-tax-funding-annual-group', [
      taxUnit.taxUnitId,
      taxUnit.taxYear,
    ]),
    taxUnit,
    baselineAnnualTaxLiabilityEvidenceId: baseline.identity.annualTaxLiabilityEvidenceId,
    candidateAnnualTaxLiabilityEvidenceId: candidate.identity.annualTaxLiabilityEvidenceId,
    baselineAnnualTaxLiability: baseline.liability,
    candidateAnnualTaxLiability: candidate.liability,
    unquantizedAnnualGroupRequiredFundingAmount: unquantized,
    annualGroupRequiredFundingAmount: required,
    annualGroupFundedAmount: groupFunded,
    annualGroupFundedAmountDifference: groupDifference,
    currencyMinorUnit: 0.01,
    liabilityQuantization: 'nearestCentHalfUp',
  } as const;
  return {
    ok: true,
    members: members.map((member, place) => {
      const requiredFundingAmount = asUsdCents(Number(shares[place]));
      const difference = member.fundedAmount - requiredFundingAmount;
      const mismatchKind = mismatchKindFor(difference, groupDifference);
      return {
        ...group,
        ...member,
        allocationOrder: place + 1,
        requiredFundingAmount,
        fundedAmountDifference: difference,
        ...(mismatchKind === null
          ? { evaluation: 'satisfied', fundingEquality: 'exactCentQuantized' }
          : { evaluation: 'mismatch', fundingEquality: 'notEqual', mismatchKind }),
      };
    }),
  };
}

/**
 * Says which sums differ from the tax: the conversion's own withdrawal, the withdrawals of all
 * linked conversions of the year, or both. Null if neither does.
 */
function mismatchKindFor(
  memberDifference: number,
  groupDifference: number,
): NonNullable<ConversionTaxFundingEvidence['mismatchKind']> | null {
  if (memberDifference === 0) return groupDifference === 0 ? null : 'groupOnly';
  return groupDifference === 0 ? 'memberOnly' : 'memberAndGroup';
}
