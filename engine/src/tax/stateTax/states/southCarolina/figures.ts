import type { StateFilingStatus } from '../../../../params/stateFilingStatus.ts';
import { byYear, following } from '../../records/byYear.ts';
import { bothStatuses, schedule } from '../../records/rateSchedule.ts';
import { qcdConforms, RESIDENT_PERIOD } from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

export interface SouthCarolinaRetirement {
  readonly retirementUnder65: number;
  readonly retirementFrom65: number;
  /**
   * Deducted from any kind of income from age 65 on, less the deductions for retirement income and
   * military pay.
   */
  readonly anyIncomeFrom65: number;
}

export const SOUTH_CAROLINA_RETIREMENT = byYear<SouthCarolinaRetirement>({
  2026: [
    { retirementUnder65: 3_000, retirementFrom65: 10_000, anyIncomeFrom65: 15_000 },
    'S.C. Code 12-6-1170',
  ],
});

export const southCarolinaFigures: StateFigures = {
  code: 'SC',
  name: 'South Carolina',
  hasIncomeTax: true,
  taxesSocialSecurity: false,
  capitalGainsAsOrdinary: true,
  capitalGainsTaxablePct: 56,
  // Replaced by the income-adjusted deduction: see `scSciadDeduction`.
  standardDeduction: { single: 0, marriedFilingJointly: 0 },
  brackets: byYear({
    2026: [
      bothStatuses(schedule([0, 1.99], [30_000, 5.21])),
      'S.C. Code 12-6-510, by H.4216 of 2026; Information Letter 26-20',
    ],
  }),
  retirement: following(SOUTH_CAROLINA_RETIREMENT, ({ retirementFrom65 }) => ({
    kind: 'capped',
    capPerPerson: retirementFrom65,
    minAge: 65,
  })),
  partYear: RESIDENT_PERIOD,
  directQcdPolicy: qcdConforms(
    'S.C. Code 12-6-1110: South Carolina starts from federal adjusted gross income',
  ),
};

export interface SouthCarolinaSciadRow {
  readonly base: number;
  readonly phaseoutStart: number;
  readonly phaseoutRange: number;
  readonly reductionIncrement: number;
}

export const SOUTH_CAROLINA_SCIAD = byYear<
  Readonly<Record<StateFilingStatus, SouthCarolinaSciadRow>>
>({
  2026: [
    {
      single: {
        base: 15_000,
        phaseoutStart: 40_000,
        phaseoutRange: 55_000,
        reductionIncrement: 10,
      },
      marriedFilingJointly: {
        base: 30_000,
        phaseoutStart: 80_000,
        phaseoutRange: 110_000,
        reductionIncrement: 10,
      },
      marriedFilingSeparately: {
        base: 15_000,
        phaseoutStart: 40_000,
        phaseoutRange: 55_000,
        reductionIncrement: 10,
      },
      headOfHousehold: {
        base: 22_500,
        phaseoutStart: 60_000,
        phaseoutRange: 82_500,
        reductionIncrement: 10,
      },
      qualifyingSurvivingSpouse: {
        base: 30_000,
        phaseoutStart: 80_000,
        phaseoutRange: 110_000,
        reductionIncrement: 10,
      },
    },
    'H.4216 of 2026; Information Letter 26-20',
  ],
});
