/*
 * Supplies Louisiana's 2026 figures: a flat 3% rate, the indexed deduction and the retirement
 * rules. The cap of 12,324 from age 65 is what the state's steps apply to each person's total,
 * beside the public pensions exempt in full.
 */
import { byYear } from '../../records/byYear.ts';
import { bothStatuses, schedule } from '../../records/rateSchedule.ts';
import { INDEXED_YEARLY, qcdConforms, RESIDENT_PERIOD } from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

/**
 * The joint deduction is twice the single one: 2 × 12,838 = 25,676.
 */
export const louisianaFigures: StateFigures = {
  code: 'LA',
  name: 'Louisiana',
  hasIncomeTax: true,
  taxesSocialSecurity: false,
  capitalGainsAsOrdinary: true,
  standardDeduction: byYear({
    2026: [
      { single: 12_838, marriedFilingJointly: 25_676 },
      'La. R.S. 47:294; Revenue Information Bulletin 26-019',
    ],
  }),
  standardDeductionStatutoryIndexing: { ...INDEXED_YEARLY, roundToNearest: 1 },
  brackets: byYear({
    2026: [bothStatuses(schedule([0, 3])), 'La. R.S. 47:32'],
  }),
  retirement: byYear({
    2026: [
      { kind: 'capped', capPerPerson: 12_324, minAge: 65 },
      'La. R.S. 47:44.1; Revenue Information Bulletin 26-019',
    ],
  }),
  publicPensions: { kind: 'full' },
  partYear: RESIDENT_PERIOD,
  directQcdPolicy: qcdConforms(
    'La. R.S. 47:293: Louisiana starts from federal adjusted gross income',
  ),
};
