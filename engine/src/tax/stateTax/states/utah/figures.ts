import type { StateFilingStatus } from '../../../../params/stateFilingStatus.ts';
import { byYear, following } from '../../records/byYear.ts';
import { bothStatuses, schedule } from '../../records/rateSchedule.ts';
import { INCOME_PERCENTAGE, INDEXED_YEARLY, qcdConforms } from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

export const UTAH_TAX_RATE = byYear({
  2026: [0.0445, 'Utah Code 59-10-104, by SB 60 of 2026'],
});

export interface UtahRetirementCredits {
  readonly phaseoutRate: number;
  readonly retirementCreditPerEligibleClaimant: number;
  /** An ISO date. */
  readonly latestEligibleBirthDate: string;
  readonly retirementThresholds: Readonly<Record<StateFilingStatus, number>>;
  readonly socialSecurityThresholds: Readonly<Record<StateFilingStatus, number>>;
}

export const UTAH_RETIREMENT_CREDITS = byYear<UtahRetirementCredits>({
  2026: [
    {
      phaseoutRate: 0.025,
      retirementCreditPerEligibleClaimant: 450,
      latestEligibleBirthDate: '1952-12-31',
      retirementThresholds: {
        single: 25_000,
        marriedFilingJointly: 32_000,
        marriedFilingSeparately: 16_000,
        headOfHousehold: 32_000,
        qualifyingSurvivingSpouse: 32_000,
      },
      socialSecurityThresholds: {
        single: 54_000,
        marriedFilingJointly: 90_000,
        marriedFilingSeparately: 45_000,
        headOfHousehold: 90_000,
        qualifyingSurvivingSpouse: 90_000,
      },
    },
    'Utah Code 59-10-1019, 59-10-1042',
  ],
});

export const utahFigures: StateFigures = {
  code: 'UT',
  name: 'Utah',
  hasIncomeTax: true,
  taxesSocialSecurity: true,
  capitalGainsAsOrdinary: true,
  // By law, this is a credit: 6% of the federal deduction, less 1.3% of income above a threshold.
  // Here it is divided by the tax rate, which makes it a deduction. The threshold is projected.
  standardDeduction: byYear({
    2026: [{ single: 21_708, marriedFilingJointly: 43_416 }, 'Utah Code 59-10-1018'],
  }),
  standardDeductionAge65Addition: byYear({
    2026: [{ single: 2_764, marriedFilingJointly: 2_225 }, 'Utah Code 59-10-1018'],
  }),
  standardDeductionStatutoryIndexing: { ...INDEXED_YEARLY, roundToNearest: 1 },
  standardDeductionPhaseout: byYear({
    2026: [
      {
        single: {
          minimum: 0,
          tiers: [{ phaseoutStart: 18_627, phaseoutStep: 1, reductionPerStep: 0.2921 }],
        },
        marriedFilingJointly: {
          minimum: 0,
          tiers: [{ phaseoutStart: 37_254, phaseoutStep: 1, reductionPerStep: 0.2921 }],
        },
      },
      'Utah Code 59-10-1018',
    ],
  }),
  brackets: following(UTAH_TAX_RATE, (rate) => bothStatuses(schedule([0, rate * 100]))),
  retirement: { kind: 'none' },
  partYear: INCOME_PERCENTAGE,
  directQcdPolicy: qcdConforms(
    'Utah Code 59-10-103: Utah starts from federal adjusted gross income',
  ),
};
