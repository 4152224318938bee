import { addAmount } from '../../../foundation/addAmount.ts';
import { splitIraDistribution } from '../../../ira/basis/iraProRata.ts';
import type { AnnuityContractDistribution } from '../../../socialSecurity/annuityContractDistribution.ts';
import type { AssumedCharacter } from '../assumedCharacter.ts';
import type { PassCapture } from '../passCapture.ts';
import type { PassState } from '../passState.ts';
import type { ForcedDistributions } from './forcedDistributions.ts';

/** Payments of annuities that an IRA paid for return the same share of after-tax money as the IRA. */
export function characterizeAnnuityContractPayments(
  payments: readonly AnnuityContractDistribution[],
  state: PassState,
  forced: ForcedDistributions,
  character: AssumedCharacter,
  capture: PassCapture | null,
): void {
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
    forced.annuityPaymentNontaxable += basisReturn;
    addAmount(forced.annuityStateBasisReturnByAccount, payment.annuityAccountId, basisReturn);
    if (capture) {
      addAmount(capture.annuityBasisReturnByAccountId, payment.annuityAccountId, basisReturn);
    }
  }
}
