import { bothStatuses, schedule } from '../rateSchedule.ts';
import type { AuthoredStateRecord } from '../retirementBuckets.ts';
import { INCOME_PERCENTAGE, INDEXED_YEARLY, NO_INCOME_TAX, qcdConforms } from './recurringRules.ts';

/** State law for 2026, Alabama to Florida. */
export const alabamaToFlorida: Readonly<Record<string, AuthoredStateRecord>> = {
  // Ala. Code 40-18-5, 40-18-15. The deduction of federal income tax paid is not held, so that tax
  // comes out too high.
  AL: {
    code: 'AL',
    name: 'Alabama',
    hasIncomeTax: true,
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    capitalLossCarryforwardConformity: 'currentYearOnly',
    // The largest deduction, 3,000 / 8,500, and the exemption, 1,500 / 3,000.
    standardDeduction: { single: 4_500, marriedFilingJointly: 11_500 },
    standardDeductionPhaseout: {
      single: {
        minimum: 4_000,
        tiers: [{ phaseoutStart: 26_000, phaseoutStep: 500, reductionPerStep: 25 }],
      },
      marriedFilingJointly: {
        minimum: 8_000,
        tiers: [{ phaseoutStart: 26_000, phaseoutStep: 500, reductionPerStep: 175 }],
      },
    },
    brackets: {
      single: schedule([0, 2], [500, 4], [3_000, 5]),
      marriedFilingJointly: schedule([0, 2], [1_000, 4], [6_000, 5]),
    },
    // For IRAs and the like. Private defined-benefit pensions are exempt in law.
    retirement: { kind: 'capped', capPerPerson: 6_000, minAge: 65 },
    partYear: {
      method: 'residentPeriod',
      ratioBasis: 'federalAgi',
      exclusionCap: 'full',
      standardDeduction: 'full',
      exemptions: 'full',
    },
    directQcdPolicy: {
      kind: 'unknown',
      citation:
        'Alabama lists its own gross income (Ala. Code 40-18-14); its treatment of a qualified charitable distribution is not settled',
      effectiveTaxYears: { from: 2026 },
    },
  },
  AK: { code: 'AK', name: 'Alaska', ...NO_INCOME_TAX },
  // A.R.S. 43-1011, 43-1041. How a part-year return shares out the deduction is not settled.
  AZ: {
    code: 'AZ',
    name: 'Arizona',
    hasIncomeTax: true,
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    // Only gain on assets acquired after 2011 is reduced; all gain counts as such.
    capitalGainsTaxablePct: 75,
    // Projected: indexed as the federal one.
    standardDeduction: { single: 16_100, marriedFilingJointly: 32_200 },
    // The exemption of each person aged 65 or over.
    standardDeductionAge65Addition: { single: 2_100, marriedFilingJointly: 2_100 },
    standardDeductionStatutoryIndexing: { ...INDEXED_YEARLY, roundToNearest: 50, rounding: 'down' },
    // A.R.S. 43-1022(35)
    takesFederalDeduction: 'senior',
    brackets: bothStatuses(schedule([0, 2.5])),
    retirement: { kind: 'none' },
    directQcdPolicy: qcdConforms(
      'A.R.S. 43-1001: Arizona gross income is federal adjusted gross income',
    ),
  },
  // Ark. Code 26-51-201, by Act 1 of the First Extraordinary Session of 2026. Personal credits and
  // the low-income tables are not held.
  AR: {
    code: 'AR',
    name: 'Arkansas',
    hasIncomeTax: true,
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    capitalGainsTaxablePct: 50,
    standardDeduction: { single: 2_470, marriedFilingJointly: 4_940 },
    standardDeductionStatutoryIndexing: { ...INDEXED_YEARLY, roundToNearest: 10, rounding: 'down' },
    // Above 94,700 a second rate table phases in more tax, which here falls due at once.
    brackets: bothStatuses(
      schedule([0, 0], [5_600, 2], [11_200, 3], [16_000, 3.4], [26_400, 3.7], [97_600, 3.7, 3_531]),
    ),
    retirement: { kind: 'capped', capPerPerson: 6_000 },
    partYear: { ...INCOME_PERCENTAGE, ratioBasis: 'stateIncome' },
    directQcdPolicy: {
      kind: 'unknown',
      citation:
        'Arkansas adopts federal retirement provisions one by one (Ark. Code 26-51-414); its treatment of a qualified charitable distribution is not settled',
      effectiveTaxYears: { from: 2026 },
    },
  },
  // Cal. Rev. & Tax. Code 17041; schedules X and Y for 2026, with the 1% tax above 1,000,000. The
  // exemption credits are not held.
  CA: {
    code: 'CA',
    name: 'California',
    hasIncomeTax: true,
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    // Projected: the amount of 2025, raised as the brackets were.
    standardDeduction: { single: 5_900, marriedFilingJointly: 11_800 },
    standardDeductionStatutoryIndexing: { ...INDEXED_YEARLY, roundToNearest: 1 },
    brackets: {
      single: schedule(
        [0, 1],
        [11_456, 2],
        [27_157, 4],
        [42_861, 6],
        [59_498, 8],
        [75_197, 9.3],
        [384_109, 10.3],
        [460_927, 11.3],
        [768_213, 12.3],
        [1_000_000, 13.3],
      ),
      marriedFilingJointly: schedule(
        [0, 1],
        [22_912, 2],
        [54_314, 4],
        [85_722, 6],
        [118_996, 8],
        [150_394, 9.3],
        [768_218, 10.3],
        [921_854, 11.3],
        [1_000_000, 12.3],
        [1_536_426, 13.3],
      ),
    },
    retirement: { kind: 'none' },
    // Not verified: the 2025 budget act as commonly reported.
    californiaMilitaryExclusions: {
      agiLimitJoint: 250_000,
      agiLimitNonjoint: 125_000,
      retirementCap: 20_000,
      survivorBenefitCap: 20_000,
    },
    partYear: { ...INCOME_PERCENTAGE, ratioBasis: 'stateIncome' },
    directQcdPolicy: qcdConforms(
      'Cal. Rev. & Tax. Code 17501: federal retirement-plan rules apply',
    ),
    hsaConformity: 'nonconformingCalifornia',
  },
  // C.R.S. 39-22-104.
  CO: {
    code: 'CO',
    name: 'Colorado',
    hasIncomeTax: true,
    // The state's own subtraction takes it out again.
    taxesSocialSecurity: true,
    capitalGainsAsOrdinary: true,
    standardDeduction: { single: 16_100, marriedFilingJointly: 32_200 },
    standardDeductionAge65Addition: { single: 2_050, marriedFilingJointly: 1_650 },
    standardDeductionConformity: 'federal',
    takesFederalDeduction: 'all',
    brackets: bothStatuses(schedule([0, 4.4])),
    // What the subtraction comes to from 65; its own figures are `coloradoRetirement`.
    retirement: { kind: 'capped', capPerPerson: 24_000, minAge: 65 },
    militaryRetirementExclusion: {
      byAge: [
        { minAge: 0, cap: 15_000 },
        { minAge: 55, cap: 0 },
      ],
    },
    coloradoRetirement: {
      ssAgiJoint: 95_000,
      ssAgiNonjoint: 75_000,
      age65Cap: 24_000,
      age55Cap: 20_000,
    },
    highAgiFederalDeductionAddback: {
      agiTrigger: 300_000,
      retainSingle: 1_000,
      retainJoint: 2_000,
    },
    partYear: INCOME_PERCENTAGE,
    directQcdPolicy: qcdConforms('C.R.S. 39-22-104(1.7): Colorado taxes federal taxable income'),
  },
  // Conn. Gen. Stat. 12-700, 12-701. The personal tax credit and the recapture of the lower rates are
  // not held.
  CT: {
    code: 'CT',
    name: 'Connecticut',
    hasIncomeTax: true,
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    standardDeduction: { single: 0, marriedFilingJointly: 0 },
    brackets: {
      single: schedule(
        [0, 2],
        [10_000, 4.5],
        [50_000, 5.5],
        [100_000, 6],
        [200_000, 6.5],
        [250_000, 6.9],
        [500_000, 6.99],
      ),
      marriedFilingJointly: schedule(
        [0, 2],
        [20_000, 4.5],
        [100_000, 5.5],
        [200_000, 6],
        [400_000, 6.5],
        [500_000, 6.9],
        [1_000_000, 6.99],
      ),
    },
    // In law, pensions phase out with income as IRA distributions do.
    retirement: { kind: 'full' },
    militaryRetirementExclusion: { byAge: [{ minAge: 0 }], survivor: 'retiredPay' },
    connecticutIraDistributionSchedule: {
      married: [
        { federalAgiFrom: 0, fraction: 1 },
        { federalAgiFrom: 100_000, fraction: 0.85 },
        { federalAgiFrom: 105_000, fraction: 0.7 },
        { federalAgiFrom: 110_000, fraction: 0.55 },
        { federalAgiFrom: 115_000, fraction: 0.4 },
        { federalAgiFrom: 120_000, fraction: 0.25 },
        { federalAgiFrom: 125_000, fraction: 0.1 },
        { federalAgiFrom: 130_000, fraction: 0.05 },
        { federalAgiFrom: 140_000, fraction: 0.025 },
        { federalAgiFrom: 150_000, fraction: 0 },
      ],
      unmarried: [
        { federalAgiFrom: 0, fraction: 1 },
        { federalAgiFrom: 75_000, fraction: 0.85 },
        { federalAgiFrom: 77_500, fraction: 0.7 },
        { federalAgiFrom: 80_000, fraction: 0.55 },
        { federalAgiFrom: 82_500, fraction: 0.4 },
        { federalAgiFrom: 85_000, fraction: 0.25 },
        { federalAgiFrom: 87_500, fraction: 0.1 },
        { federalAgiFrom: 90_000, fraction: 0.05 },
        { federalAgiFrom: 95_000, fraction: 0.025 },
        { federalAgiFrom: 100_000, fraction: 0 },
      ],
    },
    partYear: { ...INCOME_PERCENTAGE, ratioBasis: 'stateIncome' },
    directQcdPolicy: qcdConforms(
      'Conn. Gen. Stat. 12-701(a)(19): Connecticut starts from federal adjusted gross income',
    ),
  },
  // 30 Del. C. 1102, 1108. The personal credits are not held.
  DE: {
    code: 'DE',
    name: 'Delaware',
    hasIncomeTax: true,
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    standardDeduction: { single: 3_250, marriedFilingJointly: 6_500 },
    standardDeductionAge65Addition: { single: 2_500, marriedFilingJointly: 2_500 },
    brackets: bothStatuses(
      schedule(
        [0, 0],
        [2_000, 2.2],
        [5_000, 3.9],
        [10_000, 4.8],
        [20_000, 5.2],
        [25_000, 5.55],
        [60_000, 6.6],
      ),
    ),
    retirement: { kind: 'capped', capPerPerson: 12_500, minAge: 60 },
    delawareUnder60Pension: { ordinaryCap: 2_000, militaryCap: 12_500 },
    partYear: INCOME_PERCENTAGE,
    directQcdPolicy: qcdConforms(
      '30 Del. C. 1105: Delaware starts from federal adjusted gross income',
    ),
  },
  // D.C. Code 47-1801.04; Form D-40 booklet.
  DC: {
    code: 'DC',
    name: 'District of Columbia',
    hasIncomeTax: true,
    taxesSocialSecurity: false,
    capitalGainsAsOrdinary: true,
    // Projected from 15,000 / 30,000 in 2025. The law is contested: the estimated-tax form still has
    // the federal amount.
    standardDeduction: { single: 15_300, marriedFilingJointly: 30_650 },
    standardDeductionAge65Addition: { single: 2_050, marriedFilingJointly: 1_650 },
    standardDeductionAge65AdditionConformity: 'federal',
    standardDeductionStatutoryIndexing: { ...INDEXED_YEARLY, roundToNearest: 50, rounding: 'down' },
    brackets: bothStatuses(
      schedule(
        [0, 4],
        [10_000, 6],
        [40_000, 6.5],
        [60_000, 8.5],
        [250_000, 9.25],
        [500_000, 9.75],
        [1_000_000, 10.75],
      ),
    ),
    retirement: { kind: 'none' },
    partYear: {
      method: 'residentPeriod',
      ratioBasis: 'federalAgi',
      standardDeduction: 'months',
      exemptions: 'months',
    },
    directQcdPolicy: qcdConforms(
      'D.C. Code 47-1803.02: the District starts from federal gross income',
    ),
  },
  FL: { code: 'FL', name: 'Florida', ...NO_INCOME_TAX },
};
