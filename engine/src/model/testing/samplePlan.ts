import { createEmptyPlan } from '../emptyPlan.ts';
import type { Plan } from '../planSchema.ts';

/** A couple with one account of each type, made anew on each call so that a test may change it. */
export function samplePlan(): Plan {
  const account = { ownerPersonId: null, annualReturnPct: null };
  const ofAnn = { ...account, ownerPersonId: 'ann' };
  const ofBen = { ...account, ownerPersonId: 'ben' };
  const balance = { balance: 100_000, annualContribution: 0 };
  const blank = createEmptyPlan({
    name: 'Ann and Ben',
    newId: () => 'plan',
    now: () => new Date('2026-07-01T12:00:00.000Z'),
  });
  return {
    ...blank,
    household: {
      filingStatus: 'marriedFilingJointly',
      hasQualifyingDependent: false,
      state: 'KY',
      stateMoves: [],
      capitalLossCarryforward: 0,
      people: [
        {
          id: 'ann',
          name: 'Ann',
          dob: '1964-05-10',
          sex: 'female',
          retirementAge: 65,
          longevity: { planningAge: 95, source: 'manual' },
        },
        {
          id: 'ben',
          name: 'Ben',
          dob: '1962-12-03',
          sex: 'male',
          retirementAge: 66,
          longevity: { planningAge: 90, source: 'manual' },
        },
      ],
    },
    accounts: [
      { id: 'savings', name: 'Savings', ...account, type: 'cash', ...balance },
      {
        id: 'brokerage',
        name: 'Brokerage',
        ...account,
        type: 'taxable',
        ...balance,
        costBasis: 60_000,
      },
      {
        id: 'shares',
        name: 'Company shares',
        ...ofBen,
        type: 'equityComp',
        ...balance,
        costBasis: 80_000,
        vestingMode: 'cliff',
        vestDate: '2028-03-15',
      },
      { id: 'ira', name: 'Ann IRA', ...ofAnn, type: 'traditional', kind: 'ira', ...balance },
      { id: 'roth', name: 'Ann Roth', ...ofAnn, type: 'roth', kind: 'ira', ...balance },
      { id: 'hsa', name: 'Ben HSA', ...ofBen, type: 'hsa', ...balance },
      {
        id: 'pension',
        name: 'Ben pension',
        ...ofBen,
        type: 'pension',
        startAge: 66,
        monthlyAmount: 900,
        colaPct: 0,
        survivorPct: 50,
      },
      {
        id: 'annuity',
        name: 'Ann annuity',
        ...ofAnn,
        type: 'annuity',
        startAge: 70,
        monthlyAmount: 500,
        colaPct: 0,
        taxablePct: 40,
      },
      {
        id: 'home',
        name: 'Home',
        ...account,
        type: 'property',
        value: 400_000,
        plannedSaleYear: null,
        expectedNetProceeds: null,
      },
      {
        id: 'mortgage',
        name: 'Mortgage',
        ...account,
        type: 'debt',
        balance: 90_000,
        interestPct: 4,
        monthlyPayment: 1_100,
      },
    ],
    expenses: { ...blank.expenses, baseAnnual: 60_000, phasesAgeOf: 'ann' },
  };
}
