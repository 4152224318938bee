/*
 * Splits what leaves a taxable account into returned cost and gain or loss, and labels the result
 * with ids derived from the facts behind it. Nothing is stored here: the caller passes the
 * account's value and its remaining cost just before the withdrawal, and must lower that cost by
 * the recovered part before the next one. The snapshot supplies the owner, to whom the income is
 * attributed, and the tax unit.
 */
import { deriveActionStructuralId } from '../../foundation/structuralIds.ts';
import { exactCentProRataNearestHalfUp } from '../../model/exactCents.ts';
import { asUsdCents, type UsdCents } from '../../model/fieldKinds.ts';
import type { ConversionFundingTaxUnitEvidence } from '../linkedWithdrawals/conversionTaxFunding.ts';

/** A taxable account's opening cost basis, owner and tax unit. */
export interface TaxableAccountSnapshot {
  readonly accountId: string;
  readonly openingCostBasis: UsdCents;
  readonly ownership: {
    readonly ownerPersonId: string;
    readonly accountOwnershipEvidenceId: string;
    readonly attributionEvidenceId: string;
  };
  readonly taxUnit: ConversionFundingTaxUnitEvidence;
}

/**
 * `executedAmount` must not exceed the account's value, and that value must be above zero, because
 * the split divides by it.
 */
export interface TaxableWithdrawal {
  readonly actionId: string;
  readonly allocationId: string;
  readonly evaluationDate: string;
  readonly executedAmount: UsdCents;
  /** The account's value just before the withdrawal. */
  readonly preExecutionFairMarketValue: UsdCents;
  /**
   * Shrinks as withdrawals recover cost, whereas `snapshot.openingCostBasis` stays at the opening
   * figure.
   */
  readonly remainingCostBasisBeforeExecution: UsdCents;
  readonly snapshot: TaxableAccountSnapshot;
}

/** How much of a withdrawal returns the owner's own money, and how much was gained or lost. */
export interface TaxableBasisEvidence {
  readonly method: 'planningAggregateBasisRatio';
  readonly preExecutionFairMarketValue: UsdCents;
  readonly remainingCostBasisBeforeExecution: UsdCents;
  readonly executedAmount: UsdCents;
  /**
   * Greater than `executedAmount` if the account is worth less than its cost.
   */
  readonly basisRecoveredAmount: UsdCents;
  /** Negative for a loss. */
  readonly realizedCapitalGainOrLossAmount: number;
  readonly basisEvidenceId: string;
  readonly taxAttributionEvidenceId: string;
  readonly incomeRecipientPersonId: string;
  readonly taxUnitId: string;
}

/**
 * Splits a withdrawal into cost basis and gain or loss, in the same proportion as the whole
 * account.
 */
export function classifyIndividuallyOwnedTaxableWithdrawal({
  actionId,
  allocationId,
  evaluationDate,
  executedAmount,
  preExecutionFairMarketValue,
  remainingCostBasisBeforeExecution,
  snapshot: { accountId, ownership, taxUnit },
}: TaxableWithdrawal): TaxableBasisEvidence {
  // If 500 of 1000 cents are taken while 600 of cost remain, 500 × 600 / 1000 = 300 are cost and
  // 200 are gain. If 1500 of cost remain, 750 are cost, which leaves -250, a loss.
  const recovered = exactCentProRataNearestHalfUp(
    BigInt(executedAmount),
    BigInt(remainingCostBasisBeforeExecution),
    BigInt(preExecutionFairMarketValue),
  );
  const basisRecoveredAmount = asUsdCents(Number(recovered));
  const { ownerPersonId, accountOwnershipEvidenceId, attributionEvidenceId } = ownership;
  const basisEvidenceId = deriveActionStructuralId('taxable-basis', [
    actionId,
    allocationId,
    accountId,
    ownerPersonId,
    evaluationDate,
    executedAmount,
    preExecutionFairMarketValue,
    remainingCostBasisBeforeExecution,
    accountOwnershipEvidenceId,
    attributionEvidenceId,
    taxUnit.taxUnitId,
    taxUnit.taxUnitMemberPersonIds,
    taxUnit.federalFilingStatus,
    taxUnit.stateFilingStatusId,
    taxUnit.taxUnitEvidenceId,
  ]);
  // The gain is the remainder, not a second rounded share, so that cost and gain add up to
  // `executedAmount` exactly.
  return {
    method: 'planningAggregateBasisRatio',
    preExecutionFairMarketValue,
    remainingCostBasisBeforeExecution,
    executedAmount,
    basisRecoveredAmount,
    realizedCapitalGainOrLossAmount: executedAmount - basisRecoveredAmount,
    basisEvidenceId,
    taxAttributionEvidenceId: deriveActionStructuralId('taxable-tax-attribution', [
      basisEvidenceId,
      allocationId,
      accountId,
      evaluationDate,
      taxUnit.taxYear,
    ]),
    incomeRecipientPersonId: ownerPersonId,
    taxUnitId: taxUnit.taxUnitId,
  };
}
