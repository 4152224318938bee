import { byYear, following } from '../../records/byYear.ts';
import { schedule } from '../../records/rateSchedule.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

export interface WisconsinStandardDeduction {
  readonly single: WisconsinDeductionRow;
  readonly marriedFilingJointly: WisconsinDeductionRow;
  readonly marriedFilingSeparately: WisconsinDeductionRow;
  /** From `secondSegmentStart` on, the single filer's deduction applies. */
  readonly headOfHousehold: WisconsinDeductionRow & { readonly secondSegmentStart: number };
  readonly exemptionPerPerson: number;
  readonly age65Addition: number;
}

export interface WisconsinDeductionRow {
  readonly maximum: number;
  readonly fullThrough: number;
  readonly phaseStart: number;
  readonly phaseRate: number;
  readonly zeroAt: number;
}

export const WISCONSIN_STANDARD_DEDUCTION = byYear<WisconsinStandardDeduction>({
  2026: [
    {
      single: {
        maximum: 13_960,
        fullThrough: 20_119,
        phaseStart: 20_120,
        phaseRate: 0.12,
        zeroAt: 136_453,
      },
      marriedFilingJointly: {
        maximum: 25_840,
        fullThrough: 29_039,
        phaseStart: 29_040,
        phaseRate: 0.19778,
        zeroAt: 159_690,
      },
      marriedFilingSeparately: {
        maximum: 12_280,
        fullThrough: 13_779,
        phaseStart: 13_780,
        phaseRate: 0.19778,
        zeroAt: 75_869,
      },
      headOfHousehold: {
        maximum: 18_030,
        fullThrough: 20_119,
        phaseStart: 20_120,
        phaseRate: 0.22515,
        secondSegmentStart: 58_827,
        zeroAt: 136_453,
      },
      exemptionPerPerson: 700,
      age65Addition: 250,
    },
    'Wis. Stat. 71.05(22)',
  ],
});

export const wisconsinFigures: StateFigures = {
  code: 'WI',
  name: 'Wisconsin',
  hasIncomeTax: true,
  taxesSocialSecurity: false,
  capitalGainsAsOrdinary: true,
  capitalGainsTaxablePct: 70,
  // The largest deduction. The return uses `wisconsinStandardDeduction`, which falls with income.
  standardDeduction: following(
    WISCONSIN_STANDARD_DEDUCTION,
    ({ single, marriedFilingJointly }) => ({
      single: single.maximum,
      marriedFilingJointly: marriedFilingJointly.maximum,
    }),
  ),
  brackets: byYear({
    2026: [
      {
        single: schedule([0, 3.5], [15_110, 4.4], [51_950, 5.3], [332_720, 7.65]),
        marriedFilingJointly: schedule([0, 3.5], [20_150, 4.4], [69_260, 5.3], [443_630, 7.65]),
      },
      'Wis. Stat. 71.06',
    ],
  }),
  bracketsHeadOfHousehold: byYear({
    2026: [schedule([0, 3.5], [15_110, 4.4], [51_950, 5.3], [332_720, 7.65]), 'Wis. Stat. 71.06'],
  }),
  bracketsMarriedFilingSeparately: byYear({
    2026: [schedule([0, 3.5], [10_080, 4.4], [34_630, 5.3], [221_820, 7.65]), 'Wis. Stat. 71.06'],
  }),
  retirement: byYear({
    2026: [
      { kind: 'capped', capPerPerson: 24_000, minAge: 67 },
      'Wisconsin Form 1 instructions for 2025',
    ],
  }),
  militaryRetirementExclusion: byYear({
    2026: [
      { byAge: [{ minAge: 0 }], survivor: 'retiredPay' },
      'Wisconsin Form 1 instructions for 2025',
    ],
  }),
  partYear: {
    method: 'incomePercentage',
    ratioBasis: 'stateOverFederalAgi',
    exclusionCap: 'incomeRatio',
  },
};
