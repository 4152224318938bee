import { annualRetirementActionPreflight } from '../../../actions/actionPreflight.ts';
import type { AssumedCharacter } from '../assumedCharacter.ts';
import type { ForcedDistributions } from '../forcedDistributions/forcedDistributions.ts';
import type { PassState } from '../passState.ts';
import type { AnnualActionTaxUnit } from '../taxUnit/taxUnitIdentity.ts';
import type { YearOfRun } from '../yearFacts.ts';
import type { NamedActionRequests, NamedActionResults } from './namedActions.ts';
import { convertByName, type NamedConversionsForStates } from './namedConversions.ts';
import { giveNamedGifts } from './namedGifts.ts';
import { haveReleasedWithdrawalsMoved, takeNamedWithdrawals } from './namedWithdrawals.ts';

export interface NamedActionYear {
  readonly year: YearOfRun;
  readonly taxUnit: AnnualActionTaxUnit | null;
  readonly requests: NamedActionRequests;
  readonly character: AssumedCharacter;
  /** Of each owner's IRAs, before anything left them. */
  readonly balancesBefore: ReadonlyMap<string, number>;
}

export interface NamedActionPhase {
  readonly results: NamedActionResults;
  readonly conversionsForStates: NamedConversionsForStates | undefined;
}

/** Carries out what the household planned for the year by name: gifts, then withdrawals, then conversions. */
export function runNamedActions(
  { year, taxUnit, requests, character, balancesBefore }: NamedActionYear,
  state: PassState,
  forced: ForcedDistributions,
): NamedActionPhase {
  const preflight = annualRetirementActionPreflight({
    ...requests,
    year: year.year,
    balanceOf: (accountId) => year.balanceById.get(accountId)?.balance,
  });
  const { gifts, withdrawals, conversions, linkedGroups, observedGroups } = preflight;
  const isWholeYear = requests.actions.every(
    (action) => action.kind !== 'qcd' || gifts.includes(action),
  );
  const given =
    gifts.length > 0
      ? giveNamedGifts(year, state, forced, balancesBefore, gifts, isWholeYear)
      : null;
  const withdrawn =
    withdrawals.length > 0 ? takeNamedWithdrawals(year, forced, taxUnit, preflight) : null;
  const effectiveGroups = haveReleasedWithdrawalsMoved(preflight, withdrawn)
    ? linkedGroups
    : observedGroups;
  const converted =
    conversions.length > 0
      ? convertByName(year, state, forced, character, conversions, effectiveGroups)
      : null;
  return {
    results: {
      hasConversionRequest: requests.actions.some(({ kind }) => kind === 'rothConversion'),
      prerequisites: given?.prerequisites ?? null,
      gifts: given?.gifts ?? null,
      withdrawals: withdrawn,
      conversions: converted?.execution ?? null,
      effectiveGroups,
    },
    conversionsForStates: converted?.forStates,
  };
}
