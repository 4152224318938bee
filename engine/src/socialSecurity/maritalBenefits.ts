import type { ClaimAge, FormerSpouse } from '../model/incomes.ts';
import type { CivilDate } from '../params/civilDates.ts';
import {
  attainedAgeZeroMonthIndex,
  claimAgeFromTotalMonths,
  claimAgeTotalMonths,
  claimFactor,
  creditedAgeMonths,
  dobOfRecord,
  EARLIEST_CLAIM_AGE_MONTHS,
  effectiveBirthYear,
  fraForBirthYear,
  fraTotalMonths,
  type MonthIndex,
  payableClaimAgeMonths,
  spouseReductionFactorAtAgeMonths,
  survivorFraForBirthYear,
} from './claimingArithmetic.ts';
import { spouseDualEntitlementMonthly } from './familyMaximum.ts';
import {
  SURVIVOR_EARLIEST_AGE,
  survivorBenefitMonthly,
  survivorClaimMonths,
} from './survivorBenefit.ts';

/** Who asks for a benefit on a former spouse's record, and when. */
export interface MaritalBenefitContext {
  readonly claimantDob: CivilDate;
  readonly claimantClaimAge: Readonly<ClaimAge>;
  readonly claimantOwnPiaMonthly: number;
  readonly claimantOwnActualMonthly: number;
  /**
   * Months of a divorced spouse's benefit on this record that the earnings test has withheld so
   * far.
   */
  readonly claimantSpouseWithheldMonths?: number;
  /**
   * The age at which a survivor's benefit counts as claimed. If absent, it follows from
   * `claimantClaimAge`.
   */
  readonly claimantSurvivorClaimAge?: Readonly<ClaimAge>;
  /** The age in whole years that the claimant has attained by `monthIndex`. */
  readonly claimantAge: number;
  readonly year: number;
  /** If absent, December of `year`. */
  readonly monthIndex?: MonthIndex;
  readonly claimantIsSingle: boolean;
  readonly claimantUnmarriedFromMonthIndex?: MonthIndex;
}

export interface MaritalBenefit {
  readonly kind: 'divorcedSpousal' | 'survivor';
  /** The total, not an addition to the own benefit. */
  readonly monthly: number;
}

type FormerSpouseRecord = Readonly<FormerSpouse>;

/** 42 USC 416(d). */
export const DIVORCED_MIN_MARRIAGE_YEARS = 10;

/** 42 USC 416(c) and (g): nine months. */
export const SURVIVOR_MIN_MARRIAGE_YEARS = 0.75;

/** The legal minimum. It has no effect here, because a plan has no claim ages below 62. */
export const SURVIVOR_MIN_AGE = SURVIVOR_EARLIEST_AGE;

/** 42 USC 402(e)(3): a remarriage from this age on does not end the benefit. */
export const REMARRIAGE_SURVIVOR_PRESERVE_AGE = 60;

/** The largest benefit of several records, the first of equal ones. */
export function bestMaritalBenefit(
  records: readonly FormerSpouseRecord[] | undefined,
  context: MaritalBenefitContext,
): MaritalBenefit | null {
  let best: MaritalBenefit | null = null;
  for (const record of records ?? []) {
    const benefit = maritalBenefitFor(record, context);
    if (benefit !== null && (best === null || benefit.monthly > best.monthly)) best = benefit;
  }
  return best;
}

export function maritalBenefitFor(
  record: FormerSpouseRecord,
  context: MaritalBenefitContext,
): MaritalBenefit | null {
  const { claimantClaimAge } = context;
  const claimAge =
    record.relationship === 'divorced' ? claimantClaimAge : survivorClaimAge(context);
  if (context.claimantAge < claimAge.years) return null;
  switch (record.relationship) {
    case 'divorced':
      return isDivorcedSpouseEligible(record, context)
        ? divorcedSpousalBenefit(record, context)
        : null;
    case 'surviving-divorced':
      return isSurvivingDivorcedEligible(record, context)
        ? survivorBenefitFromFormerSpouse(record, context)
        : null;
    case 'deceased':
      return isWidowEligible(record, context)
        ? survivorBenefitFromFormerSpouse(record, context)
        : null;
  }
}

/**
 * The claimant's former spouse counts as able to claim from January of the year in which that
 * becomes possible.
 */
export function isDivorcedSpouseEligible(
  record: FormerSpouseRecord,
  context: MaritalBenefitContext,
): boolean {
  return (
    record.relationship === 'divorced' &&
    context.claimantIsSingle &&
    record.marriageYears >= DIVORCED_MIN_MARRIAGE_YEARS &&
    context.year >= Math.floor(divorcedExFirstMonthIndex(dobOfRecord(record)) / 12)
  );
}

function divorcedSpousalBenefit(
  record: FormerSpouseRecord,
  context: MaritalBenefitContext,
): MaritalBenefit {
  const { claimantDob } = context;
  const entitlementMonths = divorcedSpouseEntitlementAgeMonths(
    record,
    claimantDob,
    claimAgeTotalMonths(context.claimantClaimAge),
    context.claimantUnmarriedFromMonthIndex ?? null,
  );
  const fraMonths = fraTotalMonths(
    fraForBirthYear(effectiveBirthYear(claimantDob.year, claimantDob.month, claimantDob.day)),
  );
  const creditedMonths = creditedAgeMonths(
    entitlementMonths,
    context.claimantSpouseWithheldMonths ?? 0,
    context.monthIndex ?? context.year * 12 + 11,
    attainedAgeZeroMonthIndex(claimantDob) + fraMonths,
    fraMonths,
  );
  return {
    kind: 'divorcedSpousal',
    monthly: spouseDualEntitlementMonthly({
      ownPiaMonthly: context.claimantOwnPiaMonthly,
      ownActualMonthly: context.claimantOwnActualMonthly,
      spouseBaseMonthly: record.piaMonthly / 2,
      spouseFactor: spouseReductionFactorAtAgeMonths(claimantDob, creditedMonths),
    }),
  };
}

/** The age at which a divorced spouse's benefit counts as claimed. */
export function divorcedSpouseEntitlementAgeMonths(
  record: FormerSpouseRecord,
  claimantDob: CivilDate,
  claimantClaimMonths: number,
  unmarriedFrom: MonthIndex | null,
): number {
  return spouseEntitlementAgeMonths(
    claimantDob,
    claimantClaimMonths,
    Math.max(
      divorcedExFirstMonthIndex(dobOfRecord(record)),
      unmarriedFrom ?? Number.NEGATIVE_INFINITY,
    ),
  );
}

/**
 * The age at which a spouse's benefit counts as claimed: with the own benefit, or in
 * `workerStartMonthIndex` if that is later.
 */
export function spouseEntitlementAgeMonths(
  claimantDob: CivilDate,
  claimantOwnClaimMonths: number,
  workerStartMonthIndex: MonthIndex,
): number {
  return Math.max(
    claimantOwnClaimMonths,
    workerStartMonthIndex - attainedAgeZeroMonthIndex(claimantDob),
  );
}

/**
 * The first month throughout which a former spouse is 62. Whether that spouse has claimed does not
 * matter.
 */
export function divorcedExFirstMonthIndex(exDob: CivilDate): MonthIndex {
  const turns62 = attainedAgeZeroMonthIndex(exDob) + EARLIEST_CLAIM_AGE_MONTHS;
  return exDob.day === 2 ? turns62 : turns62 + 1;
}

export function isWidowEligible(
  record: FormerSpouseRecord,
  context: MaritalBenefitContext,
): boolean {
  return (
    passesModeledOrdinaryWidowRecordGates(record, context.claimantIsSingle) &&
    context.claimantAge >= SURVIVOR_MIN_AGE
  );
}

export function isSurvivingDivorcedEligible(
  record: FormerSpouseRecord,
  context: MaritalBenefitContext,
): boolean {
  return (
    passesModeledSurvivingDivorcedRecordGates(record, context.claimantIsSingle) &&
    context.claimantAge >= SURVIVOR_MIN_AGE
  );
}

export function passesModeledOrdinaryWidowRecordGates(
  record: FormerSpouseRecord,
  claimantUnmarried = false,
): boolean {
  return (
    record.relationship === 'deceased' &&
    record.marriageYears >= SURVIVOR_MIN_MARRIAGE_YEARS &&
    passesSurvivorRemarriageGate(record, claimantUnmarried)
  );
}

export function passesModeledSurvivingDivorcedRecordGates(
  record: FormerSpouseRecord,
  claimantUnmarried = false,
): boolean {
  return (
    passesModeledSurvivingDivorcedDurationGates(record) &&
    passesSurvivorRemarriageGate(record, claimantUnmarried)
  );
}

export function passesModeledSurvivingDivorcedDurationGates(record: FormerSpouseRecord): boolean {
  return (
    record.relationship === 'surviving-divorced' &&
    record.marriageYears >= DIVORCED_MIN_MARRIAGE_YEARS
  );
}

/** An early remarriage bars the benefit only for as long as it lasts. */
export function passesSurvivorRemarriageGate(
  record: FormerSpouseRecord,
  claimantUnmarried = false,
): boolean {
  return claimantUnmarried || !remarriedEarly(record);
}

function remarriedEarly({ remarriedAtAge }: FormerSpouseRecord): boolean {
  return remarriedAtAge !== null && remarriedAtAge < REMARRIAGE_SURVIVOR_PRESERVE_AGE;
}

/**
 * The age at which a survivor's benefit on a former spouse's record counts as claimed: when the
 * claimant claims as a survivor, or when an early remarriage has ended, if that is later. The date
 * of the death is not considered, because plans do not have it.
 */
export function formerSpouseSurvivorEntitlementAgeMonths(
  record: FormerSpouseRecord,
  claimantZeroMonthIndex: MonthIndex,
  claimMonths: number,
  unmarriedFrom: MonthIndex | null,
): number {
  if (!remarriedEarly(record) || unmarriedFrom === null || !Number.isFinite(unmarriedFrom)) {
    return claimMonths;
  }
  return Math.max(claimMonths, unmarriedFrom - claimantZeroMonthIndex);
}

export function survivorBenefitFromFormerSpouse(
  record: FormerSpouseRecord,
  context: MaritalBenefitContext,
): MaritalBenefit {
  const deceased = dobOfRecord(record);
  const deceasedFraMonths = fraTotalMonths(
    fraForBirthYear(effectiveBirthYear(deceased.year, deceased.month, deceased.day)),
  );
  const deceasedClaimMonths =
    record.deceasedClaimAge == null
      ? deceasedFraMonths
      : payableClaimAgeMonths(record.deceasedClaimAge);
  const factor = claimFactor(
    deceased.year,
    deceased.month,
    deceased.day,
    claimAgeFromTotalMonths(deceasedClaimMonths),
  );
  return {
    kind: 'survivor',
    monthly: survivorBenefitMonthly({
      deceasedPiaMonthly: record.piaMonthly,
      deceasedActualMonthly: record.piaMonthly * factor,
      deceasedEverReduced: deceasedClaimMonths < deceasedFraMonths,
      survivorClaimAge: survivorClaimAge(context),
      survivorFraMonths: survivorFraMonths(context),
    }),
  };
}

function survivorClaimAge(context: MaritalBenefitContext): Readonly<ClaimAge> {
  const { claimantSurvivorClaimAge: stated, claimantClaimAge } = context;
  const ownClaimMonths = claimAgeTotalMonths(claimantClaimAge);
  return (
    stated ??
    claimAgeFromTotalMonths(survivorClaimMonths(ownClaimMonths, survivorFraMonths(context)))
  );
}

function survivorFraMonths({ claimantDob }: MaritalBenefitContext): number {
  const { year, month, day } = claimantDob;
  return fraTotalMonths(survivorFraForBirthYear(effectiveBirthYear(year, month, day)));
}
