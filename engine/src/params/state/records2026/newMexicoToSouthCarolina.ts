import { bothStatuses, schedule } from '../rateSchedule.ts';
import type { AuthoredStateRecord } from '../retirementBuckets.ts';
import {
  INCOME_PERCENTAGE,
  INDEXED_YEARLY,
  qcdConforms,
  RESIDENT_PERIOD,
} from './recurringRules.ts';

/** State law for 2026, New Mexico to South Carolina. */
export const newMexicoToSouthCarolina: Readonly<Record<string, AuthoredStateRecord>> = {
  // NMSA 7-2-5.14, 7-2-7.
  NM: {
    code: 'NM',
    name: 'New Mexico',
    hasIncomeTax: true,
    // Taxed in law above 100,000 (single) or 150,000 (joint) of federal AGI.
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    standardDeduction: { single: 16_100, marriedFilingJointly: 32_200 },
    standardDeductionAge65Addition: { single: 2_050, marriedFilingJointly: 1_650 },
    standardDeductionConformity: 'federal',
    brackets: {
      single: schedule(
        [0, 1.5],
        [5_500, 3.2],
        [16_500, 4.3],
        [33_500, 4.7],
        [66_500, 4.9],
        [210_000, 5.9],
      ),
      marriedFilingJointly: schedule(
        [0, 1.5],
        [8_000, 3.2],
        [25_000, 4.3],
        [50_000, 4.7],
        [100_000, 4.9],
        [315_000, 5.9],
      ),
    },
    retirement: { kind: 'none' },
    militaryRetirementExclusion: { byAge: [{ minAge: 0, cap: 30_000 }] },
    partYear: INCOME_PERCENTAGE,
    directQcdPolicy: qcdConforms(
      'NMSA 7-2-2: New Mexico starts from federal adjusted gross income',
    ),
  },
  // N.Y. Tax Law 601. The recapture of the lower rates above 107,650 of AGI is not held.
  NY: {
    code: 'NY',
    name: 'New York',
    hasIncomeTax: true,
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    standardDeduction: { single: 8_000, marriedFilingJointly: 16_050 },
    brackets: {
      single: schedule(
        [0, 3.9],
        [8_500, 4.4, 332],
        [11_700, 5.15, 473],
        [13_900, 5.4, 586],
        [80_650, 5.9, 4_191],
        [215_400, 6.85, 12_141],
        [1_077_550, 9.65, 71_198],
        [5_000_000, 10.3, 449_714],
        [25_000_000, 10.9, 2_509_714],
      ),
      marriedFilingJointly: schedule(
        [0, 3.9],
        [17_150, 4.4, 669],
        [23_600, 5.15, 953],
        [27_900, 5.4, 1_174],
        [161_550, 5.9, 8_391],
        [323_200, 6.85, 17_928],
        [2_155_350, 9.65, 143_430],
        [5_000_000, 10.3, 417_939],
        [25_000_000, 10.9, 2_477_939],
      ),
    },
    rothConversions: 'retirementIncomeFrom59Half',
    retirement: { kind: 'capped', capPerPerson: 20_000, minAge: 59.5 },
    partYear: { ...INCOME_PERCENTAGE, ratioBasis: 'stateIncome' },
    directQcdPolicy: qcdConforms(
      'N.Y. Tax Law 612(a): New York starts from federal adjusted gross income',
    ),
  },
  // N.C.G.S. 105-153.5, 105-153.7. Government pensions vested by August 1989 are
  // exempt in law.
  NC: {
    code: 'NC',
    name: 'North Carolina',
    hasIncomeTax: true,
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    standardDeduction: { single: 12_750, marriedFilingJointly: 25_500 },
    brackets: bothStatuses(schedule([0, 3.99])),
    retirement: { kind: 'none' },
    militaryRetirementExclusion: { byAge: [{ minAge: 0 }], survivor: 'retiredPay' },
    partYear: { ...INCOME_PERCENTAGE, ratioBasis: 'stateIncome' },
    directQcdPolicy: qcdConforms(
      'N.C.G.S. 105-153.4: North Carolina starts from federal adjusted gross income',
    ),
  },
  // N.D.C.C. 57-38-30.3.
  ND: {
    code: 'ND',
    name: 'North Dakota',
    hasIncomeTax: true,
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    // In law, qualified dividends too.
    capitalGainsTaxablePct: 60,
    standardDeduction: { single: 16_100, marriedFilingJointly: 32_200 },
    standardDeductionAge65Addition: { single: 2_050, marriedFilingJointly: 1_650 },
    standardDeductionConformity: 'federal',
    // The thresholds are projected from 2025.
    takesFederalDeduction: 'all',
    brackets: {
      single: schedule([0, 0], [49_575, 1.95], [250_400, 2.5]),
      marriedFilingJointly: schedule([0, 0], [82_825, 1.95], [304_850, 2.5]),
    },
    retirement: { kind: 'none' },
    partYear: INCOME_PERCENTAGE,
    directQcdPolicy: qcdConforms(
      'N.D.C.C. 57-38-30.3: North Dakota starts from federal taxable income',
    ),
  },
  // Ohio R.C. 5747.02, 5747.025.
  OH: {
    code: 'OH',
    name: 'Ohio',
    hasIncomeTax: true,
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    // The personal exemptions; there is no standard deduction.
    standardDeduction: { single: 2_400, marriedFilingJointly: 4_800 },
    standardDeductionPhaseout: {
      single: {
        minimum: 0,
        tiers: [
          { phaseoutStart: 40_000, reductionPerStep: 250 },
          { phaseoutStart: 80_000, reductionPerStep: 250 },
          { phaseoutStart: 500_000, reductionPerStep: 1_900 },
        ],
      },
      marriedFilingJointly: {
        minimum: 0,
        tiers: [
          { phaseoutStart: 40_000, reductionPerStep: 500 },
          { phaseoutStart: 80_000, reductionPerStep: 500 },
          { phaseoutStart: 500_000, reductionPerStep: 3_800 },
        ],
      },
    },
    // The base tax falls due at once above 26,050.
    brackets: bothStatuses(schedule([0, 0], [26_050, 2.75, 332])),
    retirement: { kind: 'none' },
    partYear: { ...INCOME_PERCENTAGE, ratioBasis: 'stateIncome' },
    directQcdPolicy: qcdConforms(
      'Ohio R.C. 5747.01(A): Ohio starts from federal adjusted gross income',
    ),
  },
  // 68 O.S. 2355, 2358, by HB 2764 of 2025.
  OK: {
    code: 'OK',
    name: 'Oklahoma',
    hasIncomeTax: true,
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    // The deduction, 6,350 / 12,700, and the exemption, 1,000 / 2,000.
    standardDeduction: { single: 7_350, marriedFilingJointly: 14_700 },
    brackets: {
      single: schedule([0, 0], [3_750, 2.5], [4_900, 3.5], [7_200, 4.5]),
      marriedFilingJointly: schedule([0, 0], [7_500, 2.5], [9_800, 3.5], [14_400, 4.5]),
    },
    retirement: { kind: 'capped', capPerPerson: 10_000 },
    militaryRetirementExclusion: { byAge: [{ minAge: 0 }] },
    partYear: INCOME_PERCENTAGE,
    directQcdPolicy: qcdConforms(
      '68 O.S. 2358: Oklahoma starts from federal adjusted gross income',
    ),
  },
  // ORS 316.037, 316.695. The subtraction of federal income tax and the exemption credits are not
  // held, so that tax comes out too high.
  OR: {
    code: 'OR',
    name: 'Oregon',
    hasIncomeTax: true,
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    standardDeduction: { single: 2_910, marriedFilingJointly: 5_820 },
    standardDeductionAge65Addition: { single: 1_200, marriedFilingJointly: 1_000 },
    standardDeductionStatutoryIndexing: { ...INDEXED_YEARLY, roundToNearest: 5, rounding: 'down' },
    // Joint: twice the published single amounts, here and in the deduction.
    brackets: {
      single: schedule([0, 4.75], [4_550, 6.75], [11_400, 8.75], [125_000, 9.9]),
      marriedFilingJointly: schedule([0, 4.75], [9_100, 6.75], [22_800, 8.75], [250_000, 9.9]),
    },
    retirement: { kind: 'none' },
    oregonRetirementIncomeCredit: {
      rate: 0.09,
      pensionCeilingSingle: 7_500,
      pensionCeilingJoint: 15_000,
      incomeThresholdSingle: 15_000,
      incomeThresholdJoint: 30_000,
    },
    partYear: INCOME_PERCENTAGE,
    directQcdPolicy: qcdConforms('ORS 316.048: Oregon starts from federal taxable income'),
  },
  // 72 P.S. 7302, 7303. The forgiveness for low incomes is not held.
  PA: {
    code: 'PA',
    name: 'Pennsylvania',
    hasIncomeTax: true,
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    capitalLossCarryforwardConformity: 'currentYearOnly',
    // 72 P.S. 7303(a)
    lossesOnlyAgainstGains: true,
    standardDeduction: { single: 0, marriedFilingJointly: 0 },
    brackets: bothStatuses(schedule([0, 3.07])),
    // Exempt from the plan's own retirement age; IRAs from 59½.
    rothConversions: 'exemptFromIras',
    retirement: { kind: 'full', minAge: 59.5 },
    militaryRetirementExclusion: { byAge: [{ minAge: 0 }], survivor: 'retiredPay' },
    partYear: {
      method: 'residentPeriod',
      ratioBasis: 'federalAgi',
      standardDeduction: 'full',
      exemptions: 'full',
    },
    directQcdPolicy: qcdConforms(
      '72 P.S. 7303: retirement distributions after retirement age are not income',
    ),
  },
  // R.I. Gen. Laws 44-30-2.6; Advisory 2025-22.
  RI: {
    code: 'RI',
    name: 'Rhode Island',
    hasIncomeTax: true,
    taxesSocialSecurity: true,
    capitalGainsAsOrdinary: true,
    // The deduction, 11,200 / 22,400, and the exemption, 5,250 / 10,500.
    standardDeduction: { single: 16_450, marriedFilingJointly: 32_900 },
    standardDeductionStatutoryIndexing: { ...INDEXED_YEARLY, roundToNearest: 50, rounding: 'down' },
    standardDeductionPhaseout: {
      single: {
        minimum: 0,
        tiers: [{ phaseoutStart: 261_000, phaseoutStep: 7_450, reductionPerStep: 3_290 }],
      },
      marriedFilingJointly: {
        minimum: 0,
        tiers: [{ phaseoutStart: 261_000, phaseoutStep: 7_450, reductionPerStep: 6_580 }],
      },
    },
    brackets: bothStatuses(schedule([0, 3.75], [82_050, 4.75], [186_450, 5.99])),
    retirement: { kind: 'capped', capPerPerson: 50_000, minAge: 67 },
    // The limits of 2025. The age stands for full retirement age.
    rhodeIslandSocialSecurityModification: {
      nonjointAgiLimit: 107_000,
      jointAgiLimit: 133_750,
      minAge: 67,
    },
    partYear: INCOME_PERCENTAGE,
    directQcdPolicy: qcdConforms(
      'R.I. Gen. Laws 44-30-12(a): Rhode Island starts from federal adjusted gross income',
    ),
  },
  // S.C. Code 12-6-510, by H.4216 of 2026; Information Letter 26-20.
  SC: {
    code: 'SC',
    name: 'South Carolina',
    hasIncomeTax: true,
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    capitalGainsTaxablePct: 56,
    // The income-adjusted deduction takes its place.
    standardDeduction: { single: 0, marriedFilingJointly: 0 },
    brackets: bothStatuses(schedule([0, 1.99], [30_000, 5.21])),
    retirement: { kind: 'capped', capPerPerson: 10_000, minAge: 65 },
    southCarolinaSciad: {
      single: {
        base: 15_000,
        phaseoutStart: 40_000,
        phaseoutRange: 55_000,
        reductionIncrement: 10,
      },
      marriedFilingJointly: {
        base: 30_000,
        phaseoutStart: 80_000,
        phaseoutRange: 110_000,
        reductionIncrement: 10,
      },
      marriedFilingSeparately: {
        base: 15_000,
        phaseoutStart: 40_000,
        phaseoutRange: 55_000,
        reductionIncrement: 10,
      },
      headOfHousehold: {
        base: 22_500,
        phaseoutStart: 60_000,
        phaseoutRange: 82_500,
        reductionIncrement: 10,
      },
      qualifyingSurvivingSpouse: {
        base: 30_000,
        phaseoutStart: 80_000,
        phaseoutRange: 110_000,
        reductionIncrement: 10,
      },
    },
    partYear: RESIDENT_PERIOD,
    directQcdPolicy: qcdConforms(
      'S.C. Code 12-6-1110: South Carolina starts from federal adjusted gross income',
    ),
  },
};
