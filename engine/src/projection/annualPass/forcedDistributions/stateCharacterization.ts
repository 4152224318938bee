import { addAmount } from '../../../foundation/addAmount.ts';
import type { OwnerRmdPlan } from '../../../ira/required/ownerRmdPlan.ts';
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
import {
  type RetirementDistributionFact,
  retirementDistributionFactsForYear,
} from '../../../tax/retirementDistributionFacts.ts';
import { storedStateFacts } from '../../../tax/storedStateFacts.ts';
import type { PassState } from '../passState.ts';
import type { YearOfRun } from '../yearFacts.ts';
import type { UntaxedDistributions } from './deferredCharacter.ts';
import type { StateDistribution } from './forcedDebits.ts';
import type { OwnedThisYear } from './ownedThisYear.ts';
import type { RecurringGifts } from './recurringGiftPhase.ts';

const ROUTED = 'qcd-routed:';

/**
 * Divides the gift that was made out of required distributions among the IRAs that paid these
 * distributions.
 */
export function routedGiftEvents(
  year: YearOfRun,
  { rmdTakeByAccount }: OwnerRmdPlan,
  { isAggregatedIraThisYear }: OwnedThisYear,
  { qcdFromRmdByOwner, qcdExcludedFromRmdByOwner }: RecurringGifts,
  { ofGiftsByOwner }: UntaxedDistributions,
): StateQcdEvent[] {
  const events: StateQcdEvent[] = [];
  for (const [ownerId, routed] of qcdFromRmdByOwner) {
    const excludedShare = (qcdExcludedFromRmdByOwner.get(ownerId) ?? 0) / routed;
    const untaxedShare = (ofGiftsByOwner.get(ownerId) ?? 0) / routed;
    let left = routed;
    for (const { account } of year.annualIdKeyedBalances) {
      const isSource =
        isAggregatedIraThisYear(account) && (account.ownerPersonId ?? year.primary.id) === ownerId;
      const amount = isSource ? Math.min(left, rmdTakeByAccount.get(account.id) ?? 0) : 0;
      if (amount <= 0) continue;
      left -= amount;
      const excluded = amount * excludedShare;
      const untaxed = amount * untaxedShare;
      events.push({
        eventId: `${ROUTED}${year.year}:${account.id}`,
        accountId: account.id,
        ownerPersonId: ownerId,
        grossIraDistribution: amount,
        directCharityTransfer: amount,
        federalExcludedAmount: excluded,
        federalTaxableAmount: Math.max(0, amount - excluded - untaxed),
        federalBasisAllocated: untaxed,
        transactionKind: 'directQcd',
        residency: 'unknown',
        splitInterest: false,
        directTransfer: true,
      });
    }
  }
  return events;
}

export interface StateFacts {
  /** Undefined if it is not known which gifts the year had. */
  readonly gifts: readonly StateQcdEvent[] | undefined;
  readonly distributions: readonly RetirementDistributionFact[];
}

/**
 * Collects the facts that state taxes need about the year's forced distributions, gifts and planned
 * conversions.
 */
export function characterizeForStates(
  year: YearOfRun,
  { warnings }: PassState,
  { rmdTakeByAccount }: OwnerRmdPlan,
  distributions: readonly StateDistribution[],
  gifts: readonly StateQcdEvent[],
  conversions: RothConversionsOfYear | undefined,
): StateFacts {
  const { plan } = year;
  const gross = new Map<string, number>();
  const taxable = new Map<string, number>();
  for (const row of distributions) {
    if (row.gross !== undefined) addAmount(gross, row.accountId, row.gross);
    if (row.taxable !== undefined) addAmount(taxable, row.accountId, row.taxable);
  }
  for (const [accountId, take] of rmdTakeByAccount) addAmount(gross, accountId, take);
  for (const event of gifts) {
    if (!event.eventId.startsWith(ROUTED)) continue;
    const left = (gross.get(event.accountId) ?? 0) - event.grossIraDistribution;
    gross.set(event.accountId, Math.max(0, left));
  }
  for (const accountId of gross.keys()) addAmount(taxable, accountId, 0);

  warnOfContradictoryGifts(plan, year.year, gifts, warnings);
  const residence = stateForYear(plan.household, year.year);
  return {
    gifts: qcdEventFactsForYear(
      plan,
      year.year,
      qcdRuntimeEventsForFacts(plan, year.year, gifts, residence),
      residence,
    ),
    distributions: [
      ...stateRetirementEventsFromAccountAmounts(
        plan,
        year.year,
        taxable,
        'forced',
        gross,
        conversions,
      ),
      ...gifts.flatMap((event) => factsOfGift(plan, year.year, event)),
    ],
  };
}

/**
 * Returns `events`. Undefined if there are none, although the plan's records say that the household
 * made a gift in this year, or may have made one.
 */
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
