import { addAmount } from '../../../foundation/addAmount.ts';
import type { AnnuityContractDistribution } from '../../../income/annuityContractDistribution.ts';
import {
  type EmployerPlanAccount,
  isCurrentEmployersPlan,
} from '../../../ira/required/currentEmployerPlan.ts';
import { computeRmdShortfallExcise } from '../../../ira/required/rmdShortfallExcise.ts';
import type { AssumedCharacter } from '../assumedCharacter.ts';
import { NO_NAMED_ACTIONS, runNamedActions } from '../namedActions/namedActionPhase.ts';
import type { NamedActionRequests } from '../namedActions/namedActions.ts';
import type { PassCapture } from '../passCapture.ts';
import type { RunState } from '../runState.ts';
import type { AnnualActionTaxUnit } from '../taxUnit/taxUnitIdentity.ts';
import type { YearOfRun } from '../yearFacts.ts';
import { characterizeAnnuityContractPayments } from './annuityContractPayments.ts';
import { commitDeferredForcedDistributions } from './deferredCharacter.ts';
import type { ForcedDistributions } from './forcedDistributions.ts';
import { takeInheritedDistributions } from './inheritedDistributions.ts';
import { type OwnedThisYear, ownedThisYear } from './ownedThisYear.ts';
import { planOwnerRmds, takeOwnerRmds } from './ownerRmds.ts';
import { characterizeGiftDraws, giveRecurringGift } from './recurringGiftPhase.ts';
import { paySepps } from './seppPayments.ts';
import { characterizeForStates, routedGiftEvents } from './stateCharacterization.ts';

export interface ForcedDistributionYear {
  readonly year: YearOfRun;
  readonly annuityContractDistributions: readonly AnnuityContractDistribution[];
  readonly paidEmployerPlanAccounts: readonly EmployerPlanAccount[];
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
    paidEmployerPlanAccounts,
    character,
    capture,
    taxUnit,
    named,
  }: ForcedDistributionYear,
  state: RunState,
): ForcedDistributions {
  state.iraProRata.clear();
  const owned = ownedThisYear(year.year, state.ownerTreatmentRouting);
  const owners = planOwnerRmds(
    year,
    state,
    (account) =>
      account.type === 'traditional' &&
      owned.isOwnersThisYear(account) &&
      !isCurrentEmployersPlan(account, paidEmployerPlanAccounts),
  );
  const balancesBefore = aggregateIraBalances(year, owned);

  const required = takeOwnerRmds(year, state, owners, owned);
  const { inherited, forStates: ofInherited } = takeInheritedDistributions(
    year,
    state,
    owners,
    owned,
  );
  const periodic = paySepps(year, state, owned, capture);
  const { gifts, remainders } = giveRecurringGift(
    year,
    state,
    required.rmds,
    owned,
    balancesBefore,
    named?.actions.some(({ kind }) => kind === 'qcd') === true,
    capture,
  );
  const annuityReturns = characterizeAnnuityContractPayments(
    annuityContractDistributions,
    state,
    character,
    capture,
  );
  const { untaxed, forStates: ofDeferred } = commitDeferredForcedDistributions(
    [...required.deferred, ...periodic.deferred],
    state,
    gifts,
    remainders,
    character,
    capture,
  );
  const routed = routedGiftEvents(year, owners, owned, gifts);
  const drawn = characterizeGiftDraws(
    gifts.deferredLegacyQcdDistributions,
    state,
    remainders,
    character,
    capture,
  );
  const byName = named
    ? runNamedActions({ year, taxUnit, requests: named, character, balancesBefore }, state, owners)
    : NO_NAMED_ACTIONS;
  const forStates = characterizeForStates(
    year,
    state,
    owners,
    [
      ...required.forStates,
      ...ofInherited,
      ...periodic.forStates,
      ...ofDeferred,
      ...byName.forStates,
    ],
    [...routed, ...drawn.events, ...byName.giftEvents],
    byName.conversionsForStates,
  );
  const excises = owners.rmdShortfallObligations.map((obligation) =>
    computeRmdShortfallExcise(obligation),
  );
  const { rmds } = required;
  const { movements } = byName;
  // One by one: spreading as many records costs a tenth of a projected year.
  return {
    isAggregatedIraThisYear: owned.isAggregatedIraThisYear,
    isOwnersThisYear: owned.isOwnersThisYear,
    rmdTakeByAccount: owners.rmdTakeByAccount,
    rmdObligationByAccount: owners.rmdObligationByAccount,
    iraRmdUnsatisfiedByOwner: owners.iraRmdUnsatisfiedByOwner,
    rmdTotal: rmds.rmdTotal,
    ownedIraRmdTotal: rmds.ownedIraRmdTotal,
    ownedIraRmdGrossByOwner: rmds.ownedIraRmdGrossByOwner,
    rmdShortfallExciseResults: excises,
    rmdShortfallExciseTax: excises.reduce((sum, { tax }) => sum + tax, 0),
    inheritedTotal: inherited.inheritedTotal,
    inheritedOrdinaryIncome: inherited.inheritedOrdinaryIncome,
    inheritedRothForced: inherited.inheritedRothForced,
    inheritedRothTaxCharacterIncomplete: inherited.inheritedRothTaxCharacterIncomplete,
    inheritedAccounts: inherited.inheritedAccounts,
    electionYearOwnerRmdObligations: inherited.electionYearOwnerRmdObligations,
    inheritedDeadlineObservationIssues: inherited.inheritedDeadlineObservationIssues,
    seppTotal: periodic.seppTotal,
    rmdNontaxable: untaxed.rmdNontaxable,
    seppNontaxable: untaxed.seppNontaxable,
    qcd: byName.giftEvents.reduce((sum, gift) => sum + gift.grossIraDistribution, gifts.qcd),
    qcdNonQualifiedOrdinaryIncome: gifts.qcdNonQualifiedOrdinaryIncome + drawn.taxable,
    qcdFromRmd: gifts.qcdFromRmd,
    qcdIncomeOffset: gifts.qcdIncomeOffset,
    qcdFromRmdByOwner: gifts.qcdFromRmdByOwner,
    qcdQualifiedFromRmdByOwner: gifts.qcdQualifiedFromRmdByOwner,
    deferredLegacyQcdDistributions: gifts.deferredLegacyQcdDistributions,
    legacyQcdCharacterizations: drawn.legacyQcdCharacterizations,
    annuityPaymentNontaxable: annuityReturns.annuityPaymentNontaxable,
    annuityStateBasisReturnByAccount: annuityReturns.annuityStateBasisReturnByAccount,
    namedActions: movements.namedActions,
    retirementActionCash: movements.retirementActionCash,
    retirementActionEquityCompensation: movements.retirementActionEquityCompensation,
    retirementActionProceeds: movements.retirementActionProceeds,
    retirementActionTaxableProceeds: movements.retirementActionTaxableProceeds,
    retirementActionCapitalGainOrLoss: movements.retirementActionCapitalGainOrLoss,
    namedRothConversionExecuted: movements.namedRothConversionExecuted,
    namedRothConversionNontaxable: movements.namedRothConversionNontaxable,
    stateQcdEventFacts: forStates.stateQcdEventFacts,
    stateRetirementDistributionFacts: forStates.stateRetirementDistributionFacts,
  };
}

/** By owner, before anything has left their IRAs. */
function aggregateIraBalances(
  year: YearOfRun,
  { isAggregatedIraThisYear }: OwnedThisYear,
): Map<string, number> {
  const balances = new Map<string, number>();
  for (const { account, balance } of year.annualIdKeyedBalances) {
    if (!isAggregatedIraThisYear(account)) continue;
    addAmount(balances, account.ownerPersonId ?? year.primary.id, balance);
  }
  return balances;
}
