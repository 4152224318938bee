import { annualRetirementActionPreflight } from '../../../actions/actionPreflight.ts';
import type { OwnerRmdPlan } from '../../../ira/required/ownerRmdPlan.ts';
import type { StateQcdEvent } from '../../../tax/qcdEventFacts.ts';
import type { AssumedCharacter } from '../assumedCharacter.ts';
import type { StateDistribution } from '../forcedDistributions/forcedDebits.ts';
import type { PassState } from '../passState.ts';
import type { AnnualActionTaxUnit } from '../taxUnit/taxUnitIdentity.ts';
import type { YearOfRun } from '../yearFacts.ts';
import type { NamedActionRequests, NamedActionResults } from './namedActions.ts';
import {
  type ConvertedByName,
  convertByName,
  type NamedConversionsForStates,
  NOTHING_CONVERTED,
} from './namedConversions.ts';
import { giveNamedGifts } from './namedGifts.ts';
import {
  haveReleasedWithdrawalsMoved,
  NOTHING_WITHDRAWN,
  takeNamedWithdrawals,
  type WithdrawnByName,
} from './namedWithdrawals.ts';

export interface NamedActionYear {
  readonly year: YearOfRun;
  readonly taxUnit: AnnualActionTaxUnit | null;
  readonly requests: NamedActionRequests;
  readonly character: AssumedCharacter;
  /** The balance of each owner's traditional IRAs, before the year's distributions and gifts. */
  readonly balancesBefore: ReadonlyMap<string, number>;
}

/** The results of a year's planned actions, and the money that they moved. */
export interface NamedActionPhase {
  /** Null if no action is planned for the year. */
  readonly results: NamedActionResults | null;
  readonly withdrawn: WithdrawnByName;
  readonly converted: ConvertedByName;
  readonly giftEvents: readonly StateQcdEvent[];
  readonly forStates: readonly StateDistribution[];
  readonly conversionsForStates?: NamedConversionsForStates;
}

export const NO_NAMED_ACTIONS: NamedActionPhase = {
  results: null,
  withdrawn: NOTHING_WITHDRAWN,
  converted: NOTHING_CONVERTED,
  giftEvents: [],
  forStates: [],
};

/** Carries out the planned actions of a year: gifts, then withdrawals, then conversions. */
export function runNamedActions(
  { year, taxUnit, requests, character, balancesBefore }: NamedActionYear,
  state: PassState,
  owners: OwnerRmdPlan,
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
      ? giveNamedGifts(year, state, owners, balancesBefore, gifts, isWholeYear)
      : null;
  const taken = withdrawals.length > 0 ? takeNamedWithdrawals(year, taxUnit, preflight) : null;
  const effectiveGroups = haveReleasedWithdrawalsMoved(preflight, taken?.execution ?? null)
    ? linkedGroups
    : observedGroups;
  const converted =
    conversions.length > 0
      ? convertByName(year, state, owners, character, conversions, effectiveGroups)
      : null;
  return {
    results: {
      hasConversionRequest: requests.actions.some(({ kind }) => kind === 'rothConversion'),
      prerequisites: given?.prerequisites ?? null,
      gifts: given?.gifts ?? null,
      withdrawals: taken?.execution ?? null,
      conversions: converted?.execution ?? null,
      effectiveGroups,
    },
    withdrawn: taken?.withdrawn ?? NOTHING_WITHDRAWN,
    converted: converted?.converted ?? NOTHING_CONVERTED,
    giftEvents: given?.events ?? [],
    forStates: converted?.distributions ?? [],
    ...(converted && { conversionsForStates: converted.forStates }),
  };
}
