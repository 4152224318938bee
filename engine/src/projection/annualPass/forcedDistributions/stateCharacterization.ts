import { addAmount } from '../../../foundation/addAmount.ts';
import {
  type RothConversionsOfYear,
  stateRetirementEventsFromAccountAmounts,
} from '../../../ira/stateDistributionFacts.ts';
import { stateForYear } from '../../../model/household.ts';
import type { Plan } from '../../../model/planSchema.ts';
import {
  qcdEmptyRuntimeIsUnobserved,
  qcdEventFactsForYear,
  qcdFactKey,
  repeatedQcdIdentities,
  type StateQcdEvent,
} from '../../../tax/qcdEventFacts.ts';
import { retirementDistributionFactsForYear } from '../../../tax/retirementDistributionFacts.ts';
import { storedStateFacts } from '../../../tax/storedStateFacts.ts';
import type { PassState } from '../passState.ts';
import type { YearOfRun } from '../yearFacts.ts';
import type { ForcedDistributions } from './forcedDistributions.ts';

const ROUTED = 'qcd-routed:';

/** The gift that was sent on out of required distributions, by the IRAs that paid those. */
export function addRoutedGiftEvents(year: YearOfRun, forced: ForcedDistributions): void {
  for (const [ownerId, routed] of forced.qcdFromRmdByOwner) {
    const qualified = forced.qcdQualifiedFromRmdByOwner.get(ownerId) ?? 0;
    let left = routed;
    for (const { account } of year.annualIdKeyedBalances) {
      const isSource =
        forced.isAggregatedIraThisYear(account) &&
        (account.ownerPersonId ?? year.primary.id) === ownerId;
      const amount = isSource ? Math.min(left, forced.rmdTakeByAccount.get(account.id) ?? 0) : 0;
      if (amount <= 0) continue;
      left -= amount;
      const excluded = amount * (qualified / routed);
      forced.stateQcdEvents.push({
        eventId: `${ROUTED}${year.year}:${account.id}`,
        accountId: account.id,
        ownerPersonId: ownerId,
        grossIraDistribution: amount,
        directCharityTransfer: amount,
        federalExcludedAmount: excluded,
        federalTaxableAmount: amount - excluded,
        federalBasisAllocated: 0,
        transactionKind: 'directQcd',
        residency: 'unknown',
        splitInterest: false,
        directTransfer: true,
      });
    }
  }
}

/** Says what the states ask about the year's forced distributions, gifts and named conversions. */
export function characterizeForStates(
  year: YearOfRun,
  state: PassState,
  forced: ForcedDistributions,
  conversions: RothConversionsOfYear | undefined,
): void {
  const { plan } = year;
  const gross = forced.stateForcedGrossByAccount;
  for (const [accountId, take] of forced.rmdTakeByAccount) addAmount(gross, accountId, take);
  for (const event of forced.stateQcdEvents) {
    if (!event.eventId.startsWith(ROUTED)) continue;
    const left = (gross.get(event.accountId) ?? 0) - event.grossIraDistribution;
    gross.set(event.accountId, Math.max(0, left));
  }
  for (const accountId of gross.keys()) addAmount(forced.stateForcedTaxableByAccount, accountId, 0);

  warnOfContradictoryGifts(plan, year.year, forced.stateQcdEvents, state.warnings);
  const residence = stateForYear(plan.household, year.year);
  forced.stateQcdEventFacts = qcdEventFactsForYear(
    plan,
    year.year,
    qcdRuntimeEventsForFacts(plan, year.year, forced.stateQcdEvents, residence),
    residence,
  );
  forced.stateRetirementDistributionFacts = [
    ...stateRetirementEventsFromAccountAmounts(
      plan,
      year.year,
      forced.stateForcedTaxableByAccount,
      'forced',
      gross,
      conversions,
    ),
    ...forced.stateQcdEvents.flatMap((event) => factsOfGift(plan, year.year, event)),
  ];
}

/** Undefined: a year without a gift may still have had one. */
export function qcdRuntimeEventsForFacts(
  plan: Plan,
  year: number,
  events: readonly StateQcdEvent[],
  state: string,
): readonly StateQcdEvent[] | undefined {
  return events.length === 0 && qcdEmptyRuntimeIsUnobserved(plan, year, state) ? undefined : events;
}

function factsOfGift(plan: Plan, year: number, event: StateQcdEvent) {
  const { eventId, accountId, ownerPersonId, transferDate } = event;
  const facts = retirementDistributionFactsForYear(plan, year, [
    {
      eventId,
      accountId,
      sourceOwnerPersonId: ownerPersonId,
      recipientPersonId: ownerPersonId,
      source: 'ira',
      federallyIncludedAmount: event.federalTaxableAmount,
      ...(transferDate !== undefined && { distributionDate: transferDate }),
    },
  ]);
  return facts.map((fact) => ({
    ...fact,
    grossDistribution: event.grossIraDistribution,
    accountTaxTreatment: 'traditional' as const,
  }));
}

function warnOfContradictoryGifts(
  plan: Plan,
  year: number,
  events: readonly StateQcdEvent[],
  warnings: Set<string>,
): void {
  const evidence = storedStateFacts(plan).qcdEvidence.get(year) ?? [];
  if (evidence.length === 0 && events.length < 2) return;
  const warn = (
    who: string,
    { eventId, accountId }: StateQcdEvent | (typeof evidence)[number],
    what: string,
  ) =>
    warnings.add(
      `${who} QCD ${who === 'Executed' ? '' : 'evidence '}${eventId} on account ${accountId} for ${year} ${what}, so this year's state QCD collection is incomplete.`,
    );
  const repeated = repeatedQcdIdentities(evidence);
  for (const row of repeated) warn('Custodian', row, 'is repeated');
  for (const row of repeatedQcdIdentities(events)) warn('Executed', row, 'is repeated');
  const known = new Set([...repeated, ...events].map(qcdFactKey));
  for (const row of evidence) {
    if (!known.has(qcdFactKey(row))) warn('Custodian', row, 'has no executed distribution');
  }
}
