import { byYear, following } from '../../records/byYear.ts';
import { bothStatuses, schedule } from '../../records/rateSchedule.ts';
import {
  FEDERAL_DEDUCTION,
  INCOME_PERCENTAGE,
  qcdConforms,
} from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

export interface ColoradoRetirement {
  readonly ssAgiJoint: number;
  readonly ssAgiNonjoint: number;
  readonly age65Cap: number;
  readonly age55Cap: number;
}

export const COLORADO_RETIREMENT = byYear<ColoradoRetirement>({
  2026: [
    {
      ssAgiJoint: 95_000,
      ssAgiNonjoint: 75_000,
      age65Cap: 24_000,
      age55Cap: 20_000,
    },
    'C.R.S. 39-22-104',
  ],
});

export interface ColoradoDeductionAddback {
  readonly agiTrigger: number;
  readonly retainSingle: number;
  readonly retainJoint: number;
}

export const HIGH_AGI_FEDERAL_DEDUCTION_ADDBACK = byYear<ColoradoDeductionAddback>({
  2026: [
    {
      agiTrigger: 300_000,
      retainSingle: 1_000,
      retainJoint: 2_000,
    },
    'C.R.S. 39-22-104',
  ],
});

export const coloradoFigures: StateFigures = {
  code: 'CO',
  name: 'Colorado',
  hasIncomeTax: true,
  // `coloradoSsPensionSubtraction` later subtracts Social Security. Age and income determine how
  // much of it.
  taxesSocialSecurity: true,
  capitalGainsAsOrdinary: true,
  ...FEDERAL_DEDUCTION,
  takesFederalDeduction: 'all',
  brackets: byYear({
    2026: [bothStatuses(schedule([0, 4.4])), 'C.R.S. 39-22-104'],
  }),
  // The cap of `coloradoSsPensionSubtraction` from 65 on.
  retirement: following(COLORADO_RETIREMENT, ({ age65Cap }) => ({
    kind: 'capped',
    capPerPerson: age65Cap,
    minAge: 65,
  })),
  militaryRetirementExclusion: byYear({
    2026: [
      {
        byAge: [
          { minAge: 0, cap: 15_000 },
          { minAge: 55, cap: 0 },
        ],
      },
      'C.R.S. 39-22-104',
    ],
    2029: [null, 'C.R.S. 39-22-104'],
  }),
  partYear: INCOME_PERCENTAGE,
  directQcdPolicy: qcdConforms('C.R.S. 39-22-104(1.7): Colorado taxes federal taxable income'),
};
