/*
 * Holds Mississippi's figures as plain data. Both filing statuses share one schedule, whose first
 * 10,000 is free of tax, and only the rate above it changes from 2026 to 2030.
 */
import { byYear } from '../../records/byYear.ts';
import { bothStatuses, schedule } from '../../records/rateSchedule.ts';
import { qcdConforms, RESIDENT_PERIOD } from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

/**
 * The rate falls by a quarter point a year, so taxable income of 30,000 owes 800 in 2026 and 600
 * in 2030, both on the 20,000 above the free part. The exemption is already inside
 * `standardDeduction`; entering it again elsewhere would deduct it twice.
 */
export const mississippiFigures: StateFigures = {
  code: 'MS',
  name: 'Mississippi',
  hasIncomeTax: true,
  taxesSocialSecurity: false,
  capitalGainsAsOrdinary: true,
  // The deduction (2,300 / 4,600) plus the exemption (6,000 / 12,000).
  standardDeduction: byYear({
    2026: [
      { single: 8_300, marriedFilingJointly: 16_600 },
      'Mississippi income tax instructions for 2025',
    ],
  }),
  standardDeductionAge65Addition: byYear({
    2026: [
      { single: 1_500, marriedFilingJointly: 1_500 },
      'Mississippi income tax instructions for 2025',
    ],
  }),
  brackets: byYear({
    2026: [bothStatuses(schedule([0, 0], [10_000, 4])), 'Miss. Code 27-7-5'],
    2027: [bothStatuses(schedule([0, 0], [10_000, 3.75])), 'Miss. Code 27-7-5'],
    2028: [bothStatuses(schedule([0, 0], [10_000, 3.5])), 'Miss. Code 27-7-5'],
    2029: [bothStatuses(schedule([0, 0], [10_000, 3.25])), 'Miss. Code 27-7-5'],
    2030: [bothStatuses(schedule([0, 0], [10_000, 3])), 'Miss. Code 27-7-5'],
  }),
  // Distributions are exempt unless they are early. `minAge` decides what counts as early.
  retirement: byYear({
    2026: [{ kind: 'full', minAge: 59.5 }, 'Miss. Code 27-7-15'],
  }),
  partYear: RESIDENT_PERIOD,
  directQcdPolicy: qcdConforms('Miss. Code 27-7-15: retirement distributions are exempt'),
};
