import { byYear } from '../../records/byYear.ts';
import { bothStatuses, schedule } from '../../records/rateSchedule.ts';
import { INDEXED_YEARLY, qcdConforms, RESIDENT_PERIOD } from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

/** The exemption of pensions for public service before 1998 is not modeled. */
export const kentuckyFigures: StateFigures = {
  code: 'KY',
  name: 'Kentucky',
  hasIncomeTax: true,
  taxesSocialSecurity: false,
  capitalGainsAsOrdinary: true,
  // Joint: one deduction for each spouse, as on a combined return.
  standardDeduction: byYear({
    2026: [{ single: 3_360, marriedFilingJointly: 6_720 }, 'KRS 141.081'],
  }),
  standardDeductionStatutoryIndexing: { ...INDEXED_YEARLY, roundToNearest: 10 },
  brackets: byYear({
    2026: [bothStatuses(schedule([0, 3.5])), 'HB 1 of 2025'],
  }),
  retirement: byYear({
    2026: [{ kind: 'capped', capPerPerson: 31_110 }, 'KRS 141.019'],
  }),
  partYear: RESIDENT_PERIOD,
  directQcdPolicy: qcdConforms('KRS 141.019: Kentucky starts from federal adjusted gross income'),
};
