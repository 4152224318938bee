import { stateResidencySegmentsForYear } from '../model/household.ts';
import type { QcdEventEvidence } from '../model/stateTaxFacts.ts';
import { evidenceComplete, isSameState } from './evidenceMarks.ts';
import { type PlanWithStateFacts, storedStateFacts } from './storedStateFacts.ts';

type QcdTransactionKind = QcdEventEvidence['transactionKind'];

/** One qualified charitable distribution (QCD) of a year, as the states ask about it. */
export interface StateQcdEvent extends QcdIdentity {
  readonly transferDate?: string;
  readonly transactionKind?: QcdTransactionKind;
  readonly splitInterest?: boolean;
  /** Whether the IRA is known to have paid the charity directly. */
  readonly directTransfer: boolean;
  readonly grossIraDistribution: number;
  readonly directCharityTransfer: number;
  readonly federalExcludedAmount: number;
  readonly federalTaxableAmount: number;
  readonly federalBasisAllocated: number;
  /** What would be taxable without the gift. If absent, `federalExcludedAmount`. */
  readonly otherwiseTaxableAmount?: number;
  /** What the owner had given earlier in the same year. */
  readonly priorAnnualQcdAmountUsed?: number;
  readonly residency: QcdEventEvidence['residency'];
  readonly kansasCoveredCharitableCreditClaimed?: boolean;
  readonly stateAllocation?: QcdEventEvidence['stateAllocation'];
}

export interface QcdIdentity {
  readonly eventId: string;
  readonly accountId: string;
  readonly ownerPersonId: string;
}

/**
 * Joins the QCDs that a projection executed in a year with the custodian's evidence of them.
 * Returns undefined if it is uncertain which gifts the year had, because a state must never price
 * only some of them. `events` is undefined if the projection did not observe the year.
 */
export function qcdEventFactsForYear(
  plan: PlanWithStateFacts,
  year: number,
  events: readonly StateQcdEvent[] | undefined,
  state: string,
): StateQcdEvent[] | undefined {
  const evidence = storedStateFacts(plan).qcdEvidence.get(year) ?? [];
  const executed = events ?? [];
  if (identityRepeated(evidence) || identityRepeated(executed)) return undefined;
  const evidenceByKey = new Map(evidence.map((row) => [qcdFactKey(row), row]));
  const executedKeys = new Set(executed.map(qcdFactKey));
  if (evidence.some((row) => !executedKeys.has(qcdFactKey(row)))) return undefined;
  if (qcdMarkedUnknown(plan, year, state)) return undefined;
  if (events === undefined && !evidenceComplete(plan, year, state, 'qcd')) return undefined;
  return executed.map((event) =>
    mergeQcdRuntimeWithEvidence(event, evidenceByKey.get(qcdFactKey(event))),
  );
}

/**
 * The evidence adds what a projection cannot know. The amounts are always those that the projection
 * executed.
 */
export function mergeQcdRuntimeWithEvidence(
  event: StateQcdEvent,
  evidence: QcdEventEvidence | undefined,
): StateQcdEvent {
  const { taxYear, provenance, ...asserted } = evidence ?? {};
  const transactionKind = evidence?.transactionKind ?? event.transactionKind;
  const splitInterest = qcdSplitInterest(transactionKind, event.splitInterest);
  return {
    ...asserted,
    ...event,
    ...(event.residency === 'unknown' && evidence && { residency: evidence.residency }),
    ...(transactionKind !== undefined && { transactionKind }),
    ...(splitInterest !== undefined && { splitInterest }),
    directTransfer: qcdDirectTransfer(
      transactionKind,
      event.directTransfer,
      evidence?.directTransfer,
    ),
  };
}

export function qcdSplitInterest(
  kind: QcdTransactionKind | undefined,
  runtime: boolean | undefined,
): boolean | undefined {
  return kind === undefined ? runtime : kind === 'splitInterest';
}

export function qcdDirectTransfer(
  kind: QcdTransactionKind | undefined,
  runtime: boolean,
  evidence: boolean | undefined,
): boolean {
  if (kind === 'other' || kind === 'unknown') return false;
  return runtime && (evidence ?? true);
}

/** For each identity that repeats, returns its second row, in the order of the rows. */
export function repeatedQcdIdentities<Row extends QcdIdentity>(rows: readonly Row[]): Row[] {
  const timesSeen = new Map<string, number>();
  return rows.filter((row) => {
    const key = qcdFactKey(row);
    const times = (timesSeen.get(key) ?? 0) + 1;
    timesSeen.set(key, times);
    return times === 2;
  });
}

export function identityRepeated(rows: readonly QcdIdentity[]): boolean {
  return repeatedQcdIdentities(rows).length > 0;
}

export function qcdFactKey({ eventId, accountId, ownerPersonId }: QcdIdentity): string {
  return JSON.stringify([eventId, accountId, ownerPersonId]);
}

/** Whether a year without an executed QCD may still have had one. */
export function qcdEmptyRuntimeIsUnobserved(
  plan: PlanWithStateFacts,
  year: number,
  state: string,
): boolean {
  return storedStateFacts(plan).qcdEvidence.has(year) || qcdMarkedUnknown(plan, year, state);
}

export function qcdMarkedUnknown(plan: PlanWithStateFacts, year: number, state: string): boolean {
  const unknown = storedStateFacts(plan)
    .completeness.get(year)
    ?.filter(({ qcd }) => qcd === 'unknown');
  return (
    unknown !== undefined &&
    qcdActivityStates(plan, year, state).some((activityState) =>
      unknown.some((mark) => isSameState(mark.state, activityState)),
    )
  );
}

/**
 * The states in which a QCD of the year can count: those that the household lived in, and `state`.
 */
export function qcdActivityStates(
  { household }: Pick<PlanWithStateFacts, 'household'>,
  year: number,
  state: string,
): string[] {
  const states = stateResidencySegmentsForYear(household, year).map((segment) => segment.state);
  return states.some((lived) => isSameState(lived, state)) ? states : [...states, state];
}
