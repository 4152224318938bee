import type { Pension } from '../model/guaranteedIncome.ts';
import type {
  PensionSourceKind,
  PensionStateEligibility,
} from '../model/pensionStateEligibility.ts';
import type { RetirementDistributionEvidence } from '../model/stateTaxFacts.ts';
import { ageAtYearEnd, ageAtYearStart, ageOnDate } from './ageOnDate.ts';
import { inferEarlyDistributionDisqualifier, type Tristate } from './earlyDistribution.ts';
import {
  isMilitarySourceKind,
  mapPensionSourceToStateKind,
  type StateSourceKind,
} from './pensionSourceKinds.ts';
import { type PlanWithStateFacts, storedStateFacts } from './storedStateFacts.ts';

export type DistributionCause = NonNullable<PensionStateEligibility['distributionReason']>;

type CarriedEligibility = Omit<
  PensionStateEligibility,
  'reciprocitySatisfied' | 'earlyDistributionDisqualifier'
>;

type CarriedEvidence = Partial<
  Omit<RetirementDistributionEvidence, 'accountId' | 'sourceOwnerPersonId' | 'provenance'>
>;

/** One payment of retirement income in a year, with what the states ask about it. */
export interface RetirementDistributionFact
  extends Readonly<CarriedEligibility>,
    Readonly<CarriedEvidence> {
  /** The person who receives the payment. */
  readonly ownerPersonId: string;
  /** The owner of the plan or account that pays: for a survivor's payment, the deceased. */
  readonly sourceOwnerPersonId?: string;
  readonly accountId?: string;
  readonly sourceKind: StateSourceKind;
  readonly federallyIncludedAmount: number;
  readonly grossDistribution?: number;
  readonly accountTaxTreatment?: 'traditional' | 'roth';
  readonly rothConversionAmount?: number;
  readonly rothConversionAmountAtAge59HalfOrOlder?: number;
  /** Means nothing unless `recipientAgeKnown`. */
  readonly recipientAgeYears: number;
  readonly recipientAgeKnown: boolean;
  readonly ageAtDistributionYears?: number;
  /** The age on January 1. No payment of the year can have been made at a younger age. */
  readonly minimumAgeAtDistributionYears?: number;
  readonly cause: DistributionCause;
  readonly earlyDistributionDisqualifier: Tristate;
  readonly publicPlanContributory?: boolean;
  readonly reciprocitySatisfied?: Tristate;
  /** Only for military pensions that are paid to their owner. */
  readonly paymentsBeganYear?: number;
  readonly taxableSocialSecurityAllocated?: number;
}

export interface PensionPayment {
  readonly account: Readonly<Pick<Pension, 'id' | 'source' | 'stateEligibility'>>;
  readonly sourceOwnerPersonId: string;
  readonly payeePersonId: string;
  readonly federallyIncludedAmount: number;
  readonly recipientAgeYears: number;
  readonly taxYear?: number | undefined;
  readonly payeeDateOfBirth?: string | undefined;
  readonly paymentsBeganYear?: number | undefined;
  readonly causeOverride?: DistributionCause | undefined;
}

export interface CharacterizedPensionPayment {
  readonly accountId: string;
  readonly ownerPersonId: string;
  readonly sourceOwnerPersonId: string;
  readonly federallyIncludedAmount: number;
  readonly recipientAgeYears: number;
  readonly source: PensionSourceKind;
  readonly fact: RetirementDistributionFact;
}

/**
 * Adds to a pension payment what the states ask about it. If no `cause` is stated, a payment to the
 * owner is ordinary, and any other is due to the owner's death.
 */
export function characterizePensionDistribution(
  payment: PensionPayment,
): CharacterizedPensionPayment {
  const { account, taxYear, payeeDateOfBirth, paymentsBeganYear } = payment;
  const { source = 'private', stateEligibility } = account;
  const military = isMilitarySourceKind(source);
  const minimumAgeAtDistributionYears =
    taxYear === undefined || payeeDateOfBirth === undefined
      ? undefined
      : ageAtYearStart(payeeDateOfBirth, taxYear);
  const paid = {
    accountId: account.id,
    ownerPersonId: payment.payeePersonId,
    sourceOwnerPersonId: payment.sourceOwnerPersonId,
    federallyIncludedAmount: payment.federallyIncludedAmount,
    recipientAgeYears: payment.recipientAgeYears,
  };
  return {
    ...paid,
    source,
    fact: {
      ...mapEligibility(stateEligibility),
      ...paid,
      sourceKind: mapPensionSourceToStateKind(source),
      recipientAgeKnown: true,
      cause:
        payment.causeOverride ??
        stateEligibility?.distributionReason ??
        (payment.payeePersonId === payment.sourceOwnerPersonId ? 'ordinary' : 'death'),
      earlyDistributionDisqualifier: inferEarlyDistributionDisqualifier({
        explicit: stateEligibility?.earlyDistributionDisqualifier,
        minimumAgeAtDistributionYears,
        military,
      }),
      ...(minimumAgeAtDistributionYears !== undefined && { minimumAgeAtDistributionYears }),
      ...(military && paymentsBeganYear !== undefined && { paymentsBeganYear }),
    },
  };
}

export interface RetirementDistributionEvent {
  readonly eventId: string;
  readonly accountId: string;
  readonly sourceOwnerPersonId: string;
  readonly recipientPersonId: string;
  readonly source: PensionSourceKind;
  readonly federallyIncludedAmount: number;
  readonly distributionDate?: string;
  readonly eligibility?: Readonly<PensionStateEligibility>;
}

/**
 * Adds to distributions from accounts what the states ask about them, including what the plan
 * stores about each. If no `cause` is stated, it is `unknown` for a payment to the owner, and
 * `death` for any other. If several events have the same id, the last one counts.
 */
export function retirementDistributionFactsForYear(
  plan: PlanWithStateFacts,
  year: number,
  events: readonly RetirementDistributionEvent[],
): RetirementDistributionFact[] {
  const evidence = storedStateFacts(plan).distributionEvidence.get(year) ?? [];
  const eventsById = new Map(
    events.map((event) => [event.eventId, withStoredEvidence(event, evidence)]),
  );
  return Array.from(eventsById.values(), (event) => distributionFact(plan, year, event));
}

function withStoredEvidence(
  event: RetirementDistributionEvent,
  evidence: readonly RetirementDistributionEvidence[],
): RetirementDistributionEvent {
  const stored = evidence.find(
    (row) =>
      row.eventId === event.eventId &&
      row.accountId === event.accountId &&
      row.sourceOwnerPersonId === event.sourceOwnerPersonId &&
      row.recipientPersonId === event.recipientPersonId,
  );
  return stored === undefined
    ? event
    : { ...stored, ...event, eligibility: { ...stored.eligibility, ...event.eligibility } };
}

function distributionFact(
  { household }: PlanWithStateFacts,
  year: number,
  event: RetirementDistributionEvent,
): RetirementDistributionFact {
  const { recipientPersonId, sourceOwnerPersonId, distributionDate, eligibility, source } = event;
  const dob = household.people.find(({ id }) => id === recipientPersonId)?.dob;
  const yearEndAge = dob === undefined ? undefined : ageAtYearEnd(dob, year);
  const ages = dob === undefined ? {} : agesAtDistribution(dob, year, distributionDate);
  return {
    ...event,
    ...mapEligibility(eligibility),
    ownerPersonId: recipientPersonId,
    sourceKind: mapPensionSourceToStateKind(source),
    recipientAgeYears: yearEndAge ?? 0,
    recipientAgeKnown: yearEndAge !== undefined,
    ...ages,
    cause:
      eligibility?.distributionReason ??
      (recipientPersonId === sourceOwnerPersonId ? 'unknown' : 'death'),
    earlyDistributionDisqualifier: inferEarlyDistributionDisqualifier({
      explicit: eligibility?.earlyDistributionDisqualifier,
      ...ages,
      military: isMilitarySourceKind(source),
    }),
  };
}

/** The age on the day of the payment or, if the day is unknown, the youngest possible age. */
function agesAtDistribution(
  dob: string,
  year: number,
  distributionDate: string | undefined,
): Pick<RetirementDistributionFact, 'ageAtDistributionYears' | 'minimumAgeAtDistributionYears'> {
  const ageAtDistributionYears =
    distributionDate === undefined ? undefined : ageOnDate(dob, distributionDate);
  if (ageAtDistributionYears !== undefined) return { ageAtDistributionYears };
  const minimumAgeAtDistributionYears = ageAtYearStart(dob, year);
  return minimumAgeAtDistributionYears === undefined ? {} : { minimumAgeAtDistributionYears };
}

export function mapEligibility(
  eligibility: Readonly<PensionStateEligibility> | undefined,
): Pick<RetirementDistributionFact, 'publicPlanContributory' | 'reciprocitySatisfied'> &
  CarriedEligibility {
  if (eligibility === undefined) return {};
  const { reciprocitySatisfied, ...carried } = eligibility;
  const { contributoryStatus = 'unknown' } = carried;
  return {
    ...carried,
    ...(contributoryStatus !== 'unknown' && {
      publicPlanContributory: contributoryStatus === 'contributory',
    }),
    ...(reciprocitySatisfied !== undefined && {
      reciprocitySatisfied: reciprocitySatisfied ? 'true' : 'false',
    }),
  };
}
