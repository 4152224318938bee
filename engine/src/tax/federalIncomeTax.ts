/*
 * Computes a household's federal income tax for a year in one pass, where each figure rests on
 * those before it. Income without benefits decides how much of the benefits is taxable, which
 * gives AGI, then the deduction, and then taxable income split into an ordinary and a preferential
 * part. The regular tax on these parts is the yardstick for the minimum tax, and the tax on net
 * investment income is added separately. The headroom for gains is computed afterwards from the
 * finished deduction, because callers that don't need it can skip that cost.
 */
import { indexFederalTaxPack } from '../params/indexing.ts';
import type { PackFilingStatus, ParameterPack, TaxBracket } from '../params/lawPack.ts';
import { packForYear } from '../params/packForYear.ts';
import { federalDeduction } from './deductions.ts';
import { jointReturnFilingStatus, taxParameterFilingStatus } from './filingStatus.ts';
import {
  amtExemptionAfterPhaseOut,
  capitalGainsTaxStacked,
  tentativeMinimumTax,
} from './preferentialAndMinimumTax.ts';
import { taxableSocialSecurity } from './taxableSocialSecurity.ts';
import type { FederalTaxInput } from './taxInput.ts';
import { zeroRateLtcgHeadroom } from './zeroRateLtcgHeadroom.ts';

export interface FederalTaxFigures {
  readonly year: number;
  /**
   * Whether the income-tax figures are those of another year, because the year's own are not
   * loaded.
   */
  readonly usesStandInPack: boolean;
  readonly taxableSocialSecurity: number;
  /**
   * Can be negative when a loss exceeds the other income; `agi` is the same amount but at least 0.
   */
  readonly agiBeforeFloor: number;
  readonly agi: number;
  readonly magi: number;
  readonly niitMagi: number;
  readonly deduction: number;
  readonly seniorDeduction: number;
  readonly itemized: boolean;
  readonly section68Limitation: number;
  readonly taxableIncome: number;
  readonly ordinaryTaxable: number;
  readonly preferentialIncome: number;
  readonly ordinaryTax: number;
  readonly capitalGainsTax: number;
  /**
   * Includes the part of the deduction that the minimum tax disallows, not only the preference
   * items of the input.
   */
  readonly amtPreferenceItems: number;
  readonly alternativeMinimumTaxableIncome: number;
  readonly amtExemption: number;
  /**
   * The full amount before the regular tax is subtracted; only `alternativeMinimumTax` is added to
   * the total.
   */
  readonly tentativeMinimumTax: number;
  readonly alternativeMinimumTax: number;
  readonly niit: number;
  readonly totalTax: number;
}

export interface FederalTaxResult extends FederalTaxFigures {
  /** Further long-term gain that would still be taxed at 0 %. */
  readonly zeroRateLtcgHeadroom: number;
}

/** A household's federal income tax for one year, with the figures on the way to it. */
export function computeFederalTax(input: FederalTaxInput): FederalTaxResult {
  const figures = federalTaxFigures(input);
  return { ...figures, zeroRateLtcgHeadroom: headroomBeside(input, figures.deduction) };
}

/**
 * Like `computeFederalTax`, but without `zeroRateLtcgHeadroom`, whose search can take several times
 * as long as all the rest.
 */
export function federalTaxFigures(input: FederalTaxInput): FederalTaxFigures {
  const { year } = input;
  const pack = indexedPack(input);
  const taxStatus = taxParameterFilingStatus(input.filingStatus);

  const qualifiedDividends = atLeastZero(input.qualifiedDividends);
  // A loss is left out here but lowers AGI below. With 50,000 of ordinary income, a loss of 3,000
  // and dividends of 1,000, AGI is 48,000 and the preferential income stays 1,000.
  const preferential = atLeastZero(input.capitalGains) + qualifiedDividends;
  const agiExcludingSs =
    atLeastZero(input.ordinaryIncome) + input.capitalGains + qualifiedDividends;
  const taxableBenefits = taxableSocialSecurity(
    pack,
    jointReturnFilingStatus(input.filingStatus),
    agiExcludingSs,
    input.ssBenefits,
    input.taxExemptInterest,
    input.foreignExclusionAddback,
  );
  const agiBeforeFloor = agiExcludingSs + taxableBenefits;
  const agi = atLeastZero(agiBeforeFloor);
  const magi = agi + atLeastZero(input.foreignExclusionAddback);
  // The fallback applies only if the net add-back is undefined; an explicit 0 is kept.
  const niitMagi =
    agi + atLeastZero(input.niitSection911A1NetAddback ?? input.foreignExclusionAddback);

  const { deduction, seniorDeduction, itemized, section68Limitation, disallowedForMinimumTax } =
    federalDeduction(pack, input, agi, magi);
  const taxableIncome = atLeastZero(agi - deduction);
  // The deduction uses up ordinary income first, and preferential income shrinks only when taxable
  // income is smaller than it. The two parts always add up to taxable income.
  const preferentialIncome = Math.min(preferential, taxableIncome);
  const ordinaryTaxable = taxableIncome - preferentialIncome;
  const ordinaryTax = bracketTax(pack.federalTax.brackets[taxStatus], ordinaryTaxable);
  const capitalGainsTax = capitalGainsTaxStacked(
    pack,
    taxStatus,
    ordinaryTaxable,
    preferentialIncome,
  );
  const regularTax = ordinaryTax + capitalGainsTax;

  const amtPreferenceItems = atLeastZero(input.amtPreferenceItems) + disallowedForMinimumTax;
  // Adding the disallowed deduction back undoes its subtraction: a couple with a gain of 2,000,000
  // has taxable income of 1,967,800, but 2,000,000 here.
  const amtIncome = atLeastZero(taxableIncome + amtPreferenceItems);
  const amtExemption = amtExemptionAfterPhaseOut(pack, taxStatus, amtIncome);
  // Takes the uncapped `preferential`, because the base of the minimum tax can hold gains that the
  // deduction removed from taxable income.
  const minimumTax = tentativeMinimumTax(
    pack,
    taxStatus,
    atLeastZero(amtIncome - amtExemption),
    preferential,
    ordinaryTaxable,
  );
  const alternativeMinimumTax = atLeastZero(minimumTax - regularTax);

  // Ordinary dividends must not include the qualified ones, which `preferential` already holds.
  // Neither they nor the interest are added to AGI, so `ordinaryIncome` has to contain both.
  const investmentIncome =
    preferential + atLeastZero(input.taxableInterestIncome) + atLeastZero(input.ordinaryDividends);
  const niit = netInvestmentIncomeTax(pack, taxStatus, investmentIncome, niitMagi);

  return {
    year,
    usesStandInPack: packForYear(year).isStandIn,
    taxableSocialSecurity: taxableBenefits,
    agiBeforeFloor,
    agi,
    magi,
    niitMagi,
    deduction,
    seniorDeduction,
    itemized,
    section68Limitation,
    taxableIncome,
    ordinaryTaxable,
    preferentialIncome,
    ordinaryTax,
    capitalGainsTax,
    amtPreferenceItems,
    alternativeMinimumTaxableIncome: amtIncome,
    amtExemption,
    tentativeMinimumTax: minimumTax,
    alternativeMinimumTax,
    niit,
    totalTax: regularTax + alternativeMinimumTax + niit,
  };
}

function indexedPack({ year, inflationScale = 1 }: FederalTaxInput): ParameterPack {
  return indexFederalTaxPack(packForYear(year).pack, inflationScale);
}

function atLeastZero(amount = 0): number {
  return Math.max(0, amount);
}

/** The tax of a schedule of brackets, each of which reaches to the start of the next. */
export function bracketTax(brackets: readonly TaxBracket[], taxable: number): number {
  // The brackets must be in ascending order, since the loop stops at the first one that starts at
  // or above the amount.
  let tax = 0;
  for (let index = 0; index < brackets.length; index += 1) {
    const bracket = brackets[index];
    if (bracket === undefined || bracket.lowerBound >= taxable) break;
    const upperBound = brackets[index + 1]?.lowerBound ?? Number.POSITIVE_INFINITY;
    tax += ((Math.min(taxable, upperBound) - bracket.lowerBound) * bracket.ratePct) / 100;
  }
  return tax;
}

/** IRC § 1411. */
function netInvestmentIncomeTax(
  pack: ParameterPack,
  taxStatus: PackFilingStatus,
  investmentIncome: number,
  niitMagi: number,
): number {
  const { ratePct, magiThreshold } = pack.niit;
  // The lesser of the two is taxed: investment income of 34,000 with an income 10,000 above the
  // threshold costs 3.8 % of 10,000, or 380.
  const taxed = Math.min(investmentIncome, atLeastZero(niitMagi - magiThreshold[taxStatus]));
  return (taxed * ratePct) / 100;
}

function headroomBeside(input: FederalTaxInput, deduction: number): number {
  const { capitalGains } = input;
  // A loss lowers ordinary income and a gain is passed on its own, so at most one of the two
  // arguments reflects `capitalGains`. Wages of 40,000 with a loss of 3,000 count as 37,000, which
  // widens the room by 3,000.
  return zeroRateLtcgHeadroom(
    indexedPack(input),
    taxParameterFilingStatus(input.filingStatus),
    atLeastZero(input.ordinaryIncome) + Math.min(0, capitalGains),
    atLeastZero(capitalGains),
    atLeastZero(input.qualifiedDividends),
    input.ssBenefits,
    deduction,
    input.taxExemptInterest,
    input.foreignExclusionAddback,
    jointReturnFilingStatus(input.filingStatus),
  );
}
