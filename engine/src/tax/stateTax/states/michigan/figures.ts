import { byYear } from '../../records/byYear.ts';
import { bothStatuses, schedule } from '../../records/rateSchedule.ts';
import { INDEXED_YEARLY, qcdConforms, RESIDENT_PERIOD } from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

/**
 * The deduction from age 67 on, which may be chosen instead of the one for retirement income, is
 * not modeled.
 */
export const michiganFigures: StateFigures = {
  code: 'MI',
  name: 'Michigan',
  hasIncomeTax: true,
  taxesSocialSecurity: false,
  capitalGainsAsOrdinary: true,
  // Consists only of the personal exemptions.
  standardDeduction: byYear({
    2026: [{ single: 5_900, marriedFilingJointly: 11_800 }, 'MCL 206.30'],
  }),
  standardDeductionStatutoryIndexing: { ...INDEXED_YEARLY, roundToNearest: 100 },
  brackets: byYear({
    2026: [bothStatuses(schedule([0, 4.25])), 'Michigan income tax rate for 2026'],
  }),
  retirementCapPerReturn: true,
  rothConversions: 'retirementIncomeFrom59Half',
  retirement: byYear({
    2026: [{ kind: 'capped', capPerPerson: 67_610 }, 'MCL 206.30'],
  }),
  militaryRetirementExclusion: byYear({
    2026: [
      {
        byAge: [{ minAge: 0 }],
        survivor: 'retiredPay',
        reducesGeneralCap: true,
      },
      'MCL 206.30',
    ],
  }),
  partYear: RESIDENT_PERIOD,
  directQcdPolicy: qcdConforms('MCL 206.30: Michigan starts from federal adjusted gross income'),
};
