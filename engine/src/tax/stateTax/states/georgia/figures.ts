import { byYear } from '../../records/byYear.ts';
import { bothStatuses, schedule } from '../../records/rateSchedule.ts';
import { qcdConforms, RESIDENT_PERIOD } from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

export const georgiaFigures: StateFigures = {
  code: 'GA',
  name: 'Georgia',
  hasIncomeTax: true,
  taxesSocialSecurity: false,
  capitalGainsAsOrdinary: true,
  standardDeduction: byYear({
    2026: [{ single: 15_000, marriedFilingJointly: 30_000 }, 'O.C.G.A. 48-7-27, by HB 463 of 2026'],
  }),
  brackets: byYear({
    2026: [bothStatuses(schedule([0, 4.99])), 'O.C.G.A. 48-7-20, by HB 463 of 2026'],
  }),
  // The exclusion of 35,000 from 62 to 64 is not modeled.
  retirement: byYear({
    2026: [{ kind: 'capped', capPerPerson: 65_000, minAge: 65 }, 'O.C.G.A. 48-7-27'],
    2027: [{ kind: 'capped', capPerPerson: 70_000, minAge: 65 }, 'O.C.G.A. 48-7-27'],
  }),
  militaryRetirementExclusion: byYear({
    2026: [
      {
        byAge: [
          { minAge: 0, cap: 17_500 },
          { minAge: 62, cap: 0 },
        ],
        wageAddition: 17_500,
      },
      'O.C.G.A. 48-7-27',
    ],
    2027: [
      {
        byAge: [
          { minAge: 0, cap: 65_000 },
          { minAge: 65, cap: 0 },
        ],
        survivor: 100,
      },
      'O.C.G.A. 48-7-27',
    ],
  }),
  partYear: { ...RESIDENT_PERIOD, ratioBasis: 'stateIncome', exclusionCap: 'retirementShare' },
  directQcdPolicy: qcdConforms(
    'O.C.G.A. 48-7-27(a): Georgia starts from federal adjusted gross income',
  ),
};
