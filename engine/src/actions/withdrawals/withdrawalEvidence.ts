import { deriveActionStructuralId } from '../../foundation/structuralIds.ts';
import type { ActionExecutionDisposition } from '../../model/actionDisposition.ts';
import type { EquityCompAccount } from '../../model/balanceAccounts.ts';
import type { UsdCents } from '../../model/fieldKinds.ts';
import type { ActionRecord, AllocationRecord } from '../publication/actionRecord.ts';
import type { TaxableBasisEvidence } from './taxableWithdrawalBasis.ts';

/**
 * The outcome of a planned withdrawal, and how each cent of it is taxed. Can also be the refusal of
 * another kind of action.
 */
export interface OrdinaryWithdrawalEvidence extends ActionRecord {
  readonly disposition: ActionExecutionDisposition;
  readonly allocations: readonly WithdrawnAllocation[];
  /** Empty, like `penaltyCoverage`, if nothing moved. */
  readonly taxCharacter: readonly WithdrawalCharacter[];
  readonly penaltyCoverage: readonly PenaltyCoverage[];
}

export interface WithdrawnAllocation extends AllocationRecord {
  /** Null, like `balanceAfter`, if the account's balance is unknown. */
  readonly balanceBefore: UsdCents | null;
  readonly balanceAfter: UsdCents | null;
}

export type WithdrawalSourceClass = 'cash' | 'equityCompensation' | 'taxable';

interface OfAllocation {
  readonly actionId: string;
  readonly allocationId: string;
  readonly sourceAccountId: string;
  readonly sourceClass: WithdrawalSourceClass;
}

export interface WithdrawalCharacter extends OfAllocation {
  readonly kind: 'cashPrincipal' | 'ordinaryIncome' | 'basisReturn' | 'capitalGain' | 'capitalLoss';
  readonly amount: UsdCents;
  /** The record that proves how the amount is taxed. Null for cash, which needs none. */
  readonly evidenceId: string | null;
}

/**
 * Evidence that no penalty for early withdrawal applies, because the source is no retirement
 * account.
 */
export interface PenaltyCoverage extends OfAllocation {
  readonly coverageEvidenceId: string;
  readonly applicability: 'notApplicable';
  readonly reason: 'nonRetirementSource';
  readonly executedAmount: UsdCents;
  /** Only for a taxable account that was not empty. */
  readonly basisEvidence?: TaxableBasisEvidence;
}

const COVERAGE_PREFIXES: Readonly<Record<WithdrawalSourceClass, string>> = {
  cash: 'cash-penalty-coverage',
  equityCompensation: 'equity-compensation-penalty-coverage',
  taxable: 'taxable-penalty-coverage',
};

export function nonRetirementCoverageEvidenceId(
  actionId: string,
  allocationId: string,
  sourceClass: WithdrawalSourceClass,
): string {
  return deriveActionStructuralId(COVERAGE_PREFIXES[sourceClass], [actionId, allocationId]);
}

/** The id of the evidence that a withdrawal of an employer's shares is ordinary income. */
export function equityCompensationEvidenceId(
  { id, vestingMode, vestDate }: EquityCompAccount,
  personId: string,
  { actionId, allocationId }: Pick<OfAllocation, 'actionId' | 'allocationId'>,
  date: string,
  executedAmount: UsdCents,
): string {
  const vesting = deriveActionStructuralId('equity-compensation-vesting', [
    id,
    vestingMode,
    vestDate,
  ]);
  return deriveActionStructuralId('equity-compensation-character', [
    actionId,
    allocationId,
    id,
    personId,
    date,
    vesting,
    executedAmount,
  ]);
}
