import { byYear } from '../../records/byYear.ts';
import { bothStatuses, schedule } from '../../records/rateSchedule.ts';
import { qcdConforms } from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

/** The forgiveness for low incomes is not modeled. */
export const pennsylvaniaFigures: StateFigures = {
  code: 'PA',
  name: 'Pennsylvania',
  hasIncomeTax: true,
  taxesSocialSecurity: false,
  capitalGainsAsOrdinary: true,
  capitalLossCarryforwardConformity: 'currentYearOnly',
  // 72 P.S. 7303(a)
  lossesOnlyAgainstGains: true,
  standardDeduction: { single: 0, marriedFilingJointly: 0 },
  brackets: byYear({
    2026: [bothStatuses(schedule([0, 3.07])), '72 P.S. 7302'],
  }),
  rothConversions: 'exemptFromIras',
  // By law, pensions are exempt from the plan's own retirement age on, and IRAs from 59½. Here 59½
  // stands for both.
  retirement: byYear({
    2026: [{ kind: 'full', minAge: 59.5 }, '72 P.S. 7303'],
  }),
  militaryRetirementExclusion: byYear({
    2026: [{ byAge: [{ minAge: 0 }], survivor: 'retiredPay' }, '72 P.S. 7303'],
  }),
  partYear: {
    method: 'residentPeriod',
    ratioBasis: 'federalAgi',
    standardDeduction: 'full',
    exemptions: 'full',
  },
  directQcdPolicy: qcdConforms(
    '72 P.S. 7303: retirement distributions after retirement age are not income',
  ),
};
