import { bothStatuses, schedule } from '../rateSchedule.ts';
import type { AuthoredStateRecord } from '../retirementBuckets.ts';
import {
  INCOME_PERCENTAGE,
  INDEXED_YEARLY,
  qcdConforms,
  RESIDENT_PERIOD,
} from './recurringRules.ts';

/** State law for 2026, Georgia to Maine. */
export const georgiaToMaine: Readonly<Record<string, AuthoredStateRecord>> = {
  // O.C.G.A. 48-7-20, 48-7-27, by HB 463 of 2026.
  GA: {
    code: 'GA',
    name: 'Georgia',
    hasIncomeTax: true,
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    standardDeduction: { single: 15_000, marriedFilingJointly: 30_000 },
    brackets: bothStatuses(schedule([0, 4.99])),
    // The 35,000 from 62 to 64 is not held.
    retirement: { kind: 'capped', capPerPerson: 65_000, minAge: 65 },
    militaryRetirementExclusion: {
      byAge: [
        { minAge: 0, cap: 17_500 },
        { minAge: 62, cap: 0 },
      ],
      wageAddition: 17_500,
    },
    partYear: { ...RESIDENT_PERIOD, ratioBasis: 'stateIncome', exclusionCap: 'retirementShare' },
    directQcdPolicy: qcdConforms(
      'O.C.G.A. 48-7-27(a): Georgia starts from federal adjusted gross income',
    ),
  },
  // HRS 235-51; base taxes as published. Tax on capital gain is capped at 7.25% in law.
  HI: {
    code: 'HI',
    name: 'Hawaii',
    hasIncomeTax: true,
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    // Without the personal exemptions, since the amounts enacted for later years replace it whole.
    standardDeduction: { single: 8_000, marriedFilingJointly: 16_000 },
    brackets: {
      single: schedule(
        [0, 1.4],
        [9_600, 3.2, 134],
        [14_400, 5.5, 288],
        [19_200, 6.4, 552],
        [24_000, 6.8, 859],
        [36_000, 7.2, 1_675],
        [48_000, 7.6, 2_539],
        [125_000, 7.9, 8_391],
        [175_000, 8.25, 12_341],
        [225_000, 9, 16_466],
        [275_000, 10, 20_966],
        [325_000, 11, 25_966],
      ),
      marriedFilingJointly: schedule(
        [0, 1.4],
        [19_200, 3.2, 269],
        [28_800, 5.5, 576],
        [38_400, 6.4, 1_104],
        [48_000, 6.8, 1_718],
        [72_000, 7.2, 3_350],
        [96_000, 7.6, 5_078],
        [250_000, 7.9, 16_782],
        [350_000, 8.25, 24_682],
        [450_000, 9, 32_932],
        [550_000, 10, 41_932],
        [650_000, 11, 51_932],
      ),
    },
    bracketsHeadOfHousehold: schedule(
      [0, 1.4],
      [14_400, 3.2, 202],
      [21_600, 5.5, 432],
      [28_800, 6.4, 828],
      [36_000, 6.8, 1_289],
      [54_000, 7.2, 2_513],
      [72_000, 7.6, 3_809],
      [187_500, 7.9, 12_587],
      [262_500, 8.25, 18_512],
      [337_500, 9, 24_699],
      [412_500, 10, 31_449],
      [487_500, 11, 38_949],
    ),
    // Employer-funded pensions are exempt in law, IRAs are not.
    retirement: { kind: 'none' },
    partYear: RESIDENT_PERIOD,
    directQcdPolicy: {
      kind: 'unknown',
      citation:
        'Hawaii adopts the federal code with listed exceptions (HRS 235-2.3, 235-2.4); its treatment of a qualified charitable distribution is not settled',
      effectiveTaxYears: { from: 2026 },
    },
  },
  // Idaho Code 63-3022A, 63-3024, by HB 40 of 2025.
  ID: {
    code: 'ID',
    name: 'Idaho',
    hasIncomeTax: true,
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    standardDeduction: { single: 16_100, marriedFilingJointly: 32_200 },
    standardDeductionAge65Addition: { single: 2_050, marriedFilingJointly: 1_650 },
    standardDeductionConformity: 'federal',
    // The zero bracket is projected from 2025 by the price index of the statute.
    takesFederalDeduction: 'all',
    brackets: {
      single: schedule([0, 0], [4_938, 5.3]),
      marriedFilingJointly: schedule([0, 0], [9_876, 5.3]),
    },
    retirement: { kind: 'none' },
    // The largest Social Security benefit at full retirement age, and one and a half times it.
    idahoQualifiedRetirementCaps: { single: 49_824, joint: 74_736 },
    partYear: RESIDENT_PERIOD,
    directQcdPolicy: qcdConforms('Idaho Code 63-3022: Idaho starts from federal taxable income'),
  },
  // 35 ILCS 5/201, 5/204.
  IL: {
    code: 'IL',
    name: 'Illinois',
    hasIncomeTax: true,
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    standardDeduction: { single: 0, marriedFilingJointly: 0 },
    brackets: bothStatuses(schedule([0, 4.95])),
    retirement: { kind: 'full' },
    // The allowance of 2025, indexed by the formula of the statute.
    illinoisPersonalExemption: {
      basicAllowance: 2_925,
      age65Addition: 1_000,
      agiCutoffNonjoint: 250_000,
      agiCutoffJoint: 500_000,
    },
    partYear: {
      method: 'residentPeriod',
      ratioBasis: 'stateIncome',
      standardDeduction: 'full',
      exemptions: 'incomeRatio',
    },
    directQcdPolicy: qcdConforms(
      '35 ILCS 5/203(a): Illinois starts from federal adjusted gross income',
    ),
  },
  // IC 6-3-1-3.5, 6-3-2-1.
  IN: {
    code: 'IN',
    name: 'Indiana',
    hasIncomeTax: true,
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    // The personal exemptions; there is no standard deduction.
    standardDeduction: { single: 1_000, marriedFilingJointly: 2_000 },
    standardDeductionAge65Addition: { single: 1_000, marriedFilingJointly: 1_000 },
    brackets: bothStatuses(schedule([0, 2.95])),
    retirement: { kind: 'none' },
    militaryRetirementExclusion: { byAge: [{ minAge: 0 }], survivor: 'retiredPay' },
    partYear: RESIDENT_PERIOD,
    directQcdPolicy: qcdConforms('IC 6-3-1-3.5: Indiana starts from federal adjusted gross income'),
  },
  // Iowa Code 422.5A. The personal credits are not held.
  IA: {
    code: 'IA',
    name: 'Iowa',
    hasIncomeTax: true,
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    standardDeduction: { single: 16_100, marriedFilingJointly: 32_200 },
    standardDeductionAge65Addition: { single: 2_050, marriedFilingJointly: 1_650 },
    standardDeductionConformity: 'federal',
    takesFederalDeduction: 'all',
    brackets: bothStatuses(schedule([0, 3.8])),
    retirement: { kind: 'full', minAge: 55 },
    iowaAlternateTax: {
      singleThreshold: 9_000,
      jointThreshold: 13_500,
      seniorSingleThreshold: 24_000,
      seniorJointThreshold: 32_000,
      alternateRate: 0.043,
    },
    partYear: INCOME_PERCENTAGE,
    directQcdPolicy: qcdConforms('Iowa Code 422.7: Iowa starts from federal taxable income'),
  },
  // K.S.A. 79-32,110, 79-32,117, 79-32,119.
  KS: {
    code: 'KS',
    name: 'Kansas',
    hasIncomeTax: true,
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    // The deduction, 3,605 / 8,240, and the exemption, 9,160 / 18,320.
    standardDeduction: { single: 12_765, marriedFilingJointly: 26_560 },
    standardDeductionAge65Addition: { single: 850, marriedFilingJointly: 700 },
    brackets: {
      single: schedule([0, 5.2], [23_000, 5.58]),
      marriedFilingJointly: schedule([0, 5.2], [46_000, 5.58]),
    },
    retirement: { kind: 'none' },
    kansasNamedPlanCodes: [
      'US-MILITARY',
      'CSRS',
      'FERS',
      'FSRDS',
      'KPERS',
      'KS-POLICE-FIRE',
      'KS-JUDGES',
      'KS-SCHOOL',
      'KS-FIRST-CLASS-CITY',
      'KS-WASHBURN-403B',
    ],
    partYear: { ...INCOME_PERCENTAGE, ratioBasis: 'stateIncome' },
    directQcdPolicy: {
      ...qcdConforms(
        'K.S.A. 79-32,117: Kansas starts from federal adjusted gross income; gifts claimed for listed Kansas credits are added back',
      ),
      charitableCreditAdjustment: 'coveredCreditAddback',
    },
  },
  // KRS 141.081; HB 1 of 2025. The exemption of pensions for public service before 1998 is not held.
  KY: {
    code: 'KY',
    name: 'Kentucky',
    hasIncomeTax: true,
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    // Joint: one for each spouse, as on a combined return.
    standardDeduction: { single: 3_360, marriedFilingJointly: 6_720 },
    standardDeductionStatutoryIndexing: { ...INDEXED_YEARLY, roundToNearest: 10 },
    brackets: bothStatuses(schedule([0, 3.5])),
    retirement: { kind: 'capped', capPerPerson: 31_110 },
    partYear: RESIDENT_PERIOD,
    directQcdPolicy: qcdConforms('KRS 141.019: Kentucky starts from federal adjusted gross income'),
  },
  // La. R.S. 47:32, 47:294; Revenue Information Bulletin 26-019.
  LA: {
    code: 'LA',
    name: 'Louisiana',
    hasIncomeTax: true,
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    standardDeduction: { single: 12_838, marriedFilingJointly: 25_676 },
    standardDeductionStatutoryIndexing: { ...INDEXED_YEARLY, roundToNearest: 1 },
    brackets: bothStatuses(schedule([0, 3])),
    retirement: { kind: 'capped', capPerPerson: 12_324, minAge: 65 },
    partYear: RESIDENT_PERIOD,
    directQcdPolicy: qcdConforms(
      'La. R.S. 47:293: Louisiana starts from federal adjusted gross income',
    ),
  },
  // 36 M.R.S. 5111; rate schedules for 2026, with the 2% surcharge.
  ME: {
    code: 'ME',
    name: 'Maine',
    hasIncomeTax: true,
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    // Without the personal exemptions, since the amount enacted for 2027 replaces it whole.
    standardDeduction: { single: 15_300, marriedFilingJointly: 30_600 },
    standardDeductionAge65Addition: { single: 2_050, marriedFilingJointly: 1_650 },
    standardDeductionAge65AdditionConformity: 'federal',
    standardDeductionPhaseout: {
      single: {
        minimum: 0,
        tiers: [{ phaseoutStart: 102_250, phaseoutStep: 1, reductionPerStep: 0.204 }],
      },
      marriedFilingJointly: {
        minimum: 0,
        tiers: [{ phaseoutStart: 204_550, phaseoutStep: 1, reductionPerStep: 0.204 }],
      },
    },
    brackets: {
      single: schedule([0, 5.8], [27_400, 6.75], [64_850, 7.15], [1_000_000, 9.15]),
      marriedFilingJointly: schedule([0, 5.8], [54_850, 6.75], [129_750, 7.15], [1_500_000, 9.15]),
    },
    // In law less the Social Security received, and phased out at high incomes.
    rothConversions: 'noRetirementIncome',
    retirement: { kind: 'capped', capPerPerson: 49_824 },
    militaryRetirementExclusion: { byAge: [{ minAge: 0 }], survivor: 'retiredPay' },
    partYear: INCOME_PERCENTAGE,
    directQcdPolicy: qcdConforms('36 M.R.S. 5121: Maine starts from federal adjusted gross income'),
  },
};
