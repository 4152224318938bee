import { byYear, following } from '../../records/byYear.ts';
import { bothStatuses, schedule } from '../../records/rateSchedule.ts';
import {
  FEDERAL_DEDUCTION,
  INCOME_PERCENTAGE,
  qcdConforms,
} from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

export interface MissouriRetirement {
  readonly privateCap: number;
  readonly privatePhaseoutSingle: number;
  readonly privatePhaseoutJoint: number;
  readonly privatePhaseoutMfs: number;
  /** Public pensions are deducted up to this cap, less the Social Security deduction. */
  readonly publicCap: number;
}

// The public cap is the largest Social Security benefit at full retirement age.
export const MISSOURI_RETIREMENT = byYear<MissouriRetirement>({
  2026: [
    {
      privateCap: 6_000,
      privatePhaseoutSingle: 25_000,
      privatePhaseoutJoint: 32_000,
      privatePhaseoutMfs: 16_000,
      publicCap: 49_824,
    },
    'RSMo 143.124',
  ],
});

/** The limited deduction of federal income tax is not modeled. */
export const missouriFigures: StateFigures = {
  code: 'MO',
  name: 'Missouri',
  hasIncomeTax: true,
  taxesSocialSecurity: false,
  capitalGainsAsOrdinary: false,
  capitalGainsTaxablePct: 0,
  ...FEDERAL_DEDUCTION,
  brackets: byYear({
    2026: [
      bothStatuses(
        schedule(
          [0, 0],
          [1_348, 2],
          [2_696, 2.5],
          [4_044, 3],
          [5_392, 3.5],
          [6_740, 4],
          [8_088, 4.5],
          [9_436, 4.7],
        ),
      ),
      'RSMo 143.011',
    ],
  }),
  retirement: following(MISSOURI_RETIREMENT, ({ privateCap }) => ({
    kind: 'capped',
    capPerPerson: privateCap,
  })),
  partYear: { ...INCOME_PERCENTAGE, ratioBasis: 'stateIncome' },
  directQcdPolicy: qcdConforms('RSMo 143.121: Missouri starts from federal adjusted gross income'),
};
