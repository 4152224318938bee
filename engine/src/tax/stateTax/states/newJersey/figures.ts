import { byYear, following } from '../../records/byYear.ts';
import { schedule } from '../../records/rateSchedule.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

export interface NewJerseyPensionExclusion {
  readonly minAge: number;
  readonly grossIncomeLimit: number;
  readonly fullThrough: number;
  readonly maximum: NewJerseyPerStatus;
  /** The lowest first. The last tier whose `grossIncomeAbove` is exceeded applies. */
  readonly tiers: readonly {
    readonly grossIncomeAbove: number;
    readonly percent: NewJerseyPerStatus;
  }[];
}

interface NewJerseyPerStatus {
  readonly marriedFilingJointly: number;
  readonly unmarried: number;
}

export const NEW_JERSEY_PENSION_EXCLUSION = byYear<NewJerseyPensionExclusion>({
  2026: [
    {
      minAge: 62,
      grossIncomeLimit: 150_000,
      fullThrough: 100_000,
      maximum: { marriedFilingJointly: 100_000, unmarried: 75_000 },
      tiers: [
        { grossIncomeAbove: 100_000, percent: { marriedFilingJointly: 50, unmarried: 37.5 } },
        { grossIncomeAbove: 125_000, percent: { marriedFilingJointly: 25, unmarried: 18.75 } },
      ],
    },
    'N.J.S.A. 54A:6-10',
  ],
});

/** By law, low incomes owe no tax. This is not modeled. */
export const newJerseyFigures: StateFigures = {
  code: 'NJ',
  name: 'New Jersey',
  hasIncomeTax: true,
  taxesSocialSecurity: false,
  capitalGainsAsOrdinary: true,
  capitalLossCarryforwardConformity: 'currentYearOnly',
  // N.J.S.A. 54A:5-2
  lossesOnlyAgainstGains: true,
  // The personal exemptions; there is no standard deduction.
  standardDeduction: byYear({
    2026: [{ single: 1_000, marriedFilingJointly: 2_000 }, 'Form NJ-1040 instructions for 2025'],
  }),
  standardDeductionAge65Addition: byYear({
    2026: [{ single: 1_000, marriedFilingJointly: 1_000 }, 'Form NJ-1040 instructions for 2025'],
  }),
  brackets: byYear({
    2026: [
      {
        single: schedule(
          [0, 1.4],
          [20_000, 1.75],
          [35_000, 3.5],
          [40_000, 5.525],
          [75_000, 6.37],
          [500_000, 8.97],
          [1_000_000, 10.75],
        ),
        marriedFilingJointly: schedule(
          [0, 1.4],
          [20_000, 1.75],
          [50_000, 2.45],
          [70_000, 3.5],
          [80_000, 5.525],
          [150_000, 6.37],
          [500_000, 8.97],
          [1_000_000, 10.75],
        ),
      },
      'N.J.S.A. 54A:2-1',
    ],
  }),
  retirement: following(NEW_JERSEY_PENSION_EXCLUSION, ({ maximum, minAge }) => ({
    kind: 'capped',
    capPerPerson: maximum.unmarried,
    minAge,
  })),
  partYear: {
    method: 'residentPeriod',
    ratioBasis: 'federalAgi',
    exclusionCap: 'months',
    standardDeduction: 'months',
    exemptions: 'months',
  },
  directQcdPolicy: {
    kind: 'noGeneralFederalExclusion',
    citation:
      'N.J.S.A. 54A:5-1 and the IRA Worksheet C: no exclusion for qualified charitable distributions',
    effectiveTaxYears: { from: 2026 },
  },
};
