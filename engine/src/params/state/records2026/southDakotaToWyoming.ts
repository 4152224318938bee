import { bothStatuses, schedule } from '../rateSchedule.ts';
import type { AuthoredStateRecord } from '../retirementBuckets.ts';
import { INCOME_PERCENTAGE, INDEXED_YEARLY, NO_INCOME_TAX, qcdConforms } from './recurringRules.ts';

/** State law for 2026, South Dakota to Wyoming. */
export const southDakotaToWyoming: Readonly<Record<string, AuthoredStateRecord>> = {
  SD: { code: 'SD', name: 'South Dakota', ...NO_INCOME_TAX },
  TN: { code: 'TN', name: 'Tennessee', ...NO_INCOME_TAX },
  TX: { code: 'TX', name: 'Texas', ...NO_INCOME_TAX },
  // Utah Code 59-10-104, 59-10-1018, by SB 60 of 2026.
  UT: {
    code: 'UT',
    name: 'Utah',
    hasIncomeTax: true,
    taxesSocialSecurity: true,
    capitalGainsAsOrdinary: true,
    // In law a credit: 6% of the federal deduction, less 1.3% of income above a threshold. Here it is
    // divided by the tax rate. The threshold is projected.
    standardDeduction: { single: 21_708, marriedFilingJointly: 43_416 },
    standardDeductionAge65Addition: { single: 2_764, marriedFilingJointly: 2_225 },
    standardDeductionStatutoryIndexing: { ...INDEXED_YEARLY, roundToNearest: 1 },
    standardDeductionPhaseout: {
      single: {
        minimum: 0,
        tiers: [{ phaseoutStart: 18_627, phaseoutStep: 1, reductionPerStep: 0.2921 }],
      },
      marriedFilingJointly: {
        minimum: 0,
        tiers: [{ phaseoutStart: 37_254, phaseoutStep: 1, reductionPerStep: 0.2921 }],
      },
    },
    brackets: bothStatuses(schedule([0, 4.45])),
    retirement: { kind: 'none' },
    utahRetirementCredits: {
      taxRate: 0.0445,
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
    partYear: INCOME_PERCENTAGE,
    directQcdPolicy: qcdConforms(
      'Utah Code 59-10-103: Utah starts from federal adjusted gross income',
    ),
  },
  // 32 V.S.A. 5811, 5822. What is indexed is projected by the formula of the statute.
  VT: {
    code: 'VT',
    name: 'Vermont',
    hasIncomeTax: true,
    taxesSocialSecurity: true,
    capitalGainsAsOrdinary: true,
    // The deduction, 7,850 / 15,700, and the exemption, 5,400 / 10,800.
    standardDeduction: { single: 13_250, marriedFilingJointly: 26_500 },
    standardDeductionAge65Addition: { single: 1_300, marriedFilingJointly: 1_300 },
    standardDeductionStatutoryIndexing: { ...INDEXED_YEARLY, roundToNearest: 50, rounding: 'down' },
    brackets: {
      single: schedule([0, 3.35], [50_750, 6.6], [122_850, 7.6], [256_300, 8.75]),
      marriedFilingJointly: schedule([0, 3.35], [84_700, 6.6], [204_750, 7.6], [312_050, 8.75]),
    },
    bracketsHeadOfHousehold: schedule([0, 3.35], [68_000, 6.6], [175_500, 7.6], [284_150, 8.75]),
    bracketsMarriedFilingSeparately: schedule(
      [0, 3.35],
      [42_350, 6.6],
      [102_375, 7.6],
      [156_025, 8.75],
    ),
    retirement: { kind: 'none' },
    vermontExtras: {
      minimumTaxAgiThreshold: 150_000,
      minimumTaxRate: 0.03,
      civilServiceCap: 10_000,
      civilServiceFullThroughNonjoint: 55_000,
      civilServiceFullThroughJoint: 70_000,
      civilServiceZeroAtNonjoint: 65_000,
      civilServiceZeroAtJoint: 80_000,
      militaryFullThrough: 125_000,
      militaryZeroAt: 175_000,
    },
    partYear: INCOME_PERCENTAGE,
    directQcdPolicy: qcdConforms(
      '32 V.S.A. 5811(21): Vermont starts from federal adjusted gross income',
    ),
  },
  // Va. Code 58.1-320; Appropriation Act of 2026, item 4-14.
  VA: {
    code: 'VA',
    name: 'Virginia',
    hasIncomeTax: true,
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    standardDeduction: { single: 8_750, marriedFilingJointly: 17_500 },
    brackets: bothStatuses(schedule([0, 2], [3_000, 3], [5_000, 5], [17_000, 5.75])),
    retirement: { kind: 'none' },
    virginiaMilitarySubtractionCap: 40_000,
    virginiaPersonalExemptions: { perExemption: 930, perAgedTaxpayer: 800 },
    virginiaAgeDeduction: {
      amount: 12_000,
      minAge: 65,
      fullAmountBornOnOrBefore: '1939-01-01',
      singleAfagiThreshold: 50_000,
      marriedAfagiThreshold: 75_000,
    },
    partYear: {
      method: 'residentPeriod',
      standardDeduction: 'incomeRatio',
      exemptions: 'months',
      ratioBasis: 'federalAgi',
      exclusionCap: 'months',
    },
  },
  WA: { code: 'WA', name: 'Washington', ...NO_INCOME_TAX, capitalGainsAsOrdinary: true },
  // W. Va. Code 11-21-4j, by SB 392 of 2026.
  WV: {
    code: 'WV',
    name: 'West Virginia',
    hasIncomeTax: true,
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    standardDeduction: { single: 0, marriedFilingJointly: 0 },
    brackets: bothStatuses(
      schedule([0, 2.11], [10_000, 2.81], [25_000, 3.16], [40_000, 4.22], [60_000, 4.58]),
    ),
    retirement: { kind: 'capped', capPerPerson: 8_000, minAge: 65 },
    westVirginiaSocialSecurity: {
      nonjointAgiThreshold: 50_000,
      jointAgiThreshold: 100_000,
      aboveThresholdFractionByYear: { 2024: 0.35, 2025: 0.65 },
      fullExclusionFrom: 2026,
    },
    westVirginiaExemptions: {
      qualifyingFederalSystemCodes: ['CSRS', 'FERS', 'FEDERAL-4-USC-111'],
      perExemption: 2_000,
      zeroExemptionIrc151d2: 500,
      survivingSpouseAdditional: 2_000,
      age65ResidualCap: 8_000,
      namedPublicCombinedCapPerPerson: 2_000,
    },
    partYear: INCOME_PERCENTAGE,
  },
  // Wis. Stat. 71.05(22), 71.06.
  WI: {
    code: 'WI',
    name: 'Wisconsin',
    hasIncomeTax: true,
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    capitalGainsTaxablePct: 70,
    // The maximum: `wisconsinStandardDeduction` stands in its place.
    standardDeduction: { single: 13_960, marriedFilingJointly: 25_840 },
    brackets: {
      single: schedule([0, 3.5], [15_110, 4.4], [51_950, 5.3], [332_720, 7.65]),
      marriedFilingJointly: schedule([0, 3.5], [20_150, 4.4], [69_260, 5.3], [443_630, 7.65]),
    },
    bracketsHeadOfHousehold: schedule([0, 3.5], [15_110, 4.4], [51_950, 5.3], [332_720, 7.65]),
    bracketsMarriedFilingSeparately: schedule(
      [0, 3.5],
      [10_080, 4.4],
      [34_630, 5.3],
      [221_820, 7.65],
    ),
    retirement: { kind: 'capped', capPerPerson: 24_000, minAge: 67 },
    militaryRetirementExclusion: { byAge: [{ minAge: 0 }], survivor: 'retiredPay' },
    wisconsinStandardDeduction: {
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
    partYear: {
      method: 'incomePercentage',
      ratioBasis: 'stateOverFederalAgi',
      exclusionCap: 'incomeRatio',
    },
  },
  WY: { code: 'WY', name: 'Wyoming', ...NO_INCOME_TAX },
};
