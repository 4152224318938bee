import {
  type RuntimeDebit,
  type RuntimeOccurrence,
  runtimeOccurrenceKey,
} from '../journal/runtimeJournal.ts';

/**
 * What a payment takes out of an annuity that was bought in an IRA and still counts as part of it.
 */
export interface AnnuityContractDistribution {
  readonly annuityAccountId: string;
  readonly poolOwnerPersonId: string;
  readonly grossAmountPlanDollars: number;
  readonly contractValueAfter: number;
  readonly occurrence: RuntimeOccurrence;
  readonly application: Omit<RuntimeDebit, 'mutationOrdinal'>;
}

export interface IraAnnuityContract {
  readonly accountId: string;
  readonly ownerPersonId: string;
  readonly poolOwnerPersonId: string;
  readonly contractValue: number;
}

/**
 * Takes a payment out of an annuity's contract. An annuity may pay more than its contract still
 * holds, because it pays for life.
 */
export function annuityContractDistribution(
  { accountId, ownerPersonId, poolOwnerPersonId, contractValue }: IraAnnuityContract,
  payment: number,
): AnnuityContractDistribution {
  const producerOccurrenceKey = runtimeOccurrenceKey('annuityContractDistribution', accountId);
  const applied = Math.min(payment, contractValue);
  const contractValueAfter = contractValue - applied;
  return {
    annuityAccountId: accountId,
    poolOwnerPersonId,
    grossAmountPlanDollars: payment,
    contractValueAfter,
    occurrence: {
      producerOccurrenceKey,
      kind: 'annuityContractDistribution',
      grossAmountPlanDollars: payment,
      ownerPersonId,
      sourceAccountId: accountId,
      executionDate: null,
      executionSequence: null,
      movementAuthorityId: null,
    },
    application: {
      applicationKind: 'debit',
      producerOccurrenceKey,
      simulatorPhase: 'annuityContractDistribution',
      ownerPersonId,
      sourceAccountId: accountId,
      sourceBalanceBeforePlanDollars: contractValue,
      appliedAmountPlanDollars: applied,
      sourceBalanceAfterPlanDollars: contractValueAfter,
    },
  };
}
