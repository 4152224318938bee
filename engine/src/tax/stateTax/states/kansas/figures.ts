/*
 * Supplies the Kansas tax figures for 2026 and the codes of the pension systems that the state
 * exempts. Figures tied to a year go through byYear, each beside its legal source. The steps look
 * up the codes for the year at hand and match each pension against them.
 */
import { byYear } from '../../records/byYear.ts';
import { schedule } from '../../records/rateSchedule.ts';
import { INCOME_PERCENTAGE, qcdConforms } from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

/**
 * Bracket pairs give the income where a rate starts and the rate in percent: a single taxable
 * income of 30,000 owes 23,000 × 5.2% + 7,000 × 5.58% = 1,586.60.
 */
export const kansasFigures: StateFigures = {
  code: 'KS',
  name: 'Kansas',
  hasIncomeTax: true,
  taxesSocialSecurity: false,
  capitalGainsAsOrdinary: true,
  // The deduction (3,605 / 8,240) plus the exemption (9,160 / 18,320).
  standardDeduction: byYear({
    2026: [{ single: 12_765, marriedFilingJointly: 26_560 }, 'K.S.A. 79-32,119'],
  }),
  standardDeductionAge65Addition: byYear({
    2026: [{ single: 850, marriedFilingJointly: 700 }, 'K.S.A. 79-32,119'],
  }),
  brackets: byYear({
    2026: [
      {
        single: schedule([0, 5.2], [23_000, 5.58]),
        marriedFilingJointly: schedule([0, 5.2], [46_000, 5.58]),
      },
      'K.S.A. 79-32,110',
    ],
  }),
  retirement: { kind: 'none' },
  publicPensions: { kind: 'full' },
  partYear: { ...INCOME_PERCENTAGE, ratioBasis: 'stateIncome' },
  directQcdPolicy: qcdConforms(
    'K.S.A. 79-32,117: Kansas starts from federal adjusted gross income; gifts claimed for listed Kansas credits are added back',
  ),
};

/**
 * Codes are compared as exact strings. US-MILITARY and KS-WASHBURN-403B are repeated as constants
 * in steps.ts and must match there, or those pensions lose their exemption.
 */
export const KANSAS_NAMED_PLAN_CODES = byYear<readonly string[]>({
  2026: [
    [
      'US-MILITARY',
      'CSRS',
      'FERS',
      'FSRDS',
      'KPERS',
      'KS-POLICE-FIRE',
      'KS-JUDGES',
      'KS-SCHOOL',
      'KS-FIRST-CLASS-CITY',
      'KS-WASHBURN-403B',
    ],
    'K.S.A. 79-32,117',
  ],
});
