/*
 * Times the pension and annuity calculation for a single year of the sample plan. The input is
 * built once, outside the timed function, so that making the plan and looking up the parameter
 * pack do not count in the result.
 */
import { samplePlan } from '../model/testing/samplePlan.ts';
import { packForYear } from '../params/packForYear.ts';
import { annualPensionAndAnnuityIncome } from './pensionAndAnnuityIncome.ts';

const {
  accounts,
  household: { people },
} = samplePlan();

const year2040 = {
  year: 2040,
  accounts,
  people,
  peopleStates: people.map(({ id }) => ({ personId: id, alive: true, ageAttained: 77 })),
  anyAlive: true,
  lifeAgeOf: () => 95,
  pack: packForYear(2040).pack,
  opening: {
    annuityIncome: 0,
    pensionIncome: 0,
    ordinaryIncome: 0,
    privateRetirementOrdinary: 0,
    publicPensionOrdinary: 0,
  },
  annuityExclusionState: new Map(),
  annuityInvestmentInContract: new Map(),
  annuityContractValue: new Map(),
  annuityContractPoolOwner: new Map(),
  recordCashFlow: false,
};

export const benches = {
  'the pension and the annuity of a year': () => annualPensionAndAnnuityIncome(year2040),
};
