import { isSameAmount } from '../amounts.ts';
import type { NjIraOwnerPool } from '../hsaAndNjIraYearFacts.ts';
import type { StateQcdEvent } from '../qcdEventFacts.ts';
import type { RetirementDistributionFact } from '../retirementDistributionFacts.ts';
import { mapStateIncomeComponent } from './incomeComponents.ts';
import type { StateTaxInput, StateTaxOptions } from './stateTaxTypes.ts';

/**
 * The calculator's options. Facts of the year that the input contains replace those of the options.
 */
export function stateOptionsFromInput(
  input: StateTaxInput,
  options: StateTaxOptions,
): StateTaxOptions {
  const speaksOfQcds = 'stateQcdEventFacts' in input;
  return {
    ...options,
    retirementDistributions: input.stateRetirementDistributions ?? options.retirementDistributions,
    householdFacts: input.stateHouseholdFacts ?? options.householdFacts,
    hsaAccounts: input.stateHsaAccountYearFacts ?? options.hsaAccounts,
    hsaFacts: input.stateHsaYearFacts ?? options.hsaFacts,
    qcdEvents: annualQcdEventsFromInput(input, options),
    qcdEventsWithheld: speaksOfQcds
      ? input.stateQcdEventFacts === undefined
      : options.qcdEventsWithheld,
    qcdFacts: speaksOfQcds ? undefined : options.qcdFacts,
    njIraOwnerPools:
      input.stateNjIraOwnerPools?.map((pool) => reconciledPool(pool, input)) ??
      options.njIraOwnerPools,
  };
}

export function annualQcdEventsFromInput(
  input: StateTaxInput,
  options: StateTaxOptions,
): readonly StateQcdEvent[] | undefined {
  if ('stateQcdEventFacts' in input) return input.stateQcdEventFacts;
  return (
    input.stateQcdYearFacts?.map((facts, index) => ({
      ...facts,
      eventId: `legacy-qcd-${index}`,
      accountId: `legacy-qcd-${index}`,
      directTransfer: false,
    })) ?? options.qcdEvents
  );
}

/** Marks the pool as incomplete unless its total matches the year's distributions to that owner. */
function reconciledPool(pool: NjIraOwnerPool, input: StateTaxInput): NjIraOwnerPool {
  const distributed = grossIraDistributions(pool.ownerPersonId, input);
  return {
    ...pool,
    annualInputsComplete:
      pool.annualInputsComplete !== false &&
      distributed !== undefined &&
      isSameAmount(distributed, pool.allAnnualDistributions),
  };
}

/**
 * Undefined if the total is unknown. The distribution that paid a charitable gift is counted only
 * once, through the gift's event.
 */
function grossIraDistributions(
  ownerPersonId: string,
  { stateRetirementDistributions, stateQcdEventFacts }: StateTaxInput,
): number | undefined {
  if (stateRetirementDistributions === undefined || stateQcdEventFacts === undefined) {
    return undefined;
  }
  const gifts = stateQcdEventFacts.filter((gift) => gift.ownerPersonId === ownerPersonId);
  let gross = 0;
  for (const row of stateRetirementDistributions) {
    if (row.ownerPersonId !== ownerPersonId || row.sourceKind !== 'ira') continue;
    if (row.accountTaxTreatment === 'roth') continue;
    if (row.grossDistribution === undefined) return undefined;
    const isGift = gifts.some(
      ({ eventId, accountId }) => eventId === row.eventId && accountId === row.accountId,
    );
    if (!isGift) gross += Math.max(0, row.grossDistribution);
  }
  for (const gift of gifts) gross += Math.max(0, gift.grossIraDistribution);
  return gross;
}

/**
 * The year's retirement distributions, each with what the states ask about it. Undefined if
 * retirement income is known in total only.
 */
export function resolvedDistributions({
  retirementDistributions,
  stateIncomeComponents,
}: StateTaxOptions): readonly RetirementDistributionFact[] | undefined {
  return retirementDistributions ?? stateIncomeComponents?.map(mapStateIncomeComponent);
}
