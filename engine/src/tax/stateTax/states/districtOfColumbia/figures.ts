import { byYear } from '../../records/byYear.ts';
import { bothStatuses, schedule } from '../../records/rateSchedule.ts';
import { INDEXED_YEARLY, qcdConforms } from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

export const districtOfColumbiaFigures: StateFigures = {
  code: 'DC',
  name: 'District of Columbia',
  hasIncomeTax: true,
  taxesSocialSecurity: false,
  capitalGainsAsOrdinary: true,
  // Projected from 15,000 / 30,000 in 2025. The law is contested: the estimated-tax form still has
  // the federal amount.
  standardDeduction: byYear({
    2026: [{ single: 15_300, marriedFilingJointly: 30_650 }, 'D.C. Code 47-1801.04'],
    2030: [{ single: 16_100, marriedFilingJointly: 32_200 }, 'D.C. Code 47-1801.04'],
  }),
  standardDeductionConformity: byYear({
    2026: [null, 'D.C. Code 47-1801.04'],
    2030: ['federal', 'D.C. Code 47-1801.04'],
  }),
  standardDeductionAge65Addition: byYear({
    2026: [{ single: 2_050, marriedFilingJointly: 1_650 }, 'D.C. Code 47-1801.04'],
  }),
  standardDeductionAge65AdditionConformity: 'federal',
  standardDeductionStatutoryIndexing: byYear({
    2026: [{ ...INDEXED_YEARLY, roundToNearest: 50, rounding: 'down' }, 'D.C. Code 47-1801.04'],
    2030: [null, 'D.C. Code 47-1801.04'],
  }),
  brackets: byYear({
    2026: [
      bothStatuses(
        schedule(
          [0, 4],
          [10_000, 6],
          [40_000, 6.5],
          [60_000, 8.5],
          [250_000, 9.25],
          [500_000, 9.75],
          [1_000_000, 10.75],
        ),
      ),
      'Form D-40 booklet for 2025',
    ],
  }),
  retirement: { kind: 'none' },
  partYear: {
    method: 'residentPeriod',
    ratioBasis: 'federalAgi',
    standardDeduction: 'months',
    exemptions: 'months',
  },
  directQcdPolicy: qcdConforms(
    'D.C. Code 47-1803.02: the District starts from federal gross income',
  ),
};
