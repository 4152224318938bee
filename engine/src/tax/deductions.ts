import type { PackFilingStatus, ParameterPack } from '../params/lawPack.ts';
import { standardDeduction } from '../params/lookups.ts';
import {
  type AnnualCharitableDeductionParameters,
  CHARITABLE_FLOOR_RATE,
  charitableDeductionParametersForYear,
  SECTION_68_RATE,
} from './charitableParameters.ts';
import {
  type FilingStatus,
  jointReturnFilingStatus,
  taxParameterFilingStatus,
} from './filingStatus.ts';
import type { FederalTaxInput, ItemizedDeductions } from './taxInput.ts';

export interface FederalDeduction {
  readonly deduction: number;
  readonly seniorDeduction: number;
  readonly itemized: boolean;
  readonly section68Limitation: number;
  /** The part of the deduction that the alternative minimum tax does not allow (IRC § 56(b)(1)). */
  readonly disallowedForMinimumTax: number;
}

/**
 * The standard or the itemized deductions, whichever are greater, and on top the senior deduction.
 */
export function federalDeduction(
  pack: ParameterPack,
  input: FederalTaxInput,
  agi: number,
  magi: number,
): FederalDeduction {
  const { year, filingStatus, peopleAged65Plus, itemizedDeductions } = input;
  const taxStatus = taxParameterFilingStatus(filingStatus);
  const senior = seniorDeductionAmount(
    pack,
    year,
    jointReturnFilingStatus(filingStatus),
    peopleAged65Plus,
    magi,
  );
  const standard = standardDeduction(pack, taxStatus, peopleAged65Plus);
  const parameters = charitableDeductionParametersForYear(year);
  const stateAndLocalTaxes = deductibleStateAndLocalTaxes(pack, itemizedDeductions, year, magi);
  const beforeLimitation = itemizedTotal(
    itemizedDeductions,
    stateAndLocalTaxes,
    year,
    agi,
    parameters,
  );
  const section68Limitation = section68Reduction(
    pack,
    filingStatus,
    taxStatus,
    beforeLimitation,
    agi,
    senior,
    year,
    parameters,
  );
  const limited = beforeLimitation - section68Limitation;
  const itemized = limited > standard;
  const disallowed = itemized ? stateAndLocalTaxes : standard;
  return {
    deduction: (itemized ? limited : standard) + senior,
    seniorDeduction: senior,
    itemized,
    section68Limitation,
    disallowedForMinimumTax: disallowed + senior,
  };
}

/** IRC § 151(d)(5)(C). */
export function seniorDeductionAmount(
  pack: ParameterPack,
  year: number,
  returnStatus: PackFilingStatus,
  peopleAged65Plus: number,
  magi: number,
): number {
  const rule = pack.federalTax.seniorDeduction;
  if (peopleAged65Plus <= 0 || year > rule.lastApplicableYear) return 0;
  const excess = Math.max(0, magi - rule.magiPhaseOutStart[returnStatus]);
  const perPerson = rule.amountPerPerson - (excess * rule.phaseOutRatePct) / 100;
  return Math.max(0, perPerson) * peopleAged65Plus;
}

/** The itemized deductions before high incomes lose a part of them (`section68Reduction`). */
function itemizedTotal(
  items: ItemizedDeductions | undefined,
  stateAndLocalTaxes: number,
  year: number,
  contributionBase: number,
  parameters: AnnualCharitableDeductionParameters | null,
): number {
  if (items === undefined) return 0;
  return (
    stateAndLocalTaxes +
    Math.max(0, items.mortgageInterest) +
    charitableAfterFloor(Math.max(0, items.charitable), contributionBase, year, parameters)
  );
}

function deductibleStateAndLocalTaxes(
  pack: ParameterPack,
  items: ItemizedDeductions | undefined,
  year: number,
  magi: number,
): number {
  return Math.min(Math.max(0, items?.stateAndLocalTaxes ?? 0), saltCapForYear(pack, year, magi));
}

/**
 * IRC § 164(b)(7): the cap on deducted state and local taxes is raised for five years, in which it
 * grows by 1 % a year. An income above a threshold, which grows likewise, loses a part or all of
 * the raise.
 */
const SALT_CAP = {
  raisedFrom: 2025,
  raisedThrough: 2029,
  yearlyIncreasePct: 1,
  otherwise: 10_000,
  firstMagiThreshold: 500_000,
  phaseDownRatePct: 30,
};

/** The most that a year's return can deduct of state and local taxes. */
export function saltCapForYear(pack: ParameterPack, year: number, magi: number): number {
  const { raisedFrom, raisedThrough, otherwise } = SALT_CAP;
  if (year < raisedFrom || year > raisedThrough) return otherwise;
  const increase = 1 + SALT_CAP.yearlyIncreasePct / 100;
  const cap = pack.federalTax.saltCap * increase ** (year - pack.year);
  const threshold = SALT_CAP.firstMagiThreshold * increase ** (year - raisedFrom);
  const excess = Math.max(0, magi - threshold);
  return Math.max(otherwise, cap - (excess * SALT_CAP.phaseDownRatePct) / 100);
}

/** IRC §§ 68(a) and 170(b)(1)(I) apply to tax years after 2025. */
const FIRST_YEAR_OF_LIMITS = 2026;

/**
 * The deductible gifts to charity. From 2026 on, these are only the gifts above a floor, which is a
 * share of the contribution base.
 */
export function charitableAfterFloor(
  charitable: number,
  contributionBase: number,
  year: number,
  parameters: AnnualCharitableDeductionParameters | null,
): number {
  if (year < FIRST_YEAR_OF_LIMITS || charitable <= 0) return charitable;
  const rate = parameters?.itemizerContributionFloorRate ?? CHARITABLE_FLOOR_RATE;
  const floor = (Math.max(0, contributionBase) * rate.numerator) / rate.denominator;
  return Math.max(0, charitable - floor);
}

/** The part of their itemized deductions that high incomes lose (IRC § 68). */
export function section68Reduction(
  pack: ParameterPack,
  filingStatus: FilingStatus,
  taxStatus: PackFilingStatus,
  itemizedBeforeLimitation: number,
  agi: number,
  seniorDeduction: number,
  year: number,
  parameters: AnnualCharitableDeductionParameters | null,
): number {
  if (year < FIRST_YEAR_OF_LIMITS || itemizedBeforeLimitation <= 0) return 0;
  const rate = parameters?.section68LimitationRate ?? SECTION_68_RATE;
  const threshold = parameters
    ? parameters.section68ThresholdByFilingStatusCents[filingStatus] / 100
    : topBracketStart(pack, taxStatus);
  const excess = Math.max(0, agi - seniorDeduction - threshold);
  return (Math.min(itemizedBeforeLimitation, excess) * rate.numerator) / rate.denominator;
}

/** `section68Reduction` begins where the 37 % bracket does. */
const TOP_RATE_PCT = 37;

function topBracketStart(pack: ParameterPack, taxStatus: PackFilingStatus): number {
  const brackets = pack.federalTax.brackets[taxStatus];
  const top = brackets.find(({ ratePct }) => ratePct === TOP_RATE_PCT) ?? brackets.at(-1);
  return top?.lowerBound ?? Number.POSITIVE_INFINITY;
}
