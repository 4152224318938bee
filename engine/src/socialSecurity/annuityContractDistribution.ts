/** The key under which a movement of retirement money is recorded, from its kind and the ids that name it. */
export type RuntimeOccurrenceKey = (
  kind: 'annuityContractDistribution' | 'rolloverInflow',
  ...ids: string[]
) => string;

/** What a payment takes out of an annuity that was bought in an IRA and still counts as part of it. */
export interface AnnuityContractDistribution {
  readonly annuityAccountId: string;
  readonly poolOwnerPersonId: string;
  readonly grossAmountPlanDollars: number;
  readonly contractValueAfter: number;
  readonly occurrence: {
    readonly producerOccurrenceKey: string;
    readonly kind: 'annuityContractDistribution';
    readonly grossAmountPlanDollars: number;
    readonly ownerPersonId: string;
    readonly sourceAccountId: string;
    readonly executionDate: null;
    readonly executionSequence: null;
    readonly movementAuthorityId: null;
  };
  readonly application: {
    readonly applicationKind: 'debit';
    readonly producerOccurrenceKey: string;
    readonly simulatorPhase: 'annuityContractDistribution';
    readonly ownerPersonId: string;
    readonly sourceAccountId: string;
    readonly sourceBalanceBeforePlanDollars: number;
    readonly appliedAmountPlanDollars: number;
    readonly sourceBalanceAfterPlanDollars: number;
  };
}

export interface IraAnnuityContract {
  readonly accountId: string;
  readonly ownerPersonId: string;
  readonly poolOwnerPersonId: string;
  readonly contractValue: number;
}

/** An annuity may pay more than its contract still holds: it pays for life. */
export function annuityContractDistribution(
  { accountId, ownerPersonId, poolOwnerPersonId, contractValue }: IraAnnuityContract,
  payment: number,
  runtimeOccurrenceKey: RuntimeOccurrenceKey,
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
