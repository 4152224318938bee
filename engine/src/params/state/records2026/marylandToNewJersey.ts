import { bothStatuses, schedule } from '../rateSchedule.ts';
import type { AuthoredStateRecord } from '../retirementBuckets.ts';
import {
  INCOME_PERCENTAGE,
  INDEXED_YEARLY,
  NO_INCOME_TAX,
  qcdConforms,
  RESIDENT_PERIOD,
} from './recurringRules.ts';

/** State law for 2026, Maryland to New Jersey. */
export const marylandToNewJersey: Readonly<Record<string, AuthoredStateRecord>> = {
  // Md. Tax-General 10-105, 10-217, by HB 352 of 2025.
  MD: {
    code: 'MD',
    name: 'Maryland',
    hasIncomeTax: true,
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    // The deduction, 3,400 / 6,850, and the exemption, 3,200 / 6,400, which falls away with income.
    standardDeduction: { single: 6_600, marriedFilingJointly: 13_250 },
    standardDeductionAge65Addition: { single: 1_000, marriedFilingJointly: 1_000 },
    standardDeductionPhaseout: {
      single: {
        minimum: 3_400,
        tiers: [
          { phaseoutStart: 100_000, reductionPerStep: 1_600 },
          { phaseoutStart: 125_000, reductionPerStep: 800 },
          { phaseoutStart: 150_000, reductionPerStep: 800 },
        ],
      },
      marriedFilingJointly: {
        minimum: 6_850,
        tiers: [
          { phaseoutStart: 150_000, reductionPerStep: 3_200 },
          { phaseoutStart: 175_000, reductionPerStep: 1_600 },
          { phaseoutStart: 200_000, reductionPerStep: 1_600 },
        ],
      },
    },
    standardDeductionPhaseoutOn: 'federalAgi',
    brackets: {
      single: schedule(
        [0, 2],
        [1_000, 3],
        [2_000, 4],
        [3_000, 4.75],
        [100_000, 5],
        [125_000, 5.25],
        [150_000, 5.5],
        [250_000, 5.75],
        [500_000, 6.25],
        [1_000_000, 6.5],
      ),
      marriedFilingJointly: schedule(
        [0, 2],
        [1_000, 3],
        [2_000, 4],
        [3_000, 4.75],
        [150_000, 5],
        [175_000, 5.25],
        [225_000, 5.5],
        [300_000, 5.75],
        [600_000, 6.25],
        [1_200_000, 6.5],
      ),
    },
    // Confirmed by one source only.
    retirement: { kind: 'capped', capPerPerson: 40_600, minAge: 65 },
    militaryRetirementExclusion: {
      byAge: [
        { minAge: 0, cap: 12_500 },
        { minAge: 55, cap: 20_000 },
      ],
      survivor: 'retiredPay',
    },
    // Projected back from the steps enacted for later years.
    marylandPublicSafetySubtraction: {
      amount: 16_000,
      minAge: 55,
      planSystemCode: 'MD-PUBLIC-SAFETY',
    },
    marylandCapitalGainSurtax: { agiThreshold: 350_000, rate: 0.02 },
    partYear: { ...RESIDENT_PERIOD, ratioBasis: 'stateOverFederalAgi' },
    directQcdPolicy: qcdConforms(
      'Md. Tax-General 10-203: Maryland starts from federal adjusted gross income',
    ),
  },
  // M.G.L. c. 62, s. 4. Short-term gain is taxed at 8.5% in law.
  MA: {
    code: 'MA',
    name: 'Massachusetts',
    hasIncomeTax: true,
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    standardDeduction: { single: 0, marriedFilingJointly: 0 },
    brackets: bothStatuses(schedule([0, 5], [1_107_750, 9])),
    retirement: { kind: 'none' },
    // The threshold is projected from 1,083,150 in 2025.
    massachusettsRates: { baseRate: 0.05, surtaxRate: 0.04, surtaxThreshold: 1_107_750 },
    partYear: {
      method: 'residentPeriod',
      ratioBasis: 'federalAgi',
      standardDeduction: 'full',
      exemptions: 'months',
    },
    directQcdPolicy: qcdConforms(
      'M.G.L. c. 62, s. 2: Massachusetts starts from federal gross income',
    ),
  },
  // MCL 206.30. The deduction from 67 that may be chosen instead is not held.
  MI: {
    code: 'MI',
    name: 'Michigan',
    hasIncomeTax: true,
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    // The personal exemptions; there is no standard deduction.
    standardDeduction: { single: 5_900, marriedFilingJointly: 11_800 },
    standardDeductionStatutoryIndexing: { ...INDEXED_YEARLY, roundToNearest: 100 },
    brackets: bothStatuses(schedule([0, 4.25])),
    retirementCapPerReturn: true,
    rothConversions: 'retirementIncomeFrom59Half',
    retirement: { kind: 'capped', capPerPerson: 67_610 },
    militaryRetirementExclusion: {
      byAge: [{ minAge: 0 }],
      survivor: 'retiredPay',
      reducesGeneralCap: true,
    },
    partYear: RESIDENT_PERIOD,
    directQcdPolicy: qcdConforms('MCL 206.30: Michigan starts from federal adjusted gross income'),
  },
  // Minn. Stat. 290.06, 290.0123.
  MN: {
    code: 'MN',
    name: 'Minnesota',
    hasIncomeTax: true,
    // Taxed in law from 86,410 (single) or 110,780 (joint) of federal AGI.
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    standardDeduction: { single: 15_300, marriedFilingJointly: 30_600 },
    standardDeductionAge65Addition: { single: 2_000, marriedFilingJointly: 1_600 },
    standardDeductionStatutoryIndexing: { ...INDEXED_YEARLY, roundToNearest: 50, rounding: 'down' },
    standardDeductionPhaseout: {
      single: {
        minimum: 3_060,
        tiers: [
          { phaseoutStart: 244_400, phaseoutStep: 1, reductionPerStep: 0.03 },
          { phaseoutStart: 337_800, phaseoutStep: 1, reductionPerStep: 0.07 },
        ],
      },
      marriedFilingJointly: {
        minimum: 6_120,
        tiers: [
          { phaseoutStart: 244_400, phaseoutStep: 1, reductionPerStep: 0.03 },
          { phaseoutStart: 337_800, phaseoutStep: 1, reductionPerStep: 0.07 },
        ],
      },
    },
    standardDeductionPhaseoutOn: 'federalAgi',
    brackets: {
      single: schedule([0, 5.35], [33_310, 6.8], [109_430, 7.85], [203_150, 9.85]),
      marriedFilingJointly: schedule([0, 5.35], [48_700, 6.8], [193_480, 7.85], [337_930, 9.85]),
    },
    retirement: { kind: 'none' },
    militaryRetirementExclusion: { byAge: [{ minAge: 0 }], survivor: 'retiredPay' },
    partYear: INCOME_PERCENTAGE,
    directQcdPolicy: qcdConforms(
      'Minn. Stat. 290.01, subd. 19: Minnesota starts from federal adjusted gross income',
    ),
  },
  // Miss. Code 27-7-5.
  MS: {
    code: 'MS',
    name: 'Mississippi',
    hasIncomeTax: true,
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    // The deduction, 2,300 / 4,600, and the exemption, 6,000 / 12,000.
    standardDeduction: { single: 8_300, marriedFilingJointly: 16_600 },
    standardDeductionAge65Addition: { single: 1_500, marriedFilingJointly: 1_500 },
    brackets: bothStatuses(schedule([0, 0], [10_000, 4])),
    // Exempt unless drawn early; the age stands for that line.
    retirement: { kind: 'full', minAge: 59.5 },
    partYear: RESIDENT_PERIOD,
    directQcdPolicy: qcdConforms('Miss. Code 27-7-15: retirement distributions are exempt'),
  },
  // RSMo 143.011, 143.121. The limited deduction of federal income tax is not held.
  MO: {
    code: 'MO',
    name: 'Missouri',
    hasIncomeTax: true,
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: false,
    capitalGainsTaxablePct: 0,
    standardDeduction: { single: 16_100, marriedFilingJointly: 32_200 },
    standardDeductionAge65Addition: { single: 2_050, marriedFilingJointly: 1_650 },
    standardDeductionConformity: 'federal',
    brackets: bothStatuses(
      schedule(
        [0, 0],
        [1_348, 2],
        [2_696, 2.5],
        [4_044, 3],
        [5_392, 3.5],
        [6_740, 4],
        [8_088, 4.5],
        [9_436, 4.7],
      ),
    ),
    retirement: { kind: 'capped', capPerPerson: 6_000 },
    // The public cap is the largest Social Security benefit.
    missouriRetirement: {
      privateCap: 6_000,
      privatePhaseoutSingle: 25_000,
      privatePhaseoutJoint: 32_000,
      privatePhaseoutMfs: 16_000,
      publicCap: 49_824,
    },
    partYear: { ...INCOME_PERCENTAGE, ratioBasis: 'stateIncome' },
    directQcdPolicy: qcdConforms(
      'RSMo 143.121: Missouri starts from federal adjusted gross income',
    ),
  },
  // MCA 15-30-2103, 15-30-2120.
  MT: {
    code: 'MT',
    name: 'Montana',
    hasIncomeTax: true,
    taxesSocialSecurity: true,
    capitalGainsAsOrdinary: true,
    standardDeduction: { single: 16_100, marriedFilingJointly: 32_200 },
    standardDeductionAge65Addition: { single: 2_050, marriedFilingJointly: 1_650 },
    standardDeductionConformity: 'federal',
    takesFederalDeduction: 'all',
    brackets: {
      single: schedule([0, 4.7], [47_500, 5.65]),
      marriedFilingJointly: schedule([0, 4.7], [95_000, 5.65]),
    },
    bracketsHeadOfHousehold: schedule([0, 4.7], [71_250, 5.65]),
    bracketsMarriedFilingSeparately: schedule([0, 4.7], [47_500, 5.65]),
    // As of 2025.
    subtractionFromAge65: 5_660,
    retirement: { kind: 'none' },
    militaryRetirementExclusion: {
      byAge: [{ minAge: 0 }],
      percent: 50,
      survivor: 50,
      wageLimitWindowFrom: 2024,
    },
    montanaLtcg: {
      lowerRate: 0.03,
      upperRate: 0.041,
      thresholdSingle: 47_500,
      thresholdHoh: 71_250,
      thresholdJoint: 95_000,
    },
    partYear: INCOME_PERCENTAGE,
    directQcdPolicy: qcdConforms('MCA 15-30-2120: Montana starts from federal taxable income'),
  },
  // Neb. Rev. Stat. 77-2716.01; LB 754; Form 1040N-ES for 2026. The exemption credits are not held.
  NE: {
    code: 'NE',
    name: 'Nebraska',
    hasIncomeTax: true,
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    // Joint: twice the published single amount.
    standardDeduction: { single: 8_850, marriedFilingJointly: 17_700 },
    // That of 2025.
    standardDeductionAge65Addition: { single: 2_000, marriedFilingJointly: 1_650 },
    standardDeductionStatutoryIndexing: { ...INDEXED_YEARLY, roundToNearest: 50 },
    brackets: {
      single: schedule([0, 2.46], [4_130, 3.51], [24_760, 4.55]),
      marriedFilingJointly: schedule([0, 2.46], [8_250, 3.51], [49_530, 4.55]),
    },
    retirement: { kind: 'none' },
    partYear: INCOME_PERCENTAGE,
    directQcdPolicy: qcdConforms(
      'Neb. Rev. Stat. 77-2716: Nebraska starts from federal adjusted gross income',
    ),
  },
  NV: { code: 'NV', name: 'Nevada', ...NO_INCOME_TAX },
  // The tax on interest and dividends ended with 2024.
  NH: { code: 'NH', name: 'New Hampshire', ...NO_INCOME_TAX },
  // N.J.S.A. 54A:2-1, 54A:6-10. Low incomes owe no tax in law.
  NJ: {
    code: 'NJ',
    name: 'New Jersey',
    hasIncomeTax: true,
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    capitalLossCarryforwardConformity: 'currentYearOnly',
    // The personal exemptions; there is no standard deduction.
    // N.J.S.A. 54A:5-2
    lossesOnlyAgainstGains: true,
    standardDeduction: { single: 1_000, marriedFilingJointly: 2_000 },
    standardDeductionAge65Addition: { single: 1_000, marriedFilingJointly: 1_000 },
    brackets: {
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
    retirement: { kind: 'capped', capPerPerson: 75_000, minAge: 62 },
    newJerseyPensionExclusion: {
      minAge: 62,
      grossIncomeLimit: 150_000,
      fullThrough: 100_000,
      maximum: { marriedFilingJointly: 100_000, unmarried: 75_000 },
      tiers: [
        { grossIncomeAbove: 100_000, percent: { marriedFilingJointly: 50, unmarried: 37.5 } },
        { grossIncomeAbove: 125_000, percent: { marriedFilingJointly: 25, unmarried: 18.75 } },
      ],
    },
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
    hsaConformity: 'newJerseyCategories',
  },
};
