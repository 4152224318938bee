import { byYear } from '../../records/byYear.ts';
import { bothStatuses, schedule } from '../../records/rateSchedule.ts';
import { qcdConforms, RESIDENT_PERIOD } from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

export const indianaFigures: StateFigures = {
  code: 'IN',
  name: 'Indiana',
  hasIncomeTax: true,
  taxesSocialSecurity: false,
  capitalGainsAsOrdinary: true,
  // The personal exemptions; there is no standard deduction.
  standardDeduction: byYear({
    2026: [{ single: 1_000, marriedFilingJointly: 2_000 }, 'IC 6-3-1-3.5'],
  }),
  standardDeductionAge65Addition: byYear({
    2026: [{ single: 1_000, marriedFilingJointly: 1_000 }, 'IC 6-3-1-3.5'],
  }),
  brackets: byYear({
    2026: [bothStatuses(schedule([0, 2.95])), 'IC 6-3-2-1'],
    2027: [bothStatuses(schedule([0, 2.9])), 'IC 6-3-2-1'],
  }),
  retirement: { kind: 'none' },
  militaryRetirementExclusion: byYear({
    2026: [{ byAge: [{ minAge: 0 }], survivor: 'retiredPay' }, 'IC 6-3-1-3.5'],
  }),
  partYear: RESIDENT_PERIOD,
  directQcdPolicy: qcdConforms('IC 6-3-1-3.5: Indiana starts from federal adjusted gross income'),
};
