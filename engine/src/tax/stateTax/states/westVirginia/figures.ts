import { byYear, following } from '../../records/byYear.ts';
import { bothStatuses, schedule } from '../../records/rateSchedule.ts';
import { INCOME_PERCENTAGE } from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

export interface WestVirginiaSocialSecurity {
  readonly nonjointAgiThreshold: number;
  readonly jointAgiThreshold: number;
  /** A year before `fullExclusionFrom` that is not listed gave no subtraction. */
  readonly aboveThresholdFractionByYear: Readonly<Record<number, number>>;
  readonly fullExclusionFrom: number;
}

export const WEST_VIRGINIA_SOCIAL_SECURITY = byYear<WestVirginiaSocialSecurity>({
  2026: [
    {
      nonjointAgiThreshold: 50_000,
      jointAgiThreshold: 100_000,
      aboveThresholdFractionByYear: { 2024: 0.35, 2025: 0.65 },
      fullExclusionFrom: 2026,
    },
    'W. Va. Code 11-21-12, 11-21-16',
  ],
});

export interface WestVirginiaExemptions {
  readonly qualifyingFederalSystemCodes: readonly string[];
  readonly perExemption: number;
  /** The exemption of a filer whom another return claims as a dependent: IRC § 151(d)(2). */
  readonly zeroExemptionIrc151d2: number;
  readonly survivingSpouseAdditional: number;
  readonly age65ResidualCap: number;
  readonly namedPublicCombinedCapPerPerson: number;
}

export const WEST_VIRGINIA_EXEMPTIONS = byYear<WestVirginiaExemptions>({
  2026: [
    {
      qualifyingFederalSystemCodes: ['CSRS', 'FERS', 'FEDERAL-4-USC-111'],
      perExemption: 2_000,
      zeroExemptionIrc151d2: 500,
      survivingSpouseAdditional: 2_000,
      age65ResidualCap: 8_000,
      namedPublicCombinedCapPerPerson: 2_000,
    },
    'W. Va. Code 11-21-12, 11-21-16',
  ],
});

export const westVirginiaFigures: StateFigures = {
  code: 'WV',
  name: 'West Virginia',
  hasIncomeTax: true,
  taxesSocialSecurity: false,
  capitalGainsAsOrdinary: true,
  standardDeduction: { single: 0, marriedFilingJointly: 0 },
  brackets: byYear({
    2026: [
      bothStatuses(
        schedule([0, 2.11], [10_000, 2.81], [25_000, 3.16], [40_000, 4.22], [60_000, 4.58]),
      ),
      'W. Va. Code 11-21-4j, by SB 392 of 2026',
    ],
  }),
  retirement: following(WEST_VIRGINIA_EXEMPTIONS, ({ age65ResidualCap }) => ({
    kind: 'capped',
    capPerPerson: age65ResidualCap,
    minAge: 65,
  })),
  partYear: INCOME_PERCENTAGE,
};
