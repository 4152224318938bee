import { byYear } from '../../records/byYear.ts';
import { bothStatuses, schedule } from '../../records/rateSchedule.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

export const virginiaFigures: StateFigures = {
  code: 'VA',
  name: 'Virginia',
  hasIncomeTax: true,
  taxesSocialSecurity: false,
  capitalGainsAsOrdinary: true,
  standardDeduction: byYear({
    2026: [{ single: 8_750, marriedFilingJointly: 17_500 }, 'Appropriation Act of 2026, item 4-14'],
    2027: [{ single: 9_200, marriedFilingJointly: 18_400 }, 'Appropriation Act of 2026, item 4-14'],
    2028: [{ single: 9_300, marriedFilingJointly: 18_600 }, 'Appropriation Act of 2026, item 4-14'],
    2030: [{ single: 3_000, marriedFilingJointly: 6_000 }, 'Appropriation Act of 2026, item 4-14'],
  }),
  brackets: byYear({
    2026: [
      bothStatuses(schedule([0, 2], [3_000, 3], [5_000, 5], [17_000, 5.75])),
      'Va. Code 58.1-320',
    ],
  }),
  retirement: { kind: 'none' },
  partYear: {
    method: 'residentPeriod',
    standardDeduction: 'incomeRatio',
    exemptions: 'months',
    ratioBasis: 'federalAgi',
    exclusionCap: 'months',
  },
};

export const VIRGINIA_MILITARY_SUBTRACTION_CAP = byYear<number>({
  2026: [40_000, 'Va. Code 58.1-322.02(18)'],
});

export interface VirginiaPersonalExemptions {
  readonly perExemption: number;
  readonly perAgedTaxpayer: number;
}

export const VIRGINIA_PERSONAL_EXEMPTIONS = byYear<VirginiaPersonalExemptions>({
  2026: [{ perExemption: 930, perAgedTaxpayer: 800 }, 'Virginia Form 760 instructions for 2025'],
});

export interface VirginiaAgeDeduction {
  readonly amount: number;
  readonly minAge: number;
  /** An ISO date; the income test is for those born later. */
  readonly fullAmountBornOnOrBefore: string;
  readonly singleAfagiThreshold: number;
  readonly marriedAfagiThreshold: number;
}

export const VIRGINIA_AGE_DEDUCTION = byYear<VirginiaAgeDeduction>({
  2026: [
    {
      amount: 12_000,
      minAge: 65,
      fullAmountBornOnOrBefore: '1939-01-01',
      singleAfagiThreshold: 50_000,
      marriedAfagiThreshold: 75_000,
    },
    'Virginia Form 760 instructions for 2025',
  ],
});
