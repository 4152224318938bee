// How much of an owner's traditional IRAs can be given to charity untaxed, by a Form 8606 that is
// filled in from the household's own records (`ownedIraYear.ts`). The program does not use it yet:
// a projection determines from its own balances how much of a gift is excluded from income.

import { deriveActionStructuralId } from '../../foundation/structuralIds.ts';
import {
  type AccountId,
  asUsdCents,
  type PersonId,
  type UsdCents,
} from '../../model/fieldKinds.ts';
import { repetitionGuard } from './basisEvidenceFields.ts';
import {
  type AnnualOwnedNonRothIraBasisEvidence,
  classifyOwnedNonRothIraAnnualWithdrawals,
  type OwnedNonRothIraYearInput,
} from './ownedIraYear.ts';

/**
 * The part of an owner's traditional IRAs that was not taxed before, and so can be given to charity
 * untaxed.
 */
export interface AnnualOwnedNonRothIraPoolCapacity {
  readonly predicate: 'annualOwnedNonRothIraPoolCapacity';
  readonly ownerPersonId: PersonId;
  readonly ownerWideNonRothIraPoolId: string;
  readonly taxYear: number;
  readonly scope: 'donorOwnedNonRothIras';
  readonly inheritedFromPersonId: null;
  readonly accountIds: readonly AccountId[];
  readonly form8606BaseDenominatorAmount: UsdCents;
  readonly basisNumeratorAmount: UsdCents;
  readonly form8606BaseEffectiveBasisAmount: UsdCents;
  readonly form8606BaseOtherwiseTaxableAmount: UsdCents;
  readonly completePoolEvidenceId: string;
  readonly annualBasisRecordEvidenceId: string;
  readonly annualBasisEvidenceId: string;
  readonly capacityEvidenceId: string;
}

export function buildAnnualOwnedNonRothIraPoolCapacity(
  input: OwnedNonRothIraYearInput,
): AnnualOwnedNonRothIraPoolCapacity {
  const { annualBasisEvidence: basis } = classifyOwnedNonRothIraAnnualWithdrawals(input);
  requireDistinctEvidenceIds(basis);
  const { accountIds, evidenceId: completePoolEvidenceId } = basis.completePoolEvidence;
  const denominator = basis.annualBasisDenominatorAmount;
  const effectiveBasis = asUsdCents(Math.min(basis.basisNumeratorAmount, denominator));
  const capacity = {
    ownerPersonId: basis.ownerPersonId,
    ownerWideNonRothIraPoolId: basis.ownerWideNonRothIraPoolId,
    taxYear: basis.taxYear,
    scope: 'donorOwnedNonRothIras',
    inheritedFromPersonId: null,
    accountIds,
    form8606BaseDenominatorAmount: denominator,
    basisNumeratorAmount: basis.basisNumeratorAmount,
    form8606BaseEffectiveBasisAmount: effectiveBasis,
    form8606BaseOtherwiseTaxableAmount: asUsdCents(denominator - effectiveBasis),
    completePoolEvidenceId,
    annualBasisRecordEvidenceId: basis.annualBasisRecordEvidenceId,
    annualBasisEvidenceId: basis.basisEvidenceId,
  } as const;
  return Object.freeze({
    predicate: 'annualOwnedNonRothIraPoolCapacity',
    ...capacity,
    capacityEvidenceId: deriveActionStructuralId(
      'annual-owned-non-roth-ira-pool-capacity',
      Object.values(capacity),
    ),
  });
}

/** Throws if two pieces of evidence have the same id, because one piece cannot prove two things. */
export function requireDistinctEvidenceIds(basis: AnnualOwnedNonRothIraBasisEvidence): void {
  const refuseRepeated = repetitionGuard(
    'Annual IRA pool evidence IDs must be unique across evidence roles',
  );
  refuseRepeated(basis.completePoolEvidence.evidenceId);
  refuseRepeated(basis.annualBasisRecordEvidenceId);
  for (const member of basis.poolMembers) {
    refuseRepeated(member.iraClassificationEvidenceId);
    refuseRepeated(member.accountOwnershipEvidenceId);
  }
}
