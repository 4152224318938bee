/*
 * Builds the rows that tie a year's taxable income to the amounts the solver may choose. Income is
 * kept in two parts, a constant known beforehand and terms in the year's variables, and the
 * constants go to the right-hand sides. One row sets a floor under taxable income, optional rows
 * add taxed benefits and the phase-out of the senior deduction, and split rows divide the income
 * among brackets. The variables are shared by name across rows, with `t` as the year's suffix.
 */
import { TIER_50_SHARE, TIER_85_SHARE } from '../../tax/taxableSocialSecurity.ts';
import type { BracketSegment, OptimizerYear, SsTaxability } from '../types/input.ts';
import type { Row, Term } from './lpText.ts';
import { bracketSegments, pack65Deduction } from './yearLaw.ts';

/**
 * A year's taxable income in the conversion model: what is given, and what follows from choices.
 */
export interface ModelIncome {
  /**
   * Ends the year's variable names, as in `conv3`, and keeps the years apart within one program.
   */
  readonly t: number;
  readonly year: OptimizerYear;
  /**
   * The constant part of the income measure. The whole is this plus the sum of `magiTerms`.
   */
  readonly magiBase: number;
  readonly magiTerms: readonly Term[];
  /** Taxable income, cut by federal and by state brackets. */
  readonly segments: readonly TaxSegment[];
  readonly rows: readonly Row[];
}

interface TaxSegment extends BracketSegment {
  readonly variable: string;
}

/**
 * If at least this share of the benefits is taxed, the model assumes that conversions do not raise
 * it any more.
 */
const FULLY_TAXED_BENEFITS = TIER_85_SHARE - 0.005;

export function modelIncome(
  year: OptimizerYear,
  t: number,
  gainFraction: number,
  hasSeniorDeduction: boolean,
): ModelIncome {
  const { ssTaxability } = year;
  // Benefits get a variable only while more of them can become taxed. With a top share of 0.85 the
  // limit is 0.845: of benefits of 20,000, a taxed part of 16,900 or more counts as fixed and
  // stays in the given income.
  const benefits =
    ssTaxability &&
    ssTaxability.ssBenefits > 1 &&
    ssTaxability.taxableSsBase < FULLY_TAXED_BENEFITS * ssTaxability.ssBenefits
      ? ssTaxability
      : undefined;
  const givenIncome =
    year.ordinaryIncomeBase +
    year.committedOrdinaryIncome -
    year.forcedDistributionOrdinaryIncomeExclusion;
  // The taxed part is taken out when `taxss` stands for it, or it would count twice.
  const ordinaryBase = givenIncome - (benefits?.taxableSsBase ?? 0);
  const magiBase = ordinaryBase + year.capitalGainsBase;
  const ordinaryTerms: Term[] = [
    [`conv${t}`, year.rothConversionTaxableFraction],
    [`wt${t}`, year.traditionalWithdrawalTaxableFraction],
    [`wi${t}`, 1],
  ];
  // Of a `wtax` withdrawal only the gain counts, and only here: it raises the wider income measure
  // but not the floor under `ti`, which uses `ordinaryTerms`.
  const chosenTerms: Term[] = [...ordinaryTerms, [`wtax${t}`, gainFraction]];
  const benefitTerms: Term[] = benefits ? [[`taxss${t}`, 1]] : [];
  const magiTerms = [...chosenTerms, ...benefitTerms];
  const senior = hasSeniorDeduction ? seniorDeduction(year, givenIncome) : null;
  const federal = segmentVariables(`fseg${t}`, bracketSegments(year.pack, year.filingStatus));
  // Without state brackets the list is empty and the state split row is left out. A split over no
  // segments would read `ti` = 0 and forbid taxable income.
  const state = segmentVariables(`sseg${t}`, year.stateBrackets ?? []);
  // In the `tifloor` row the deductions lower the floor and `srd` gives back the phased-out part.
  // With a base of 50,000, a deduction of 16,000 and a senior amount of 6,000, the floor is 28,000
  // before choices, and an `srd` of 600 lifts it to 28,600.
  return {
    t,
    year,
    magiBase,
    magiTerms,
    segments: [...federal, ...state],
    rows: [
      [
        `tifloor${t}`,
        [
          [`ti${t}`, 1],
          ...scaled(ordinaryTerms, -1),
          ...scaled(benefitTerms, -1),
          [`srd${t}`, senior ? -1 : 0],
        ],
        '>=',
        ordinaryBase - pack65Deduction(year) - (senior?.amount ?? 0),
      ],
      ...(benefits ? benefitRows(year, t, benefits, magiBase, chosenTerms) : []),
      ...(senior ? [phaseOutRow(t, senior, magiBase, magiTerms)] : []),
      splitRow(`fsplit${t}`, t, federal),
      ...(state.length > 0 ? [splitRow(`ssplit${t}`, t, state)] : []),
    ],
  };
}

/**
 * The taxed part of Social Security benefits is at least as high as each of two linear functions of
 * provisional income.
 */
function benefitRows(
  { pack, filingStatus }: OptimizerYear,
  t: number,
  { ssBenefits, provisionalIncomeAddbacks }: SsTaxability,
  magiBase: number,
  chosenTerms: readonly Term[],
): Row[] {
  const { tier50Start, tier85Start } = pack.ssBenefitTaxation;
  const [start50, start85] = [tier50Start[filingStatus], tier85Start[filingStatus]];
  // Half of the benefits counts here, not their taxed part, which is why `magiBase` must already
  // be without it.
  const provisionalIncome = magiBase + provisionalIncomeAddbacks + 0.5 * ssBenefits;
  // What is taxed when the upper tier begins. For benefits of 24,000 and starts of 25,000 and
  // 34,000 it is the lesser of 12,000 and 4,500. At a provisional income of 40,000, row a then
  // asks for 7,500 and row b for 4,500 + 0.85 × 6,000 = 9,600, so row b decides. At 30,000 row a
  // decides, with 2,500 against 1,100.
  const below85 = Math.min(0.5 * ssBenefits, TIER_50_SHARE * (start85 - start50));
  const row = (name: string, share: number, least: number): Row => [
    name,
    [[`taxss${t}`, 1], ...scaled(chosenTerms, -share)],
    '>=',
    least,
  ];
  return [
    row(`taxss${t}a`, TIER_50_SHARE, TIER_50_SHARE * (provisionalIncome - start50)),
    row(`taxss${t}b`, TIER_85_SHARE, below85 + TIER_85_SHARE * (provisionalIncome - start85)),
  ];
}

interface SeniorDeduction {
  readonly amount: number;
  readonly phaseOutRate: number;
  readonly phaseOutStart: number;
}

/** Null where there is none, or where income takes all of it before anything is converted. */
function seniorDeduction(year: OptimizerYear, givenIncome: number): SeniorDeduction | null {
  const { filingStatus, peopleAged65Plus } = year;
  const rule = year.pack.federalTax.seniorDeduction;
  if (peopleAged65Plus === 0 || year.year > rule.lastApplicableYear) return null;
  const amount = rule.amountPerPerson * peopleAged65Plus;
  // The rate grows with the number of people, as the amount does. Two people with 6,000 each at 6
  // % have 12,000 that shrinks by 0.12 per dollar, so it is gone 100,000 above the start.
  const phaseOutRate = (rule.phaseOutRatePct / 100) * peopleAged65Plus;
  const phaseOutStart = rule.magiPhaseOutStart[filingStatus];
  const magi = givenIncome + year.capitalGainsBase + year.baselineRmd + year.inheritedDistribution;
  // From this income on, `srd` would have to reach the whole amount or more. Null drops both the
  // deduction and its phase-out row.
  if (magi >= phaseOutStart + amount / phaseOutRate) return null;
  return { amount, phaseOutRate, phaseOutStart };
}

const phaseOutRow = (
  t: number,
  { phaseOutRate, phaseOutStart }: SeniorDeduction,
  magiBase: number,
  magiTerms: readonly Term[],
): Row => [
  `srd${t}`,
  [[`srd${t}`, 1], ...scaled(magiTerms, -phaseOutRate)],
  '>=',
  phaseOutRate * (magiBase - phaseOutStart),
];

const segmentVariables = (name: string, segments: readonly BracketSegment[]): TaxSegment[] =>
  segments.map((segment, index) => ({ ...segment, variable: `${name}_${index}` }));

/**
 * Taxable income less its segments must be 0, so each dollar of it lies in some bracket.
 */
const splitRow = (name: string, t: number, segments: readonly TaxSegment[]): Row => [
  name,
  [[`ti${t}`, 1], ...segments.map(({ variable }): Term => [variable, -1])],
  '=',
  0,
];

const scaled = (terms: readonly Term[], factor: number): Term[] =>
  terms.map(([variable, coefficient]) => [variable, coefficient * factor]);
