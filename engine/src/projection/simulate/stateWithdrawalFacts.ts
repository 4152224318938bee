import { stateRetirementEventsFromAccountAmounts } from '../../ira/stateDistributionFacts.ts';
import type { RetirementDistributionFact } from '../../tax/retirementDistributionFacts.ts';
import type { RunState } from '../annualPass/runState.ts';
import { withAcceptedPensionBasis } from '../annualPass/taxes/yearTaxBase.ts';
import type { YearOfRun } from '../annualPass/yearFacts.ts';
import type { WithdrawalEffects } from './withdrawalEffects.ts';
import type { WithdrawalSource } from './withdrawalSources.ts';

/**
 * The facts that state taxes need about withdrawals from traditional and inherited Roth accounts.
 * Only the amounts depend on the withdrawal, so everything else is determined once for each
 * account.
 */
export class StateWithdrawalFacts {
  readonly #factByAccountId: ReadonlyMap<string, RetirementDistributionFact>;

  constructor(year: YearOfRun, state: RunState, sources: readonly WithdrawalSource[]) {
    const ids = sources
      .filter(({ kind }) => kind === 'traditional' || kind === 'inheritedRoth')
      .map(({ accountId }) => [accountId, 1] as const);
    const facts = stateRetirementEventsFromAccountAmounts(
      year.plan,
      year.year,
      new Map(ids),
      'voluntary',
    );
    this.#factByAccountId = new Map(
      withAcceptedPensionBasis(facts, state, year).map((fact) => [fact.accountId ?? '', fact]),
    );
  }

  factsOf(
    amounts: ArrayLike<number>,
    sources: readonly WithdrawalSource[],
    effects: WithdrawalEffects,
  ): RetirementDistributionFact[] {
    const facts: RetirementDistributionFact[] = [];
    for (const [place, source] of sources.entries()) {
      const taken = amounts[place] ?? 0;
      const fact = taken > 0 ? this.#factByAccountId.get(source.accountId) : undefined;
      if (fact === undefined) continue;
      const federallyIncludedAmount =
        source.kind === 'inheritedRoth'
          ? (effects.inheritedRoth.find(({ accountId }) => accountId === source.accountId)
              ?.ordinaryIncome ?? 0)
          : (effects.taxableByAccountId.get(source.accountId) ?? taken);
      facts.push({ ...fact, federallyIncludedAmount, grossDistribution: taken });
    }
    return facts;
  }
}
