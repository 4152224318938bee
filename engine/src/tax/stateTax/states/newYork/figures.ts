import type { PerStatus } from '../../../../params/lawPack.ts';
import { byYear } from '../../records/byYear.ts';
import { schedule } from '../../records/rateSchedule.ts';
import { INCOME_PERCENTAGE, qcdConforms } from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';
import type { StateBracketRow } from '../../records/stateRecord.ts';

/** The recapture of the lower rates above 107,650 of AGI is not modeled. */
export const newYorkFigures: StateFigures = {
  code: 'NY',
  name: 'New York',
  hasIncomeTax: true,
  taxesSocialSecurity: false,
  capitalGainsAsOrdinary: true,
  standardDeduction: byYear({
    2026: [{ single: 8_000, marriedFilingJointly: 16_050 }, 'Form IT-201 instructions for 2025'],
  }),
  brackets: byYear({
    2026: [
      {
        single: schedule(
          [0, 3.9],
          [8_500, 4.4, 332],
          [11_700, 5.15, 473],
          [13_900, 5.4, 586],
          [80_650, 5.9, 4_191],
          [215_400, 6.85, 12_141],
          [1_077_550, 9.65, 71_198],
          [5_000_000, 10.3, 449_714],
          [25_000_000, 10.9, 2_509_714],
        ),
        marriedFilingJointly: schedule(
          [0, 3.9],
          [17_150, 4.4, 669],
          [23_600, 5.15, 953],
          [27_900, 5.4, 1_174],
          [161_550, 5.9, 8_391],
          [323_200, 6.85, 17_928],
          [2_155_350, 9.65, 143_430],
          [5_000_000, 10.3, 417_939],
          [25_000_000, 10.9, 2_477_939],
        ),
      },
      'N.Y. Tax Law 601',
    ],
    2027: [laterBrackets(9.65), 'N.Y. Tax Law 601'],
    2033: [laterBrackets(8.82), 'N.Y. Tax Law 601'],
  }),
  rothConversions: 'retirementIncomeFrom59Half',
  retirement: byYear({
    2026: [
      { kind: 'capped', capPerPerson: 20_000, minAge: 59.5 },
      'Form IT-201 instructions for 2025',
    ],
  }),
  publicPensions: { kind: 'full' },
  partYear: { ...INCOME_PERCENTAGE, ratioBasis: 'stateIncome' },
  directQcdPolicy: qcdConforms(
    'N.Y. Tax Law 612(a): New York starts from federal adjusted gross income',
  ),
};

/** The brackets from 2027 and from 2033 on, which differ only in the highest rate. */
function laterBrackets(topRatePct: number): PerStatus<readonly StateBracketRow[]> {
  return {
    single: schedule(
      [0, 3.8],
      [8_500, 4.3, 323],
      [11_700, 5.05, 461],
      [13_900, 5.3, 572],
      [80_650, 5.8, 4_110],
      [215_400, 6.85, 11_926],
      [1_077_550, topRatePct, 70_983],
    ),
    marriedFilingJointly: schedule(
      [0, 3.8],
      [17_150, 4.3, 652],
      [23_600, 5.05, 929],
      [27_900, 5.3, 1_146],
      [161_550, 5.8, 8_229],
      [323_200, 6.85, 17_605],
      [2_155_350, topRatePct, 143_107],
    ),
  };
}
