/*
 * Holds Minnesota's figures as plain data, with the source beside most yearly values. The
 * deduction, its phaseout and the brackets differ by filing status, but the phaseout begins at the
 * same income for both.
 */
import { byYear } from '../../records/byYear.ts';
import { schedule } from '../../records/rateSchedule.ts';
import { INCOME_PERCENTAGE, INDEXED_YEARLY, qcdConforms } from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

/**
 * Bracket rates are percentages and apply only to the income within each bracket: a couple with
 * 100,000 of taxable income owes 5.35 % of 48,700 and 6.8 % of 51,300, together 6,093.85. The
 * phaseout's `reductionPerStep` is a fraction instead. At a federal AGI of 300,000, a single filer
 * is 55,600 above the first start and loses 3 % of that, 1,668, which leaves 13,632 of the 15,300.
 * The `minimum` is a fifth of the deduction in both statuses, so the two have to be updated
 * together.
 */
export const minnesotaFigures: StateFigures = {
  code: 'MN',
  name: 'Minnesota',
  hasIncomeTax: true,
  // By law, Social Security is taxed from 86,410 (single) or 110,780 (joint) of federal AGI. Here
  // it never is.
  taxesSocialSecurity: false,
  capitalGainsAsOrdinary: true,
  standardDeduction: byYear({
    2026: [{ single: 15_300, marriedFilingJointly: 30_600 }, 'Minn. Stat. 290.0123'],
  }),
  standardDeductionAge65Addition: byYear({
    2026: [{ single: 2_000, marriedFilingJointly: 1_600 }, 'Minn. Stat. 290.0123'],
  }),
  standardDeductionStatutoryIndexing: { ...INDEXED_YEARLY, roundToNearest: 50, rounding: 'down' },
  standardDeductionPhaseout: byYear({
    2026: [
      {
        single: {
          minimum: 3_060,
          tiers: [
            { phaseoutStart: 244_400, phaseoutStep: 1, reductionPerStep: 0.03 },
            { phaseoutStart: 337_800, phaseoutStep: 1, reductionPerStep: 0.07 },
          ],
        },
        marriedFilingJointly: {
          minimum: 6_120,
          tiers: [
            { phaseoutStart: 244_400, phaseoutStep: 1, reductionPerStep: 0.03 },
            { phaseoutStart: 337_800, phaseoutStep: 1, reductionPerStep: 0.07 },
          ],
        },
      },
      'Minn. Stat. 290.0123',
    ],
  }),
  standardDeductionPhaseoutOn: 'federalAgi',
  brackets: byYear({
    2026: [
      {
        single: schedule([0, 5.35], [33_310, 6.8], [109_430, 7.85], [203_150, 9.85]),
        marriedFilingJointly: schedule([0, 5.35], [48_700, 6.8], [193_480, 7.85], [337_930, 9.85]),
      },
      'Minn. Stat. 290.06',
    ],
  }),
  retirement: { kind: 'none' },
  militaryRetirementExclusion: byYear({
    2026: [
      { byAge: [{ minAge: 0 }], survivor: 'retiredPay' },
      'Minnesota Form M1 instructions for 2025',
    ],
  }),
  partYear: INCOME_PERCENTAGE,
  directQcdPolicy: qcdConforms(
    'Minn. Stat. 290.01, subd. 19: Minnesota starts from federal adjusted gross income',
  ),
};
