/*
 * Builds a completed HSA year for tests, in which a case overrides just the facts it is about. The
 * contributions are 3,000 deducted plus 1,000 from the employer, and the 600 are 100 + 200 + 300.
 */
import type { HsaAccountYearFact } from '../../hsaAndNjIraYearFacts.ts';
import { knownAmount } from '../../knownMoney.ts';

/**
 * A year of an account with contributions of 4,000, earnings and gains of 600, and no withdrawal.
 */
export function hsaAccount(facts: Partial<HsaAccountYearFact> = {}): HsaAccountYearFact {
  // A known zero rather than an absent fact, so a case about unknown amounts has to override it.
  const none = knownAmount(0);
  return {
    accountId: 'hsa',
    ownerPersonId: 'ann',
    federalHsaDeduction: knownAmount(3_000),
    employerContributionExcludedFederally: knownAmount(1_000),
    employerContributionAlreadyInStateWages: none,
    interest: knownAmount(100),
    dividends: knownAmount(200),
    realizedGains: knownAmount(300),
    unrealizedAppreciation: none,
    qualifiedCashWithdrawals: none,
    nonqualifiedCashWithdrawals: none,
    nonqualifiedDistributionFederalAmount: none,
    stateBasisBeforeYear: none,
    annualActivityComplete: true,
    ...facts,
  };
}
