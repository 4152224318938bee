/*
 * Holds the Massachusetts rates, exemptions and general tax settings. The brackets are derived
 * from `MASSACHUSETTS_RATES`, the same figures that the tax function in `steps.ts` reads, so a
 * changed rate or threshold reaches both. The standard deduction is zero because the personal
 * exemptions are kept apart and applied as a step of their own.
 */
import { byYear, following } from '../../records/byYear.ts';
import { bothStatuses, schedule } from '../../records/rateSchedule.ts';
import { qcdConforms } from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

/**
 * Both rates are fractions, while `schedule` takes percentages, so the brackets multiply by 100.
 * The surtax rate comes on top of the base rate: 0.05 and 0.04 make a bracket of 9 % above the
 * threshold.
 */
export interface MassachusettsRates {
  readonly baseRate: number;
  readonly surtaxRate: number;
  readonly surtaxThreshold: number;
}

// The threshold is projected from 1,083,150 in 2025.
export const MASSACHUSETTS_RATES = byYear<MassachusettsRates>({
  2026: [{ baseRate: 0.05, surtaxRate: 0.04, surtaxThreshold: 1_107_750 }, 'M.G.L. c. 62, s. 4'],
});

export interface MassachusettsExemptionFigures {
  readonly personalExemptionSingle: number;
  readonly personalExemptionJoint: number;
  readonly personalExemptionHoh: number;
  /**
   * Added once for each person who counts, whatever the filing status.
   */
  readonly ageBlindAddition: number;
}

export const MASSACHUSETTS_EXEMPTIONS = byYear<MassachusettsExemptionFigures>({
  2026: [
    {
      personalExemptionSingle: 4_400,
      personalExemptionJoint: 8_800,
      personalExemptionHoh: 6_800,
      ageBlindAddition: 700,
    },
    'M.G.L. c. 62, s. 3(B)(b)',
  ],
});

/** By law, short-term gain is taxed at 8.5%. This is not modeled. */
export const massachusettsFigures: StateFigures = {
  code: 'MA',
  name: 'Massachusetts',
  hasIncomeTax: true,
  taxesSocialSecurity: false,
  capitalGainsAsOrdinary: true,
  standardDeduction: { single: 0, marriedFilingJointly: 0 },
  brackets: following(MASSACHUSETTS_RATES, ({ baseRate, surtaxRate, surtaxThreshold }) =>
    bothStatuses(schedule([0, baseRate * 100], [surtaxThreshold, (baseRate + surtaxRate) * 100])),
  ),
  retirement: { kind: 'none' },
  publicPensions: { kind: 'full' },
  partYear: {
    method: 'residentPeriod',
    ratioBasis: 'federalAgi',
    standardDeduction: 'full',
    exemptions: 'months',
  },
  directQcdPolicy: qcdConforms(
    'M.G.L. c. 62, s. 2: Massachusetts starts from federal gross income',
  ),
};
