import { byYear } from '../../records/byYear.ts';
import { schedule } from '../../records/rateSchedule.ts';
import { INCOME_PERCENTAGE, INDEXED_YEARLY, qcdConforms } from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

/**
 * The subtraction of federal income tax and the exemption credits are not modeled, so that tax
 * comes out too high.
 */
export const oregonFigures: StateFigures = {
  code: 'OR',
  name: 'Oregon',
  hasIncomeTax: true,
  taxesSocialSecurity: false,
  capitalGainsAsOrdinary: true,
  standardDeduction: byYear({
    2026: [{ single: 2_910, marriedFilingJointly: 5_820 }, 'ORS 316.695'],
  }),
  standardDeductionAge65Addition: byYear({
    2026: [{ single: 1_200, marriedFilingJointly: 1_000 }, 'ORS 316.695'],
  }),
  standardDeductionStatutoryIndexing: { ...INDEXED_YEARLY, roundToNearest: 5, rounding: 'down' },
  // The joint thresholds and the joint deduction are twice the published single amounts.
  brackets: byYear({
    2026: [
      {
        single: schedule([0, 4.75], [4_550, 6.75], [11_400, 8.75], [125_000, 9.9]),
        marriedFilingJointly: schedule([0, 4.75], [9_100, 6.75], [22_800, 8.75], [250_000, 9.9]),
      },
      'ORS 316.037',
    ],
  }),
  retirement: { kind: 'none' },
  partYear: INCOME_PERCENTAGE,
  directQcdPolicy: qcdConforms('ORS 316.048: Oregon starts from federal taxable income'),
};

export interface OregonRetirementIncomeCredit {
  readonly rate: number;
  readonly pensionCeilingSingle: number;
  readonly pensionCeilingJoint: number;
  readonly incomeThresholdSingle: number;
  readonly incomeThresholdJoint: number;
}

export const OREGON_RETIREMENT_INCOME_CREDIT = byYear<OregonRetirementIncomeCredit | null>({
  2026: [
    {
      rate: 0.09,
      pensionCeilingSingle: 7_500,
      pensionCeilingJoint: 15_000,
      incomeThresholdSingle: 15_000,
      incomeThresholdJoint: 30_000,
    },
    'ORS 316.157',
  ],
  2032: [null, 'ORS 316.157'],
});
