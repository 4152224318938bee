import { addAmount } from '../../foundation/addAmount.ts';
import { splitIraDistribution } from '../../ira/basis/iraProRata.ts';
import {
  applyConversionPrincipalDebt,
  assumedSeedConsequentialSpill,
  ROTH_QUALIFIED_AGE,
} from '../../ira/basis/rothOrdering.ts';
import { isRothIraPoolKey } from '../../ira/basis/rothPoolKey.ts';
import type { AssumedCharacter } from '../annualPass/assumedCharacter.ts';
import { debitAccount, debitOwnedIra } from '../annualPass/forcedDistributions/forcedDebits.ts';
import { equityBasisAfter } from '../annualPass/ledger/equityBasisAfter.ts';
import type { PassState } from '../annualPass/passState.ts';
import type { YearOfRun } from '../annualPass/yearFacts.ts';
import type { RothPoolWithdrawal, WithdrawalEffects } from './withdrawalEffects.ts';
import type { WithdrawalSource } from './withdrawalSources.ts';
import type { FundingEvaluation } from './yearFunding.ts';

const KIND = 'legacyNeedBasedWithdrawal';

/** Takes the accepted withdrawals out of their accounts. */
export function withdrawFromAccounts(
  year: YearOfRun,
  state: PassState,
  sources: readonly WithdrawalSource[],
  { withdrawalPlan }: FundingEvaluation,
): void {
  for (const [place, row] of year.annualIdKeyedBalances.entries()) {
    const { id, type } = row.account;
    const taken = withdrawalPlan.byAccountId.get(id) ?? 0;
    if (taken <= 0) continue;
    const source = sources[place];
    if (source?.kind === 'traditional' && source.isAggregatedIra) {
      debitOwnedIra(state, row, taken, KIND, KIND);
    } else if (source?.kind === 'traditional') {
      debitAccount(state, row, taken, KIND);
    } else if (type === 'taxable') {
      const sale = withdrawalPlan.taxableSales.get(id);
      if (sale === undefined) throw new Error('Planned taxable sale disappeared before commit');
      row.balance -= taken;
      row.costBasis = sale.remainingCostBasis;
    } else {
      if (type === 'equityComp') row.costBasis = equityBasisAfter(row, taken);
      row.balance -= taken;
    }
  }
}

/** Carries the after-tax money that is left in owners' IRAs into the next year. */
export function carryIraBasis(
  state: PassState,
  sources: readonly WithdrawalSource[],
  { withdrawalPlan, effects }: FundingEvaluation,
  character: AssumedCharacter,
): void {
  const takenByOwner = new Map<string, number>();
  for (const source of sources) {
    if (source.kind !== 'traditional' || !source.isAggregatedIra) continue;
    const taken = withdrawalPlan.byAccountId.get(source.accountId) ?? 0;
    if (taken <= 0) continue;
    addAmount(takenByOwner, source.ownerId, taken);
    const taxable = effects.taxableByAccountId.get(source.accountId) ?? taken;
    character.noteTaxable(source.ownerId, taxable, 'distributions');
  }
  for (const [ownerId, pool] of state.iraProRata) {
    const { next } = splitIraDistribution(pool, takenByOwner.get(ownerId) ?? 0);
    state.iraBasisByOwner.set(ownerId, next.basis);
  }
}

/**
 * Withdrawn amounts that would be taxed or penalized differently without the contributions that are
 * only assumed, because the plan does not state them. Those from Roth IRAs are added up by owner,
 * those from employers' Roth accounts by account.
 */
export interface AssumedRothBasisTotals {
  readonly byOwner: Map<string, number>;
  readonly byEmployerAccount: Map<string, number>;
}

/**
 * Updates each Roth pool after its withdrawals. Returns the amounts that would be taxed or
 * penalized differently if the assumed contributions had never been made.
 */
export function carryRothBasis(
  state: PassState,
  year: number,
  { roth }: WithdrawalEffects,
): AssumedRothBasisTotals {
  const totals: AssumedRothBasisTotals = { byOwner: new Map(), byEmployerAccount: new Map() };
  for (const withdrawal of roth) {
    const { poolKey, split } = withdrawal;
    const spill = consequentialSpill(state, year, withdrawal);
    if (spill > 0) {
      const id = poolKey.slice(poolKey.indexOf(':') + 1);
      addAmount(isRothIraPoolKey(poolKey) ? totals.byOwner : totals.byEmployerAccount, id, spill);
    }
    state.rothBasis.set(poolKey, split.next);
  }
  return totals;
}

/**
 * How much of a withdrawal would be taxed or penalized differently if the assumed contributions had
 * never been made. In that case, more converted money would be used up;
 * `rothCounterfactualFreeCoverConsumed` carries this difference into later years.
 */
function consequentialSpill(
  state: PassState,
  year: number,
  { poolKey, ownerAgeAttained, taken, split }: RothPoolWithdrawal,
): number {
  const pool = state.rothBasis.get(poolKey);
  if (pool === undefined) return 0;
  const assumed = state.rothAssumedContributionRemaining.get(poolKey) ?? 0;
  const stated = Math.max(0, pool.contributionBasis - assumed);
  const fromAssumed = assumed > 0 ? Math.max(0, split.contributions - stated) : 0;
  if (fromAssumed > 0) {
    state.rothAssumedContributionRemaining.set(poolKey, Math.max(0, assumed - fromAssumed));
  }
  const debt = state.rothCounterfactualFreeCoverConsumed.get(poolKey) ?? 0;
  if (ownerAgeAttained >= ROTH_QUALIFIED_AGE || taken <= 0 || fromAssumed + debt <= 0) return 0;

  const walk = (conversionLayers: typeof pool.conversionLayers, amount: number) =>
    assumedSeedConsequentialSpill({ conversionLayers }, amount, year, ownerAgeAttained);
  const live = walk(pool.conversionLayers, split.conversions);
  const other = walk(
    applyConversionPrincipalDebt(pool.conversionLayers, debt),
    split.conversions + fromAssumed,
  );
  const excess = (a: typeof live, b: typeof live) =>
    Math.max(0, a.earningsSpill - b.earningsSpill) +
    Math.max(0, a.unseasonedTaxableSpill - b.unseasonedTaxableSpill);
  const nextDebt = debt + other.conversionPrincipalConsumed - split.conversions;
  if (nextDebt > 0) state.rothCounterfactualFreeCoverConsumed.set(poolKey, nextDebt);
  else state.rothCounterfactualFreeCoverConsumed.delete(poolKey);
  return Math.max(excess(other, live), excess(live, other));
}
