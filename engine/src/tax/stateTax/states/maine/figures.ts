/*
 * Supplies Maine's figures, mostly for 2026. The standard deduction also has an entry for 2027,
 * when its conformity changes from null to federal, so the two tables must be kept in step by
 * year. Each yearly figure carries its source, and several are 2025 booklet amounts that have been
 * indexed.
 */
import { byYear } from '../../records/byYear.ts';
import { schedule } from '../../records/rateSchedule.ts';
import { INCOME_PERCENTAGE, qcdConforms } from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

/**
 * The deduction shrinks by 0.204 for each dollar above the start: the single 15,300 is used up
 * after 75,000 more, at 177,250, and the joint 30,600 after 150,000 more, at 354,550. A minimum of
 * 0 lets it vanish entirely. The top bracket already contains the surcharge, 7.15 + 2 = 9.15, so
 * adding it elsewhere would count it twice.
 */
export const maineFigures: StateFigures = {
  code: 'ME',
  name: 'Maine',
  hasIncomeTax: true,
  taxesSocialSecurity: false,
  capitalGainsAsOrdinary: true,
  // The personal exemptions are not modeled.
  standardDeduction: byYear({
    2026: [
      { single: 15_300, marriedFilingJointly: 30_600 },
      'Maine Form 1040ME booklet for 2025, indexed',
    ],
    2027: [{ single: 16_100, marriedFilingJointly: 32_200 }, '36 M.R.S. 5124-C'],
  }),
  standardDeductionConformity: byYear({
    2026: [null, '36 M.R.S. 5124-C'],
    2027: ['federal', '36 M.R.S. 5124-C'],
  }),
  standardDeductionAge65Addition: byYear({
    2026: [
      { single: 2_050, marriedFilingJointly: 1_650 },
      'Maine Form 1040ME booklet for 2025, indexed',
    ],
  }),
  standardDeductionAge65AdditionConformity: 'federal',
  standardDeductionPhaseout: byYear({
    2026: [
      {
        single: {
          minimum: 0,
          tiers: [{ phaseoutStart: 102_250, phaseoutStep: 1, reductionPerStep: 0.204 }],
        },
        marriedFilingJointly: {
          minimum: 0,
          tiers: [{ phaseoutStart: 204_550, phaseoutStep: 1, reductionPerStep: 0.204 }],
        },
      },
      'Maine Form 1040ME booklet for 2025, indexed',
    ],
  }),
  brackets: byYear({
    2026: [
      {
        single: schedule([0, 5.8], [27_400, 6.75], [64_850, 7.15], [1_000_000, 9.15]),
        marriedFilingJointly: schedule(
          [0, 5.8],
          [54_850, 6.75],
          [129_750, 7.15],
          [1_500_000, 9.15],
        ),
      },
      '36 M.R.S. 5111; rate schedules for 2026, with the 2% surcharge',
    ],
  }),
  rothConversions: 'noRetirementIncome',
  // By law, this cap is reduced by the Social Security received, and phases out at high incomes.
  // Here it does neither.
  retirement: byYear({
    2026: [{ kind: 'capped', capPerPerson: 49_824 }, 'Maine Form 1040ME booklet for 2025, indexed'],
  }),
  militaryRetirementExclusion: byYear({
    2026: [
      { byAge: [{ minAge: 0 }], survivor: 'retiredPay' },
      'Maine Form 1040ME booklet for 2025',
    ],
  }),
  partYear: INCOME_PERCENTAGE,
  directQcdPolicy: qcdConforms('36 M.R.S. 5121: Maine starts from federal adjusted gross income'),
};
