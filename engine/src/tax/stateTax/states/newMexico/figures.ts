import { byYear } from '../../records/byYear.ts';
import { schedule } from '../../records/rateSchedule.ts';
import {
  FEDERAL_DEDUCTION,
  INCOME_PERCENTAGE,
  qcdConforms,
} from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

export const newMexicoFigures: StateFigures = {
  code: 'NM',
  name: 'New Mexico',
  hasIncomeTax: true,
  // By law, Social Security is taxed above 100,000 (single) or 150,000 (joint) of federal AGI. Here
  // it never is.
  taxesSocialSecurity: false,
  capitalGainsAsOrdinary: true,
  ...FEDERAL_DEDUCTION,
  brackets: byYear({
    2026: [
      {
        single: schedule(
          [0, 1.5],
          [5_500, 3.2],
          [16_500, 4.3],
          [33_500, 4.7],
          [66_500, 4.9],
          [210_000, 5.9],
        ),
        marriedFilingJointly: schedule(
          [0, 1.5],
          [8_000, 3.2],
          [25_000, 4.3],
          [50_000, 4.7],
          [100_000, 4.9],
          [315_000, 5.9],
        ),
      },
      'NMSA 7-2-7',
    ],
  }),
  retirement: { kind: 'none' },
  militaryRetirementExclusion: byYear({
    2026: [{ byAge: [{ minAge: 0, cap: 30_000 }] }, 'NMSA 7-2-5.14, 7-2-7'],
  }),
  partYear: INCOME_PERCENTAGE,
  directQcdPolicy: qcdConforms('NMSA 7-2-2: New Mexico starts from federal adjusted gross income'),
};
