import type { AcaFigures, FederalPovertyLine } from './lawPack.ts';

/** A list by year, ascending and never empty. */
type YearTable<Row> = readonly [Row, ...Row[]];

/** The figures that price the premium tax credit of one marketplace coverage year. */
export interface AcaCoverageYear {
  readonly coverageYear: number;
  /** A coverage year is measured against the guidelines of the year before (IRC § 36B(d)(3)(B)). */
  readonly povertyGuidelineYear: number;
  readonly applicablePercentageSource: string;
  readonly povertyGuidelineSource: string;
  readonly federalPovertyLine: FederalPovertyLine;
  readonly aca: AcaFigures;
}

export const ACA_COVERAGE_2026: AcaCoverageYear = {
  coverageYear: 2026,
  povertyGuidelineYear: 2025,
  applicablePercentageSource: 'Rev. Proc. 2025-25',
  povertyGuidelineSource: 'HHS 2025 poverty guidelines, 90 FR 5917',
  federalPovertyLine: {
    contiguous: { firstPerson: 15_650, perAdditionalPerson: 5_500 },
    alaska: { firstPerson: 19_550, perAdditionalPerson: 6_880 },
    hawaii: { firstPerson: 17_990, perAdditionalPerson: 6_330 },
  },
  aca: {
    applicablePctBelowFirstBreakpoint: 2.1,
    minFplPctForCredit: 100,
    applicablePctBreakpoints: [
      { fplPct: 133, applicablePct: 3.14 },
      { fplPct: 150, applicablePct: 4.19 },
      { fplPct: 200, applicablePct: 6.6 },
      { fplPct: 250, applicablePct: 8.44 },
      { fplPct: 300, applicablePct: 9.96 },
      { fplPct: 400, applicablePct: 9.96 },
    ],
    maxFplPctForCredit: 400,
  },
};

const ACA_COVERAGE_2027: AcaCoverageYear = {
  coverageYear: 2027,
  povertyGuidelineYear: 2026,
  applicablePercentageSource: 'Rev. Proc. 2026-26',
  povertyGuidelineSource: 'HHS 2026 poverty guidelines, 91 FR 1797',
  federalPovertyLine: {
    contiguous: { firstPerson: 15_960, perAdditionalPerson: 5_680 },
    alaska: { firstPerson: 19_950, perAdditionalPerson: 7_100 },
    hawaii: { firstPerson: 18_360, perAdditionalPerson: 6_530 },
  },
  aca: {
    applicablePctBelowFirstBreakpoint: 2.15,
    minFplPctForCredit: 100,
    applicablePctBreakpoints: [
      { fplPct: 133, applicablePct: 3.23 },
      { fplPct: 150, applicablePct: 4.3 },
      { fplPct: 200, applicablePct: 6.78 },
      { fplPct: 250, applicablePct: 8.66 },
      { fplPct: 300, applicablePct: 10.22 },
      { fplPct: 400, applicablePct: 10.22 },
    ],
    maxFplPctForCredit: 400,
  },
};

export const ACA_COVERAGE_YEARS: YearTable<AcaCoverageYear> = [
  ACA_COVERAGE_2026,
  ACA_COVERAGE_2027,
];

export const LATEST_ACA_COVERAGE_YEAR = Math.max(
  ...ACA_COVERAGE_YEARS.map((block) => block.coverageYear),
);

/** The yearly HSA contribution limits by kind of coverage. */
export interface HsaLimitYear {
  readonly year: number;
  readonly source: string;
  readonly selfOnly: number;
  readonly family: number;
}

export const HSA_LIMITS_2026: HsaLimitYear = {
  year: 2026,
  source: 'Rev. Proc. 2025-19',
  selfOnly: 4_400,
  family: 8_750,
};

export const HSA_LIMIT_YEARS: YearTable<HsaLimitYear> = [
  HSA_LIMITS_2026,
  { year: 2027, source: 'Rev. Proc. 2026-24', selfOnly: 4_500, family: 9_000 },
];

export const LATEST_HSA_LIMIT_YEAR = Math.max(...HSA_LIMIT_YEARS.map((block) => block.year));

/**
 * The age at which distributions must begin, by year of birth: IRC § 401(a)(9)(C)(v).
 * `requiredBeginningDate.ts` adds the exceptions for births before July 1949 and in 1959.
 */
export const RMD_START_AGES: YearTable<{ readonly bornFrom: number; readonly age: number }> = [
  { bornFrom: Number.NEGATIVE_INFINITY, age: 72 },
  { bornFrom: 1951, age: 73 },
  { bornFrom: 1960, age: 75 },
];
