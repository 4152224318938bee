import { addAmount } from '../../../foundation/addAmount.ts';
import { computeRmdShortfallExcise } from '../../../ira/required/rmdShortfallExcise.ts';
import { isTreatAsOwnEffective } from '../../../ira/treatAsOwn.ts';
import type { BalanceAccount } from '../../../model/balanceAccounts.ts';
import type { AnnuityContractDistribution } from '../../../socialSecurity/annuityContractDistribution.ts';
import type { AssumedCharacter } from '../assumedCharacter.ts';
import { runNamedActions } from '../namedActions/namedActionPhase.ts';
import type { NamedActionRequests } from '../namedActions/namedActions.ts';
import type { PassCapture } from '../passCapture.ts';
import type { RunState } from '../runState.ts';
import type { AnnualActionTaxUnit } from '../taxUnit/taxUnitIdentity.ts';
import type { YearOfRun } from '../yearFacts.ts';
import { characterizeAnnuityContractPayments } from './annuityContractPayments.ts';
import { commitDeferredForcedDistributions } from './deferredCharacter.ts';
import { type ForcedDistributions, noForcedDistributions } from './forcedDistributions.ts';
import { takeInheritedDistributions } from './inheritedDistributions.ts';
import { planOwnerRmds, takeOwnerRmds } from './ownerRmds.ts';
import { characterizeGiftDraws, giveRecurringGift } from './recurringGiftPhase.ts';
import { paySepps } from './seppPayments.ts';
import { addRoutedGiftEvents, characterizeForStates } from './stateCharacterization.ts';

export interface ForcedDistributionYear {
  readonly year: YearOfRun;
  readonly annuityContractDistributions: readonly AnnuityContractDistribution[];
  readonly character: AssumedCharacter;
  readonly capture: PassCapture | null;
  readonly taxUnit: AnnualActionTaxUnit | null;
  readonly named: NamedActionRequests | null;
}

/**
 * Takes out of retirement accounts what the law forces out of them, and gives what the household gives
 * every year or by name. The order is fixed: who replays the year's journal refuses any other.
 */
export function annualForcedDistributionPhase(
  {
    year,
    annuityContractDistributions,
    character,
    capture,
    taxUnit,
    named,
  }: ForcedDistributionYear,
  state: RunState,
): ForcedDistributions {
  state.iraProRata.clear();
  const isOwnersThisYear = (account: BalanceAccount) =>
    !('inherited' in account && account.inherited !== undefined) ||
    isTreatAsOwnEffective(account, year.year, state.ownerTreatmentRouting);
  const ownerRmds = planOwnerRmds(
    year,
    state,
    (account) => account.type === 'traditional' && isOwnersThisYear(account),
  );
  const forced = noForcedDistributions(isOwnersThisYear, ownerRmds);
  const balancesBefore = aggregateIraBalances(year, forced);

  const rmds = takeOwnerRmds(year, state, forced);
  takeInheritedDistributions(year, state, forced);
  const sepps = paySepps(year, state, forced, capture);
  const remainders = giveRecurringGift(
    year,
    state,
    forced,
    balancesBefore,
    named?.actions.some(({ kind }) => kind === 'qcd') === true,
    capture,
  );
  forced.rmdShortfallExciseResults = forced.rmdShortfallObligations.map((obligation) =>
    computeRmdShortfallExcise(obligation),
  );
  for (const { tax } of forced.rmdShortfallExciseResults) forced.rmdShortfallExciseTax += tax;
  characterizeAnnuityContractPayments(
    annuityContractDistributions,
    state,
    forced,
    character,
    capture,
  );
  commitDeferredForcedDistributions(
    [...rmds, ...sepps],
    state,
    forced,
    remainders,
    character,
    capture,
  );
  addRoutedGiftEvents(year, forced);
  characterizeGiftDraws(state, forced, remainders, character, capture);
  const phase =
    named &&
    runNamedActions({ year, taxUnit, requests: named, character, balancesBefore }, state, forced);
  forced.namedActions = phase?.results ?? null;
  characterizeForStates(year, state, forced, phase?.conversionsForStates);
  return forced;
}

/** By owner, before anything has left their IRAs. */
function aggregateIraBalances(
  year: YearOfRun,
  { isAggregatedIraThisYear }: ForcedDistributions,
): Map<string, number> {
  const balances = new Map<string, number>();
  for (const { account, balance } of year.annualIdKeyedBalances) {
    if (!isAggregatedIraThisYear(account)) continue;
    addAmount(balances, account.ownerPersonId ?? year.primary.id, balance);
  }
  return balances;
}
