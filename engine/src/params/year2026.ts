import type { ParameterPack } from './lawPack.ts';
import { PUB_939_TABLE_V, SINGLE_LIFE_TABLE, UNIFORM_LIFETIME_TABLE } from './lifeTables.ts';
import { ACA_COVERAGE_2026, HSA_LIMITS_2026 } from './yearTables.ts';

/**
 * Federal law as published for 2026. Figures published or enacted for a later year do not get a
 * pack like this one, but are added to `components.ts` or `yearTables.ts`.
 */
export const year2026: ParameterPack = {
  year: 2026,

  // Rev. Proc. 2025-32, except for figures that a statute fixes.
  federalTax: {
    brackets: {
      single: [
        { lowerBound: 0, ratePct: 10 },
        { lowerBound: 12_400, ratePct: 12 },
        { lowerBound: 50_400, ratePct: 22 },
        { lowerBound: 105_700, ratePct: 24 },
        { lowerBound: 201_775, ratePct: 32 },
        { lowerBound: 256_225, ratePct: 35 },
        { lowerBound: 640_600, ratePct: 37 },
      ],
      marriedFilingJointly: [
        { lowerBound: 0, ratePct: 10 },
        { lowerBound: 24_800, ratePct: 12 },
        { lowerBound: 100_800, ratePct: 22 },
        { lowerBound: 211_400, ratePct: 24 },
        { lowerBound: 403_550, ratePct: 32 },
        { lowerBound: 512_450, ratePct: 35 },
        { lowerBound: 768_700, ratePct: 37 },
      ],
    },
    standardDeduction: { single: 16_100, marriedFilingJointly: 32_200 },
    age65Addition: { single: 2_050, marriedFilingJointly: 1_650 },
    // IRC § 164(b)(7)
    saltCap: 40_400,
    // IRC § 1211(b)
    capitalLossOrdinaryOffsetLimit: 3_000,
    // IRC § 121(b)
    section121Exclusion: { single: 250_000, marriedFilingJointly: 500_000 },
    // IRC § 151(d)(5)(C)
    seniorDeduction: {
      amountPerPerson: 6_000,
      magiPhaseOutStart: { single: 75_000, marriedFilingJointly: 150_000 },
      phaseOutRatePct: 6,
      lastApplicableYear: 2028,
    },
    // The rates are those of IRC § 55.
    amt: {
      exemption: { single: 90_100, marriedFilingJointly: 140_200 },
      exemptionPhaseOutStart: { single: 500_000, marriedFilingJointly: 1_000_000 },
      exemptionPhaseOutRatePct: 50,
      rate28StartsAbove: 244_500,
      rate26Pct: 26,
      rate28Pct: 28,
    },
  },

  // Rev. Proc. 2025-32
  capitalGains: {
    rate15StartsAbove: { single: 49_450, marriedFilingJointly: 98_900 },
    rate20StartsAbove: { single: 545_500, marriedFilingJointly: 613_700 },
  },

  // IRC § 1411
  niit: {
    ratePct: 3.8,
    magiThreshold: { single: 200_000, marriedFilingJointly: 250_000 },
  },

  // IRC § 86(c)
  ssBenefitTaxation: {
    tier50Start: { single: 25_000, marriedFilingJointly: 32_000 },
    tier85Start: { single: 34_000, marriedFilingJointly: 44_000 },
  },

  // Notice 2025-67, except for HSAs
  contributionLimits: {
    employee401k: 24_500,
    catchUp50: 8_000,
    superCatchUp60to63: 11_250,
    rothCatchUpWageThreshold: 150_000,
    ira: 7_500,
    iraCatchUp50: 1_100,
    hsaSelfOnly: HSA_LIMITS_2026.selfOnly,
    hsaFamily: HSA_LIMITS_2026.family,
    // IRC § 223(b)(3)
    hsaCatchUp55: 1_000,
    section415cLimit: 72_000,
    section401a17CompensationLimit: 360_000,
  },

  rmd: {
    uniformLifetimeTable: UNIFORM_LIFETIME_TABLE,
    singleLifeTable: SINGLE_LIFE_TABLE,
    // Notice 2025-67
    qcdAnnualLimit: 111_000,
  },

  annuities: {
    // Notice 2025-67
    qlacPremiumCap: 210_000,
    expectedReturnMultiples: PUB_939_TABLE_V,
  },

  hecm: {
    // A planning default, for as long as no lender has quoted a limit.
    principalLimitFactorPctByAge: {
      62: 35.1,
      65: 37.2,
      70: 40.9,
      75: 43.8,
      80: 48.2,
      85: 54.4,
      90: 61.4,
    },
    plfExpectedRatePct: 5.875,
    defaultGrowthRatePct: 7.5,
    // Mortgagee Letter 2025-22
    maximumClaimAmount: 1_249_125,
    initialMipPct: 2,
    annualMipPct: 0.5,
  },

  // CMS, 2026 Medicare Parts A & B premiums and deductibles; except for the Part D threshold
  medicare: {
    partBStandardMonthly: 202.9,
    partDAnnualOutOfPocketThreshold: 2_100,
    irmaaTiers: [
      {
        magiOver: { single: 109_000, marriedFilingJointly: 218_000 },
        applicablePct: 35,
        partBTotalMonthly: 284.1,
        partDSurchargeMonthly: 14.5,
      },
      {
        magiOver: { single: 137_000, marriedFilingJointly: 274_000 },
        applicablePct: 50,
        partBTotalMonthly: 405.8,
        partDSurchargeMonthly: 37.5,
      },
      {
        magiOver: { single: 171_000, marriedFilingJointly: 342_000 },
        applicablePct: 65,
        partBTotalMonthly: 527.5,
        partDSurchargeMonthly: 60.4,
      },
      {
        magiOver: { single: 205_000, marriedFilingJointly: 410_000 },
        applicablePct: 80,
        partBTotalMonthly: 649.2,
        partDSurchargeMonthly: 83.3,
      },
      {
        magiOver: { single: 500_000, marriedFilingJointly: 750_000 },
        applicablePct: 85,
        partBTotalMonthly: 689.9,
        partDSurchargeMonthly: 91,
      },
    ],
  },

  // SSA, cost-of-living adjustment and other determinations for 2026 (90 FR 49047)
  socialSecurity: {
    colaPct: 2.8,
    taxableWageBase: 184_500,
    earningsTestBelowFraAnnual: 24_480,
    earningsTestFraYearAnnual: 65_160,
    sgaMonthlyNonBlind: 1_690,
  },

  federalPovertyLine: ACA_COVERAGE_2026.federalPovertyLine,
  aca: ACA_COVERAGE_2026.aca,

  // Rev. Proc. 2025-32
  transferTax: {
    annualGiftExclusionPerDonee: 19_000,
    basicExclusionAmount: 15_000_000,
  },
};
