import { byYear } from '../../records/byYear.ts';
import { bothStatuses, schedule } from '../../records/rateSchedule.ts';
import {
  FEDERAL_DEDUCTION,
  INCOME_PERCENTAGE,
  qcdConforms,
} from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

/** The personal credits are not modeled. */
export const iowaFigures: StateFigures = {
  code: 'IA',
  name: 'Iowa',
  hasIncomeTax: true,
  taxesSocialSecurity: false,
  capitalGainsAsOrdinary: true,
  ...FEDERAL_DEDUCTION,
  takesFederalDeduction: 'all',
  brackets: byYear({
    2026: [bothStatuses(schedule([0, 3.8])), 'Iowa Code 422.5A'],
  }),
  retirement: byYear({
    2026: [{ kind: 'full', minAge: 55 }, 'Iowa Code 422.7'],
  }),
  partYear: INCOME_PERCENTAGE,
  directQcdPolicy: qcdConforms('Iowa Code 422.7: Iowa starts from federal taxable income'),
};

export interface IowaAlternateTax {
  readonly singleThreshold: number;
  readonly jointThreshold: number;
  readonly seniorSingleThreshold: number;
  readonly seniorJointThreshold: number;
  readonly alternateRate: number;
}

export const IOWA_ALTERNATE_TAX = byYear<IowaAlternateTax>({
  2026: [
    {
      singleThreshold: 9_000,
      jointThreshold: 13_500,
      seniorSingleThreshold: 24_000,
      seniorJointThreshold: 32_000,
      alternateRate: 0.043,
    },
    'Iowa Code 422.5',
  ],
});
