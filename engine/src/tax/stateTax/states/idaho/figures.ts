import { byYear } from '../../records/byYear.ts';
import { schedule } from '../../records/rateSchedule.ts';
import { FEDERAL_DEDUCTION, qcdConforms, RESIDENT_PERIOD } from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

export const idahoFigures: StateFigures = {
  code: 'ID',
  name: 'Idaho',
  hasIncomeTax: true,
  taxesSocialSecurity: false,
  capitalGainsAsOrdinary: true,
  ...FEDERAL_DEDUCTION,
  takesFederalDeduction: 'all',
  // The zero bracket is projected from 2025 by the price index of the statute.
  brackets: byYear({
    2026: [
      {
        single: schedule([0, 0], [4_938, 5.3]),
        marriedFilingJointly: schedule([0, 0], [9_876, 5.3]),
      },
      'Idaho Code 63-3024, by HB 40 of 2025',
    ],
  }),
  retirement: { kind: 'none' },
  partYear: RESIDENT_PERIOD,
  directQcdPolicy: qcdConforms('Idaho Code 63-3022: Idaho starts from federal taxable income'),
};

// The largest Social Security benefit at full retirement age. `joint` is one and a half times as
// much.
export const IDAHO_QUALIFIED_RETIREMENT_CAPS = byYear<{
  readonly single: number;
  readonly joint: number;
}>({
  2026: [{ single: 49_824, joint: 74_736 }, 'Idaho Code 63-3022A'],
});
