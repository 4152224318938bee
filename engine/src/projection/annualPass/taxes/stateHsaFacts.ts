import { applyAcceptedHsaBasisToYearFacts } from '../../../tax/acceptedBasis.ts';
import {
  type HsaAccountYearFact,
  hsaAccountYearFactsForYear,
  type ProjectedHsaYear,
} from '../../../tax/hsaAndNjIraYearFacts.ts';
import type { RunState } from '../runState.ts';
import type { YearSavings } from '../savings/contributionReconciliation.ts';
import type { YearOfRun } from '../yearFacts.ts';
import type { YearTaxBase } from './yearTaxBase.ts';

export interface HsaWithdrawal {
  readonly accountId: string;
  readonly taken: number;
  readonly qualified: number;
  readonly nonQualified: number;
}

/** The year's health savings accounts, for states that tax them like any other account. */
export function stateHsaFacts(
  { facts, savings }: { readonly facts: YearOfRun; readonly savings: YearSavings },
  { acceptedStateHsaBasis }: RunState,
  { residenceState }: YearTaxBase,
  withdrawals: readonly HsaWithdrawal[],
): readonly HsaAccountYearFact[] | undefined {
  const { plan, year, primary } = facts;
  const projected = plan.accounts
    .filter(({ type }) => type === 'hsa')
    .map((account): ProjectedHsaYear => {
      const withdrawal = withdrawals.find(({ accountId }) => accountId === account.id);
      return {
        accountId: account.id,
        ownerPersonId: account.ownerPersonId ?? primary.id,
        federalHsaDeduction: savings.stateHsaContributions.get(account.id) ?? 0,
        ...(withdrawal && {
          grossDistributions: withdrawal.taken,
          qualifiedCashWithdrawals: withdrawal.qualified,
          nonqualifiedDistributionFederalAmount: withdrawal.nonQualified,
          nonqualifiedCashWithdrawals: withdrawal.nonQualified,
        }),
      };
    });
  const ofYear = hsaAccountYearFactsForYear(plan, year, residenceState, projected);
  return applyAcceptedHsaBasisToYearFacts(ofYear, residenceState, year, acceptedStateHsaBasis);
}
