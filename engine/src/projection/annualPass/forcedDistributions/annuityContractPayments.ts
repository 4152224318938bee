import { addAmount } from '../../../foundation/addAmount.ts';
import type { AnnuityContractDistribution } from '../../../income/annuityContractDistribution.ts';
import { splitIraDistribution } from '../../../ira/basis/iraProRata.ts';
import type { AssumedCharacter } from '../assumedCharacter.ts';
import type { PassCapture } from '../passCapture.ts';
import type { PassState } from '../passState.ts';

/** The after-tax money in payments of annuities that were bought with money from an IRA. */
export interface AnnuityBasisReturns {
  readonly total: number;
  readonly byAccount: ReadonlyMap<string, number>;
}

/**
 * Determines how annuities that were bought with money from an IRA are taxed: their payments
 * contain the same share of after-tax money as distributions of the IRA.
 */
export function characterizeAnnuityContractPayments(
  payments: readonly AnnuityContractDistribution[],
  state: PassState,
  character: AssumedCharacter,
  capture: PassCapture | null,
): AnnuityBasisReturns {
  let total = 0;
  const byAccount = new Map<string, number>();
  for (const payment of payments) {
    const { poolOwnerPersonId: ownerPersonId, grossAmountPlanDollars: gross } = payment;
    const pool = state.iraProRata.get(ownerPersonId);
    if (pool === undefined) {
      character.noteTaxable(ownerPersonId, gross, 'annuityPayments');
      continue;
    }
    const { producerOccurrenceKey } = payment.occurrence;
    const application = state.retirementRuntimeApplications.find(
      (row) => row.producerOccurrenceKey === producerOccurrenceKey,
    );
    const assumed = character.resolve(
      {
        ownerPersonId,
        calculationScope: 'form8606Line7Distributions',
        producerOccurrenceKey,
        occurrenceKind: 'annuityContractDistribution',
        sourceAccountId: payment.annuityAccountId,
        mutationOrdinal: application?.mutationOrdinal ?? 0,
      },
      gross,
      pool.basis,
    );
    if (assumed) character.noteTaxable(ownerPersonId, assumed.ordinaryIncome, 'annuityPayments');
    const basisReturn = assumed?.basisReturn ?? splitIraDistribution(pool, gross).nontaxable;
    state.iraProRata.set(ownerPersonId, { ...pool, basis: Math.max(0, pool.basis - basisReturn) });
    total += basisReturn;
    addAmount(byAccount, payment.annuityAccountId, basisReturn);
    if (capture) {
      addAmount(capture.annuityBasisReturnByAccountId, payment.annuityAccountId, basisReturn);
    }
  }
  return { total, byAccount };
}
