import { byYear } from '../../records/byYear.ts';
import { bothStatuses, schedule } from '../../records/rateSchedule.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

const ESSB_6346 = 'ESSB 6346 (chapter 238, Laws of 2026)';

/** A tax on incomes above a million starts with 2028. */
export const washingtonFigures: StateFigures = {
  code: 'WA',
  name: 'Washington',
  hasIncomeTax: byYear({
    2026: [false, ESSB_6346],
    2028: [true, ESSB_6346],
  }),
  taxesSocialSecurity: byYear({
    2026: [false, ESSB_6346],
    2028: [true, ESSB_6346],
  }),
  capitalGainsAsOrdinary: byYear({
    2026: [true, ESSB_6346],
    2028: [false, ESSB_6346],
  }),
  capitalGainsTaxablePct: byYear({
    2026: [null, ESSB_6346],
    2028: [0, ESSB_6346],
  }),
  standardDeduction: byYear({
    2026: [{ single: 0, marriedFilingJointly: 0 }, ESSB_6346],
    2028: [{ single: 1_000_000, marriedFilingJointly: 1_000_000 }, ESSB_6346],
  }),
  standardDeductionStatutoryIndexing: {
    firstIndexedYear: 2029,
    intervalYears: 2,
    roundToNearest: 1_000,
  },
  brackets: byYear({
    2026: [bothStatuses([]), ESSB_6346],
    2028: [bothStatuses(schedule([0, 9.9])), ESSB_6346],
  }),
  retirement: { kind: 'none' },
  directQcdPolicy: {
    kind: 'conforms',
    citation: `${ESSB_6346} section 301: an item excluded from federal adjusted gross income is excluded from the tax`,
    effectiveTaxYears: { from: 2028 },
  },
};
