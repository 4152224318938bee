/*
 * Supplies Maryland's figures: the general state record, plus two yearly tables for rules that the
 * record does not hold, the public-safety subtraction and the capital gain surtax. The record
 * alone covers the deduction with its phaseout, the brackets, the pension cap and the military
 * exclusion. Each table entry pairs its value with a source, and some of these values are
 * provisional.
 */
import { byYear } from '../../records/byYear.ts';
import { schedule } from '../../records/rateSchedule.ts';
import { qcdConforms, RESIDENT_PERIOD } from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

/**
 * The phaseout tiers add up and take away just the exemption part of the deduction. For a single
 * filer, 6,600 drops by 1,600 past 100,000 to 5,000, by 800 past 125,000 to 4,200, and by 800 past
 * 150,000 to 3,400, which is the minimum. The joint 13,250 falls the same way to 10,050, 8,450 and
 * 6,850. A change to the deduction, a tier or the minimum must keep these sums in agreement.
 */
export const marylandFigures: StateFigures = {
  code: 'MD',
  name: 'Maryland',
  hasIncomeTax: true,
  taxesSocialSecurity: false,
  capitalGainsAsOrdinary: true,
  // The deduction (3,400 / 6,850) plus the exemption (3,200 / 6,400), which falls away with income.
  standardDeduction: byYear({
    2026: [
      { single: 6_600, marriedFilingJointly: 13_250 },
      'Md. Tax-General 10-217, by HB 352 of 2025',
    ],
  }),
  standardDeductionAge65Addition: byYear({
    2026: [
      { single: 1_000, marriedFilingJointly: 1_000 },
      'Md. Tax-General 10-217, by HB 352 of 2025',
    ],
  }),
  standardDeductionPhaseout: byYear({
    2026: [
      {
        single: {
          minimum: 3_400,
          tiers: [
            { phaseoutStart: 100_000, reductionPerStep: 1_600 },
            { phaseoutStart: 125_000, reductionPerStep: 800 },
            { phaseoutStart: 150_000, reductionPerStep: 800 },
          ],
        },
        marriedFilingJointly: {
          minimum: 6_850,
          tiers: [
            { phaseoutStart: 150_000, reductionPerStep: 3_200 },
            { phaseoutStart: 175_000, reductionPerStep: 1_600 },
            { phaseoutStart: 200_000, reductionPerStep: 1_600 },
          ],
        },
      },
      'Md. Tax-General 10-217, by HB 352 of 2025',
    ],
  }),
  standardDeductionPhaseoutOn: 'federalAgi',
  brackets: byYear({
    2026: [
      {
        single: schedule(
          [0, 2],
          [1_000, 3],
          [2_000, 4],
          [3_000, 4.75],
          [100_000, 5],
          [125_000, 5.25],
          [150_000, 5.5],
          [250_000, 5.75],
          [500_000, 6.25],
          [1_000_000, 6.5],
        ),
        marriedFilingJointly: schedule(
          [0, 2],
          [1_000, 3],
          [2_000, 4],
          [3_000, 4.75],
          [150_000, 5],
          [175_000, 5.25],
          [225_000, 5.5],
          [300_000, 5.75],
          [600_000, 6.25],
          [1_200_000, 6.5],
        ),
      },
      'Md. Tax-General 10-105, by HB 352 of 2025',
    ],
  }),
  // This cap is lower than that of 2025, which was 41,200. Check it when Maryland's forms for 2026
  // are published.
  retirement: byYear({
    2026: [{ kind: 'capped', capPerPerson: 40_600, minAge: 65 }, 'Md. Tax-General 10-209'],
  }),
  militaryRetirementExclusion: byYear({
    2026: [
      {
        byAge: [
          { minAge: 0, cap: 12_500 },
          { minAge: 55, cap: 20_000 },
        ],
        survivor: 'retiredPay',
      },
      'Md. Tax-General 10-207',
    ],
  }),
  partYear: { ...RESIDENT_PERIOD, ratioBasis: 'stateOverFederalAgi' },
  directQcdPolicy: qcdConforms(
    'Md. Tax-General 10-203: Maryland starts from federal adjusted gross income',
  ),
};

/**
 * Describes a subtraction tied to one plan code and a minimum age, with a dollar amount that
 * differs by year.
 */
export interface MarylandPublicSafetySubtraction {
  readonly amount: number;
  readonly minAge: number;
  readonly planSystemCode: string;
}

/**
 * The age and plan code are shared by all five years, so each entry below states only its amount.
 */
const PUBLIC_SAFETY = { minAge: 55, planSystemCode: 'MD-PUBLIC-SAFETY' };

/**
 * The amount rises by 1,000 a year, from 16,000 in 2026 to 20,000 in 2030.
 */
export const MARYLAND_PUBLIC_SAFETY_SUBTRACTION = byYear<MarylandPublicSafetySubtraction>({
  2026: [{ amount: 16_000, ...PUBLIC_SAFETY }, 'Projected back from the steps of later years'],
  2027: [{ amount: 17_000, ...PUBLIC_SAFETY }, 'Md. Tax-General 10-207(mm)'],
  2028: [{ amount: 18_000, ...PUBLIC_SAFETY }, 'Md. Tax-General 10-207(mm)'],
  2029: [{ amount: 19_000, ...PUBLIC_SAFETY }, 'Md. Tax-General 10-207(mm)'],
  2030: [{ amount: 20_000, ...PUBLIC_SAFETY }, 'Md. Tax-General 10-207(mm)'],
});

/** The surtax is on the whole net capital gain, if federal AGI is above the threshold. */
export interface MarylandCapitalGainSurtax {
  readonly agiThreshold: number;
  /**
   * A fraction, unlike the percentages in the bracket schedules: 0.02 of a 50,000 gain is 1,000.
   */
  readonly rate: number;
}

export const MARYLAND_CAPITAL_GAIN_SURTAX = byYear<MarylandCapitalGainSurtax>({
  2026: [{ agiThreshold: 350_000, rate: 0.02 }, 'HB 352 of 2025'],
});
