import { byYear } from '../../records/byYear.ts';
import { schedule } from '../../records/rateSchedule.ts';
import {
  FEDERAL_DEDUCTION,
  INCOME_PERCENTAGE,
  qcdConforms,
} from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

export const montanaFigures: StateFigures = {
  code: 'MT',
  name: 'Montana',
  hasIncomeTax: true,
  taxesSocialSecurity: true,
  capitalGainsAsOrdinary: true,
  ...FEDERAL_DEDUCTION,
  takesFederalDeduction: 'all',
  brackets: byYear({
    2026: [
      {
        single: schedule([0, 4.7], [47_500, 5.65]),
        marriedFilingJointly: schedule([0, 4.7], [95_000, 5.65]),
      },
      'MCA 15-30-2103',
    ],
    2027: [
      {
        single: schedule([0, 4.7], [65_000, 5.4]),
        marriedFilingJointly: schedule([0, 4.7], [130_000, 5.4]),
      },
      'MCA 15-30-2103, by HB 337 of 2025',
    ],
  }),
  bracketsHeadOfHousehold: byYear({
    2026: [schedule([0, 4.7], [71_250, 5.65]), 'MCA 15-30-2103'],
    2027: [schedule([0, 4.7], [97_500, 5.4]), 'MCA 15-30-2103, by HB 337 of 2025'],
  }),
  bracketsMarriedFilingSeparately: byYear({
    2026: [schedule([0, 4.7], [47_500, 5.65]), 'MCA 15-30-2103'],
    2027: [schedule([0, 4.7], [65_000, 5.4]), 'MCA 15-30-2103, by HB 337 of 2025'],
  }),
  // For 2026, the amount of 2025 is used.
  subtractionFromAge65: byYear({
    2026: [5_660, 'MCA 15-30-2120'],
  }),
  retirement: { kind: 'none' },
  militaryRetirementExclusion: byYear({
    2026: [
      {
        byAge: [{ minAge: 0 }],
        percent: 50,
        survivor: 50,
        wageLimitWindowFrom: 2024,
      },
      'MCA 15-30-2120',
    ],
  }),
  partYear: INCOME_PERCENTAGE,
  directQcdPolicy: qcdConforms('MCA 15-30-2120: Montana starts from federal taxable income'),
};

export interface MontanaLtcg {
  readonly lowerRate: number;
  readonly upperRate: number;
  readonly thresholdSingle: number;
  readonly thresholdHoh: number;
  readonly thresholdJoint: number;
}

export const MONTANA_LTCG = byYear<MontanaLtcg>({
  2026: [
    {
      lowerRate: 0.03,
      upperRate: 0.041,
      thresholdSingle: 47_500,
      thresholdHoh: 71_250,
      thresholdJoint: 95_000,
    },
    'MCA 15-30-2103',
  ],
  2027: [
    {
      lowerRate: 0.03,
      upperRate: 0.041,
      thresholdSingle: 65_000,
      thresholdHoh: 97_500,
      thresholdJoint: 130_000,
    },
    'MCA 15-30-2103, by HB 337 of 2025',
  ],
});
