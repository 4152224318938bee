/*
 * Prices a part-year resident's return in one of two ways. Under `incomePercentage`, the tax of a
 * full year in the state is multiplied by an income ratio; otherwise the slice's own income is
 * priced with deductions, exemptions and caps cut to their shares. `partYearReturnOf` ties the
 * year, record, method and slice together with a cached full-year pricing, which the ratio, the
 * scaling and some reliefs read. `capShareMatters` prices the slice's income twice to see whether
 * an unsettled share of a cap changes it.
 */
import { isSameAmount } from '../amounts.ts';
import { withLikelyFacts } from './likelyFacts.ts';
import { priceState } from './priceState.ts';
import type {
  PartYearMethod,
  PartYearShare,
  RetirementRule,
  StateRecord,
} from './records/stateRecord.ts';
import type { SplitYearSlice } from './splitYearAllocation.ts';
import { stateLawOf } from './stateLaws.ts';
import { computeStateTaxableIncomeResult } from './stateTaxableIncome.ts';
import type {
  FederalOverride,
  StateTaxInput,
  StateTaxOptions,
  StateTaxYearResult,
} from './stateTaxTypes.ts';

/** A year with a move, before it is divided. */
export interface SplitYear {
  readonly input: StateTaxInput;
  /**
   * The options, with the local rate added and every charitable distribution marked as a part-year
   * resident's.
   */
  readonly options: StateTaxOptions;
  readonly rows: StateTaxOptions['retirementDistributions'];
  readonly retirementIncome: number;
  readonly taxableSocialSecurity: number;
  /**
   * The denominator of the federal ratio; the slice has a matching figure for its own months.
   */
  readonly federalAgiItems: number;
  readonly federal: () => FederalOverride;
}

/** The return that a part-year resident files in one of the year's states. */
export interface PartYearReturn {
  readonly year: SplitYear;
  readonly record: StateRecord;
  readonly method: PartYearMethod;
  readonly slice: SplitYearSlice;
  /**
   * The year's tax and income as if the household had lived in the state all year. Computed at most
   * once.
   */
  readonly fullYear: () => ReturnType<typeof priceState>;
}

export function partYearReturnOf(
  year: SplitYear,
  record: StateRecord,
  method: PartYearMethod,
  slice: SplitYearSlice,
): PartYearReturn {
  // Held by the closure, so the ratio, the scaled result and the gross income test share one
  // pricing per return.
  let fullYear: ReturnType<typeof priceState> | undefined;
  return {
    year,
    record,
    method,
    slice,
    fullYear: () => {
      // The credit is left out here exactly when `shareOfFullYear` adds it later. Both ask
      // `defersCredit`; different answers would count the credit twice or lose it.
      fullYear ??= priceState(record, { ...year.input, state: slice.span.state }, year.options, {
        credit: defersCredit(record, method),
      });
      return fullYear;
    },
  };
}

/**
 * True where the state computes its credit on the part-year tax instead of prorating a full-year
 * credit.
 */
function defersCredit(record: StateRecord, { method }: PartYearMethod): boolean {
  return method === 'incomePercentage' && stateLawOf(record.code).creditsPartYearTax === true;
}

export function partYearResult(partYear: PartYearReturn): {
  readonly result: StateTaxYearResult;
  readonly incomeRatio?: number;
} {
  const { record, method, slice } = partYear;
  if (method.method === 'incomePercentage') {
    // The ratio is also returned, because callers cannot read it from the scaled amounts.
    const ratio = incomeRatio(partYear);
    return { result: shareOfFullYear(partYear, ratio), incomeRatio: ratio };
  }
  // Deduction and exemptions can follow different shares. Any value other than `full` and `months`
  // means the income ratio.
  const shareOf = (share: PartYearShare): number => {
    if (share === 'full') return 1;
    return share === 'months' ? slice.even : incomeRatio(partYear);
  };
  const options = sliceOptions(partYear, {
    deduction: shareOf(method.standardDeduction),
    exemption: shareOf(method.exemptions),
  });
  return { result: priceState(record, slice.input, options).result };
}

function shareOfFullYear(partYear: PartYearReturn, ratio: number): StateTaxYearResult {
  const { record, method } = partYear;
  const { result } = partYear.fullYear();
  // Only the money amounts are scaled; the remaining fields are those of the full year.
  const scaled: StateTaxYearResult = {
    ...result,
    amount: result.amount * ratio,
    taxableIncome: result.taxableIncome * ratio,
    stateTax: result.stateTax * ratio,
    localTax: result.localTax * ratio,
    totalTax: result.totalTax * ratio,
    taxCredit: result.taxCredit * ratio,
  };
  const { credit } = stateLawOf(record.code);
  if (credit === undefined || !defersCredit(record, method)) return scaled;
  const { input } = partYear.year;
  // The credit sees the scaled figures. With a full-year tax of 2,000 and a ratio of 0.4, it is
  // computed on 800, and a credit of 100 leaves 700.
  const { taxableIncome, stateTax: tax } = scaled;
  const { taxCredit, warnings } = withLikelyFacts(
    record,
    input,
    sliceOptions(partYear, WHOLE_DEDUCTIONS),
    (options) => credit({ record, input, options, taxableIncome, tax }),
  );
  return {
    ...scaled,
    amount: scaled.amount - taxCredit,
    stateTax: scaled.stateTax - taxCredit,
    totalTax: scaled.totalTax - taxCredit,
    taxCredit: scaled.taxCredit + taxCredit,
    warnings: [...scaled.warnings, ...warnings],
  };
}

/**
 * The share of the year's income that the state's part-year form assigns to the resident months.
 */
function incomeRatio(partYear: PartYearReturn): number {
  // Unless the basis is federal AGI, the numerator is the slice's state income; the denominator is
  // either the full year's state income or the year's federal items. For example, 30,000 of 80,000
  // gives 0.375.
  const { year, method, slice } = partYear;
  if (method.ratioBasis === 'federalAgi') return federalRatio(partYear);
  const ofYear =
    method.ratioBasis === 'stateIncome'
      ? (partYear.fullYear().income.stateIncome ?? 0)
      : year.federalAgiItems;
  // A year without positive income gives no usable quotient, so the months decide.
  if (ofYear <= 0) return slice.even;
  // Whole deductions are passed because computing their shares could ask for this same ratio and
  // never end.
  return asShare(stateIncomeOfSlice(partYear, WHOLE_DEDUCTIONS) / ofYear);
}

function federalRatio({ year, slice }: PartYearReturn): number {
  return year.federalAgiItems > 0
    ? asShare(slice.federalAgiItems / year.federalAgiItems)
    : slice.even;
}

/**
 * Losses can push the quotient outside the range: 50,000 in the slice against 40,000 for the year
 * is 1.25 and counts as 1, while a negative slice counts as 0.
 */
function asShare(ratio: number): number {
  return Math.min(1, Math.max(0, ratio));
}

/**
 * If `capShare` is left out, `shareOfCap` supplies it from the method.
 */
interface Shares {
  readonly deduction: number;
  readonly exemption: number;
  readonly capShare?: number;
}

const WHOLE_DEDUCTIONS: Shares = { deduction: 1, exemption: 1 };

function stateIncomeOfSlice(partYear: PartYearReturn, shares: Shares): number {
  const { record, slice } = partYear;
  const options = sliceOptions(partYear, shares);
  return computeStateTaxableIncomeResult(record, slice.input, options).stateIncome ?? 0;
}

/**
 * The year's options narrowed to the slice's rows, gifts and Social Security. The federal amounts
 * stay those of the year, as do `personRows`; `yearRows` is given only when a cap is actually
 * shared.
 */
function sliceOptions(
  partYear: PartYearReturn,
  { deduction, exemption, capShare = shareOfCap(partYear) }: Shares,
): StateTaxOptions {
  const { year, slice } = partYear;
  return {
    ...year.options,
    retirementDistributions: slice.rows,
    stateIncomeComponents: undefined,
    qcdEvents: slice.qcdEvents,
    taxableSocialSecurityOverride: slice.taxableSocialSecurity,
    federalOverride: year.federal(),
    partYearSlice: {
      deduction,
      exemption,
      undated: slice.even,
      capShare,
      yearRows: capShare === 1 ? undefined : year.rows,
      personRows: year.rows,
      // A function, so that the full year is priced only if a relief asks for its gross income.
      wholeYearGrossIncome: () => partYear.fullYear().income.grossIncome ?? 0,
    },
  };
}

function shareOfCap(partYear: PartYearReturn): number {
  const { method, slice } = partYear;
  switch (method.exclusionCap) {
    case 'full':
    case 'viaTaxRatio':
      return 1;
    case 'retirementShare':
      return slice.retirementShare;
    // Uses the federal ratio rather than `incomeRatio`, which itself builds slice options and
    // would come back here.
    case 'incomeRatio':
      return federalRatio(partYear);
    // Also reached when the method does not say how caps are shared; `capShareMatters` tests that
    // assumption.
    default:
      return slice.even;
  }
}

/**
 * Whether the state's income depends on something unknown: how the state's part-year form shares
 * out a capped relief.
 */
export function capShareMatters(partYear: PartYearReturn): boolean {
  const { year, record, method } = partYear;
  // Cheap conditions come first, so that income is computed twice only when a capped rule could
  // apply. A ratio based on federal AGI is exempt, since neither that ratio nor the scaled full
  // year uses the slice's cap.
  const unsettled =
    method.exclusionCap === undefined &&
    year.retirementIncome > 0 &&
    (method.method === 'residentPeriod' || method.ratioBasis !== 'federalAgi') &&
    [record.retirementPrivate, record.retirementPublic].some((rule) =>
      isCappedForSomebody(rule, year.input.agesAlive),
    );
  if (!unsettled) return false;
  // With no `exclusionCap` set, this run takes the default share by months; the next one keeps the
  // cap whole.
  const byMonths = stateIncomeOfSlice(partYear, WHOLE_DEDUCTIONS);
  const whole = stateIncomeOfSlice(partYear, { ...WHOLE_DEDUCTIONS, capShare: 1 });
  return !isSameAmount(byMonths, whole);
}

function isCappedForSomebody(
  { kind, minAge = 0 }: RetirementRule,
  agesAlive: readonly number[] | undefined,
): boolean {
  // Unknown ages count as a possible claimant, but an empty list does not. With a `minAge` of 65,
  // ages 60 and 66 suffice.
  return kind === 'capped' && (agesAlive?.some((age) => age >= minAge) ?? true);
}
