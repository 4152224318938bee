import { byYear } from '../../records/byYear.ts';
import { schedule } from '../../records/rateSchedule.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

/** The deduction of federal income tax paid is not modeled. So Alabama's tax comes out too high. */
export const alabamaFigures: StateFigures = {
  code: 'AL',
  name: 'Alabama',
  hasIncomeTax: true,
  taxesSocialSecurity: false,
  capitalGainsAsOrdinary: true,
  capitalLossCarryforwardConformity: 'currentYearOnly',
  // The largest deduction, 3,000 / 8,500, and the exemption, 1,500 / 3,000.
  standardDeduction: byYear({
    2026: [{ single: 4_500, marriedFilingJointly: 11_500 }, 'Ala. Code 40-18-15'],
  }),
  standardDeductionPhaseout: byYear({
    2026: [
      {
        single: {
          minimum: 4_000,
          tiers: [{ phaseoutStart: 26_000, phaseoutStep: 500, reductionPerStep: 25 }],
        },
        marriedFilingJointly: {
          minimum: 8_000,
          tiers: [{ phaseoutStart: 26_000, phaseoutStep: 500, reductionPerStep: 175 }],
        },
      },
      'Ala. Code 40-18-15',
    ],
  }),
  brackets: byYear({
    2026: [
      {
        single: schedule([0, 2], [500, 4], [3_000, 5]),
        marriedFilingJointly: schedule([0, 2], [1_000, 4], [6_000, 5]),
      },
      'Ala. Code 40-18-5',
    ],
  }),
  // By law, this cap is for IRAs and the like, and private defined-benefit pensions are exempt.
  // Here both are capped.
  retirement: byYear({
    2026: [
      { kind: 'capped', capPerPerson: 6_000, minAge: 65 },
      'Alabama income tax instructions for 2025',
    ],
  }),
  publicPensions: { kind: 'full' },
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
};
