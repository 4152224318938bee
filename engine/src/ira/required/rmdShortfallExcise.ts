import { formatCivilDate, isCivilIsoDate, parseCivilIsoDate } from '../../params/civilDates.ts';
import {
  type RmdApplicablePlan,
  rmdApplicablePlanKey,
  sameRmdApplicablePlan,
} from './applicablePlan.ts';

/** IRC § 4974(a) and (e)(1). */
export const RMD_SHORTFALL_DEFAULT_RATE = 0.25;
export const RMD_SHORTFALL_CORRECTED_RATE = 0.1;
/** IRC § 4974(a) before the SECURE 2.0 Act, § 302. */
export const RMD_SHORTFALL_PRE_SECURE_2_RATE = 0.5;
const FIRST_TAX_YEAR_OF_SECURE_2_RATES = 2023;

/** Treas. Reg. § 54.4974-1(g). */
const FIRST_TAX_YEAR_OF_AUTOMATIC_WAIVERS = 2025;
/**
 * For the waiver, the ten-year rule must be chosen by the end of the ninth year after the death.
 */
const TEN_YEAR_ELECTION_YEARS = 9;

/** Full years after the one in which the tax arose: IRC § 4974(e)(2)(C). */
const CORRECTION_WINDOW_YEARS = 2;

/** One requirement of one year, and what was paid of it in time. */
export interface RmdShortfallObligation {
  readonly obligationId: string;
  /** The year for which the distribution was required. */
  readonly distributionCalendarYear: number;
  /** The year in which the distribution was due. */
  readonly taxYear: number;
  readonly taxImposedOn: string;
  readonly applicablePlan: RmdApplicablePlan;
  readonly requirementKind:
    | 'ownedAnnual'
    | 'inheritedAnnualLifeExpectancy'
    | 'inheritedYearOfDeath'
    | 'inheritedFinalSweep'
    | 'inheritedLegacy'
    | 'mixedInheritedRequirements'
    | 'inheritedPostDeadlineRemainingBenefit';
  readonly requiredAmount: number;
  readonly distributedByDeadline: number;
}

/** Facts that may lower the tax on one obligation. Dates are `YYYY-MM-DD`. */
export interface RmdShortfallRelief {
  readonly obligationId: string;
  /**
   * The state of a waiver that was requested for reasonable cause (IRC § 4974(d)). Only `granted`
   * has an effect.
   */
  readonly discretionaryWaiver?: string;
  readonly automaticWaiver?: AutomaticWaiverEvidence;
  readonly correctiveDistribution?: RmdCorrection;
}

export interface RmdCorrection {
  readonly amount: number;
  readonly sourceApplicablePlan: RmdApplicablePlan;
  readonly returnReflectsReducedTax: boolean;
  readonly receivedOn: string;
  readonly form5329FiledOn: string;
  readonly noticeOfDeficiencyMailedOn?: string;
  readonly assessedOn?: string;
}

export type AutomaticWaiverEvidence = EdbTenYearElectionEvidence | YearOfDeathEvidence;

/** An eligible designated beneficiary (EDB) who turned to the ten-year rule after a missed year. */
export interface EdbTenYearElectionEvidence {
  readonly kind: 'edbTenYearElection';
  readonly commissionerDeterminedOtherwise?: boolean;
  readonly electionMadeOn: string;
  readonly ownerDeathYear: number;
  readonly ownerDiedBeforeRequiredBeginningDate: boolean;
  readonly eligibleDesignatedBeneficiary: boolean;
  readonly defaultLifeExpectancyApplied: boolean;
  readonly affirmativeLifeExpectancyElectionMade: boolean;
}

/** A beneficiary who made up for what the owner had not taken in the year of their death. */
export interface YearOfDeathEvidence {
  readonly kind: 'yearOfDeathDistribution';
  readonly commissionerDeterminedOtherwise?: boolean;
  readonly ownerDeathYear: number;
  readonly beneficiaryReturnDueDateIncludingExtensions: string;
  readonly correctiveDistribution: Pick<
    RmdCorrection,
    'amount' | 'receivedOn' | 'sourceApplicablePlan'
  >;
}

type AutomaticWaiverReason = 'automaticEdbTenYearElectionWaiver' | 'automaticYearOfDeathWaiver';

export interface RmdShortfallExcise {
  readonly obligationId: string;
  readonly distributionCalendarYear: number;
  readonly taxYear: number;
  readonly requiredAmount: number;
  readonly distributedByDeadline: number;
  readonly shortfall: number;
  readonly rate: number;
  readonly tax: number;
  readonly reason:
    | AutomaticWaiverReason
    | 'noShortfall'
    | 'discretionaryWaiverGranted'
    | 'corrected10Percent'
    | 'preSecure2Default50Percent'
    | 'default25Percent';
}

/**
 * The id of an obligation. `taxYear` is given only if it differs from `distributionCalendarYear`.
 */
export function rmdShortfallObligationId(
  applicablePlan: RmdApplicablePlan,
  distributionCalendarYear: number,
  taxYear?: number,
): string {
  const due = taxYear === undefined ? '' : `-due-${taxYear}`;
  return `rmd-${distributionCalendarYear}${due}:${rmdApplicablePlanKey(applicablePlan)}`;
}

/** The excise tax on what was required and not distributed in time (IRC § 4974). */
export function computeRmdShortfallExcise(
  obligation: RmdShortfallObligation,
  relief?: RmdShortfallRelief,
): RmdShortfallExcise {
  const requiredAmount = Math.max(0, obligation.requiredAmount);
  const distributedByDeadline = Math.max(0, obligation.distributedByDeadline);
  const shortfall = Math.max(0, requiredAmount - distributedByDeadline);
  const ownRelief = relief?.obligationId === obligation.obligationId ? relief : undefined;
  const { rate, reason } = rateOf(obligation, shortfall, ownRelief);
  return {
    obligationId: obligation.obligationId,
    distributionCalendarYear: obligation.distributionCalendarYear,
    taxYear: obligation.taxYear,
    requiredAmount,
    distributedByDeadline,
    shortfall,
    rate,
    tax: shortfall * rate,
    reason,
  };
}

function rateOf(
  obligation: RmdShortfallObligation,
  shortfall: number,
  relief: RmdShortfallRelief | undefined,
): Pick<RmdShortfallExcise, 'rate' | 'reason'> {
  if (shortfall === 0) return { rate: 0, reason: 'noShortfall' };
  if (relief?.discretionaryWaiver === 'granted') {
    return { rate: 0, reason: 'discretionaryWaiverGranted' };
  }
  const waiver = automaticWaiverReason(obligation, shortfall, relief?.automaticWaiver);
  if (waiver !== null) return { rate: 0, reason: waiver };
  if (correctedRateApplies(obligation, shortfall, relief?.correctiveDistribution)) {
    return { rate: RMD_SHORTFALL_CORRECTED_RATE, reason: 'corrected10Percent' };
  }
  return obligation.taxYear < FIRST_TAX_YEAR_OF_SECURE_2_RATES
    ? { rate: RMD_SHORTFALL_PRE_SECURE_2_RATE, reason: 'preSecure2Default50Percent' }
    : { rate: RMD_SHORTFALL_DEFAULT_RATE, reason: 'default25Percent' };
}

export function automaticWaiverReason(
  obligation: RmdShortfallObligation,
  shortfall: number,
  evidence: AutomaticWaiverEvidence | undefined,
): AutomaticWaiverReason | null {
  if (
    evidence === undefined ||
    evidence.commissionerDeterminedOtherwise === true ||
    obligation.taxYear < FIRST_TAX_YEAR_OF_AUTOMATIC_WAIVERS ||
    !isInherited(obligation.applicablePlan)
  ) {
    return null;
  }
  if (evidence.kind === 'edbTenYearElection') {
    return isWaivedByTenYearElection(obligation, evidence)
      ? 'automaticEdbTenYearElectionWaiver'
      : null;
  }
  return isWaivedAfterDeath(obligation, shortfall, evidence) ? 'automaticYearOfDeathWaiver' : null;
}

function isInherited({ kind }: RmdApplicablePlan): boolean {
  return (
    kind === 'inheritedIras' || kind === 'inheritedIraAccount' || kind === 'inheritedEmployerPlan'
  );
}

function isWaivedByTenYearElection(
  { requirementKind, taxYear }: RmdShortfallObligation,
  evidence: EdbTenYearElectionEvidence,
): boolean {
  const electionYear = parseCivilIsoDate(evidence.electionMadeOn)?.year;
  return (
    electionYear !== undefined &&
    requirementKind === 'inheritedAnnualLifeExpectancy' &&
    taxYear < electionYear &&
    evidence.ownerDiedBeforeRequiredBeginningDate &&
    evidence.eligibleDesignatedBeneficiary &&
    evidence.defaultLifeExpectancyApplied &&
    !evidence.affirmativeLifeExpectancyElectionMade &&
    electionYear >= evidence.ownerDeathYear &&
    electionYear <= evidence.ownerDeathYear + TEN_YEAR_ELECTION_YEARS
  );
}

function isWaivedAfterDeath(
  { requirementKind, distributionCalendarYear, applicablePlan }: RmdShortfallObligation,
  shortfall: number,
  evidence: YearOfDeathEvidence,
): boolean {
  const { beneficiaryReturnDueDateIncludingExtensions: returnDue, ownerDeathYear } = evidence;
  const { amount, receivedOn, sourceApplicablePlan } = evidence.correctiveDistribution;
  return (
    isCivilIsoDate(returnDue) &&
    isCivilIsoDate(receivedOn) &&
    requirementKind === 'inheritedYearOfDeath' &&
    ownerDeathYear === distributionCalendarYear &&
    covers(amount, shortfall) &&
    sameRmdApplicablePlan(sourceApplicablePlan, applicablePlan) &&
    receivedOn <= laterDate(returnDue, lastDayOf(ownerDeathYear + 1))
  );
}

/**
 * Whether a shortfall was made up for, and Form 5329 filed with the reduced tax, within the
 * correction window.
 */
export function correctedRateApplies(
  { taxYear, taxImposedOn, applicablePlan }: RmdShortfallObligation,
  shortfall: number,
  correction: RmdCorrection | undefined,
): boolean {
  if (correction === undefined || taxYear < FIRST_TAX_YEAR_OF_SECURE_2_RATES) return false;
  const windowEnd = rmdCorrectionWindowEnd(taxYear, correction);
  const isInWindow = (date: string) =>
    isCivilIsoDate(date) && windowEnd !== null && date >= taxImposedOn && date <= windowEnd;
  return (
    covers(correction.amount, shortfall) &&
    sameRmdApplicablePlan(correction.sourceApplicablePlan, applicablePlan) &&
    correction.returnReflectsReducedTax &&
    isCivilIsoDate(taxImposedOn) &&
    isInWindow(correction.receivedOn) &&
    isInWindow(correction.form5329FiledOn)
  );
}

/**
 * The last day for a correction (IRC § 4974(e)(2)). Null if a date that could end the period
 * earlier is invalid.
 */
export function rmdCorrectionWindowEnd(
  taxYear: number,
  {
    noticeOfDeficiencyMailedOn,
    assessedOn,
  }: Pick<RmdCorrection, 'noticeOfDeficiencyMailedOn' | 'assessedOn'>,
): string | null {
  let end = lastDayOf(taxYear + CORRECTION_WINDOW_YEARS);
  for (const date of [noticeOfDeficiencyMailedOn, assessedOn]) {
    if (date === undefined) continue;
    if (!isCivilIsoDate(date)) return null;
    end = earlierDate(end, date);
  }
  return end;
}

function covers(amount: number, shortfall: number): boolean {
  return Number.isFinite(amount) && amount >= shortfall;
}

export function earlierDate(a: string, b: string): string {
  return a < b ? a : b;
}

export function laterDate(a: string, b: string): string {
  return a > b ? a : b;
}

function lastDayOf(year: number): string {
  return formatCivilDate({ year, month: 12, day: 31 });
}
