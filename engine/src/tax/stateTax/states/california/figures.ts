import { byYear } from '../../records/byYear.ts';
import { schedule } from '../../records/rateSchedule.ts';
import { INCOME_PERCENTAGE, INDEXED_YEARLY, qcdConforms } from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

/** The exemption credits are not modeled. */
export const californiaFigures: StateFigures = {
  code: 'CA',
  name: 'California',
  hasIncomeTax: true,
  taxesSocialSecurity: false,
  capitalGainsAsOrdinary: true,
  // Projected: the amount of 2025, raised as the brackets were.
  standardDeduction: byYear({
    2026: [
      { single: 5_900, marriedFilingJointly: 11_800 },
      'California Form 540 for 2025, indexed',
    ],
  }),
  standardDeductionStatutoryIndexing: { ...INDEXED_YEARLY, roundToNearest: 1 },
  brackets: byYear({
    2026: [
      {
        single: schedule(
          [0, 1],
          [11_456, 2],
          [27_157, 4],
          [42_861, 6],
          [59_498, 8],
          [75_197, 9.3],
          [384_109, 10.3],
          [460_927, 11.3],
          [768_213, 12.3],
          [1_000_000, 13.3],
        ),
        marriedFilingJointly: schedule(
          [0, 1],
          [22_912, 2],
          [54_314, 4],
          [85_722, 6],
          [118_996, 8],
          [150_394, 9.3],
          [768_218, 10.3],
          [921_854, 11.3],
          [1_000_000, 12.3],
          [1_536_426, 13.3],
        ),
      },
      'Cal. Rev. & Tax. Code 17041; schedules X and Y for 2026',
    ],
    2031: [
      {
        single: schedule([0, 1], [11_079, 2], [26_264, 4], [41_452, 6], [57_542, 8], [72_724, 9.3]),
        marriedFilingJointly: schedule(
          [0, 1],
          [22_158, 2],
          [52_528, 4],
          [82_904, 6],
          [115_084, 8],
          [145_448, 9.3],
        ),
      },
      'Cal. Const. art. XIII, s. 36: the rates above 9.3% end with 2030.',
    ],
  }),
  retirement: { kind: 'none' },
  partYear: { ...INCOME_PERCENTAGE, ratioBasis: 'stateIncome' },
  directQcdPolicy: qcdConforms('Cal. Rev. & Tax. Code 17501: federal retirement-plan rules apply'),
};

export interface CaliforniaMilitaryExclusions {
  readonly agiLimitJoint: number;
  readonly agiLimitNonjoint: number;
  readonly retirementCap: number;
  readonly survivorBenefitCap: number;
}

export const CALIFORNIA_MILITARY_EXCLUSIONS = byYear<CaliforniaMilitaryExclusions | null>({
  2026: [
    {
      agiLimitJoint: 250_000,
      agiLimitNonjoint: 125_000,
      retirementCap: 20_000,
      survivorBenefitCap: 20_000,
    },
    'Budget act of 2025, as commonly reported',
  ],
  2030: [null, 'Budget act of 2025, as commonly reported'],
});
