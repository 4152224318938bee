import { byYear } from '../../records/byYear.ts';
import { schedule } from '../../records/rateSchedule.ts';
import { INCOME_PERCENTAGE, INDEXED_YEARLY, qcdConforms } from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

/** The figures of 2026 that the law indexes are projected, by the formula of the statute. */
export const vermontFigures: StateFigures = {
  code: 'VT',
  name: 'Vermont',
  hasIncomeTax: true,
  taxesSocialSecurity: true,
  capitalGainsAsOrdinary: true,
  // The deduction (7,850 / 15,700) plus the exemption (5,400 / 10,800).
  standardDeduction: byYear({
    2026: [{ single: 13_250, marriedFilingJointly: 26_500 }, '32 V.S.A. 5811'],
  }),
  standardDeductionAge65Addition: byYear({
    2026: [{ single: 1_300, marriedFilingJointly: 1_300 }, '32 V.S.A. 5811'],
  }),
  standardDeductionStatutoryIndexing: { ...INDEXED_YEARLY, roundToNearest: 50, rounding: 'down' },
  brackets: byYear({
    2026: [
      {
        single: schedule([0, 3.35], [50_750, 6.6], [122_850, 7.6], [256_300, 8.75]),
        marriedFilingJointly: schedule([0, 3.35], [84_700, 6.6], [204_750, 7.6], [312_050, 8.75]),
      },
      '32 V.S.A. 5822',
    ],
  }),
  bracketsHeadOfHousehold: byYear({
    2026: [schedule([0, 3.35], [68_000, 6.6], [175_500, 7.6], [284_150, 8.75]), '32 V.S.A. 5822'],
  }),
  bracketsMarriedFilingSeparately: byYear({
    2026: [schedule([0, 3.35], [42_350, 6.6], [102_375, 7.6], [156_025, 8.75]), '32 V.S.A. 5822'],
  }),
  retirement: { kind: 'none' },
  partYear: INCOME_PERCENTAGE,
  directQcdPolicy: qcdConforms(
    '32 V.S.A. 5811(21): Vermont starts from federal adjusted gross income',
  ),
};

export interface VermontExtras {
  readonly minimumTaxAgiThreshold: number;
  readonly minimumTaxRate: number;
  readonly civilServiceCap: number;
  readonly civilServiceFullThroughNonjoint: number;
  readonly civilServiceFullThroughJoint: number;
  readonly civilServiceZeroAtNonjoint: number;
  readonly civilServiceZeroAtJoint: number;
  readonly militaryFullThrough: number;
  readonly militaryZeroAt: number;
}

export const VERMONT_EXTRAS = byYear<VermontExtras>({
  2026: [
    {
      minimumTaxAgiThreshold: 150_000,
      minimumTaxRate: 0.03,
      civilServiceCap: 10_000,
      civilServiceFullThroughNonjoint: 55_000,
      civilServiceFullThroughJoint: 70_000,
      civilServiceZeroAtNonjoint: 65_000,
      civilServiceZeroAtJoint: 80_000,
      militaryFullThrough: 125_000,
      militaryZeroAt: 175_000,
    },
    '32 V.S.A. 5822, 5830e',
  ],
});
