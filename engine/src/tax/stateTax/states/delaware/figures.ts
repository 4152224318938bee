/*
 * Holds Delaware's figures by year. The general record has entries for 2026 only and includes the
 * per-person cap and minimum age of the higher exclusion. The separate pension table runs to 2029,
 * because its military cap rises each year while the ordinary cap stays at 2,000.
 */
import { byYear } from '../../records/byYear.ts';
import { bothStatuses, schedule } from '../../records/rateSchedule.ts';
import { INCOME_PERCENTAGE, qcdConforms } from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

/** The personal credits are not modeled. */
export const delawareFigures: StateFigures = {
  code: 'DE',
  name: 'Delaware',
  hasIncomeTax: true,
  taxesSocialSecurity: false,
  capitalGainsAsOrdinary: true,
  standardDeduction: byYear({
    2026: [{ single: 3_250, marriedFilingJointly: 6_500 }, '30 Del. C. 1108'],
  }),
  standardDeductionAge65Addition: byYear({
    2026: [{ single: 2_500, marriedFilingJointly: 2_500 }, '30 Del. C. 1108'],
  }),
  brackets: byYear({
    2026: [
      bothStatuses(
        schedule(
          [0, 0],
          [2_000, 2.2],
          [5_000, 3.9],
          [10_000, 4.8],
          [20_000, 5.2],
          [25_000, 5.55],
          [60_000, 6.6],
        ),
      ),
      '30 Del. C. 1102',
    ],
  }),
  retirement: byYear({
    2026: [{ kind: 'capped', capPerPerson: 12_500, minAge: 60 }, '30 Del. C. 1106'],
  }),
  partYear: INCOME_PERCENTAGE,
  directQcdPolicy: qcdConforms(
    '30 Del. C. 1105: Delaware starts from federal adjusted gross income',
  ),
};

/**
 * In 2027, someone under 60 with 5,000 ordinary and 14,000 military deducts the larger of 2,000
 * and 14,000, so 14,000.
 */
export interface DelawarePension {
  /**
   * Applies only below the minimum age. From then on, the record's `capPerPerson` takes its place.
   */
  readonly ordinaryCap: number;
  /**
   * Limits military pay taken by itself, at any age.
   */
  readonly militaryCap: number;
}

/**
 * Under 60, the deduction up to `ordinaryCap` or that up to `militaryCap` applies, whichever is
 * larger. From 60 on, military pay is exempt at least up to `militaryCap`.
 */
export const DELAWARE_PENSION = byYear<DelawarePension>({
  2026: [{ ordinaryCap: 2_000, militaryCap: 12_500 }, '30 Del. C. 1106'],
  2027: [{ ordinaryCap: 2_000, militaryCap: 15_000 }, '30 Del. C. 1106'],
  2028: [{ ordinaryCap: 2_000, militaryCap: 20_000 }, '30 Del. C. 1106'],
  2029: [{ ordinaryCap: 2_000, militaryCap: 25_000 }, '30 Del. C. 1106'],
});
