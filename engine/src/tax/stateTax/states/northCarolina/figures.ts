import { byYear } from '../../records/byYear.ts';
import { bothStatuses, schedule } from '../../records/rateSchedule.ts';
import { INCOME_PERCENTAGE, qcdConforms } from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

/** By law, government pensions vested by August 1989 are exempt. This is not modeled. */
export const northCarolinaFigures: StateFigures = {
  code: 'NC',
  name: 'North Carolina',
  hasIncomeTax: true,
  taxesSocialSecurity: false,
  capitalGainsAsOrdinary: true,
  standardDeduction: byYear({
    2026: [{ single: 12_750, marriedFilingJointly: 25_500 }, 'N.C.G.S. 105-153.5'],
  }),
  brackets: byYear({
    2026: [bothStatuses(schedule([0, 3.99])), 'N.C.G.S. 105-153.7'],
    2027: [bothStatuses(schedule([0, 3.49])), 'N.C.G.S. 105-153.7'],
    2030: [bothStatuses(schedule([0, 3.24])), 'N.C.G.S. 105-153.7'],
    2033: [bothStatuses(schedule([0, 2.99])), 'N.C.G.S. 105-153.7'],
  }),
  retirement: { kind: 'none' },
  militaryRetirementExclusion: byYear({
    2026: [{ byAge: [{ minAge: 0 }], survivor: 'retiredPay' }, 'N.C.G.S. 105-153.5'],
  }),
  partYear: { ...INCOME_PERCENTAGE, ratioBasis: 'stateIncome' },
  directQcdPolicy: qcdConforms(
    'N.C.G.S. 105-153.4: North Carolina starts from federal adjusted gross income',
  ),
};
