import { byYear } from '../../records/byYear.ts';
import { schedule } from '../../records/rateSchedule.ts';
import { INCOME_PERCENTAGE, qcdConforms } from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

export const oklahomaFigures: StateFigures = {
  code: 'OK',
  name: 'Oklahoma',
  hasIncomeTax: true,
  taxesSocialSecurity: false,
  capitalGainsAsOrdinary: true,
  // The deduction (6,350 / 12,700) plus the exemption (1,000 / 2,000).
  standardDeduction: byYear({
    2026: [{ single: 7_350, marriedFilingJointly: 14_700 }, '68 O.S. 2358'],
  }),
  brackets: byYear({
    2026: [
      {
        single: schedule([0, 0], [3_750, 2.5], [4_900, 3.5], [7_200, 4.5]),
        marriedFilingJointly: schedule([0, 0], [7_500, 2.5], [9_800, 3.5], [14_400, 4.5]),
      },
      '68 O.S. 2355, by HB 2764 of 2025',
    ],
  }),
  retirement: byYear({
    2026: [{ kind: 'capped', capPerPerson: 10_000 }, '68 O.S. 2358'],
  }),
  militaryRetirementExclusion: byYear({
    2026: [{ byAge: [{ minAge: 0 }] }, '68 O.S. 2358'],
  }),
  partYear: INCOME_PERCENTAGE,
  directQcdPolicy: qcdConforms('68 O.S. 2358: Oklahoma starts from federal adjusted gross income'),
};
