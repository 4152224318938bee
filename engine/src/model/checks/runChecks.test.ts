/*
 * Builds one plan with mistakes in many sections and pins the order in which their issues come
 * out. That order follows the calls in runPlanCrossFieldChecks rather than the layout of the plan,
 * so moving a call there changes the expected list. Only the paths are compared, which keeps the
 * test independent of the wording of messages.
 */
import { expect, it } from 'vitest';
import { issuesOf } from '../testing/changedPlan.ts';

it('tells all that is wrong in one order, whichever section it is in', () => {
  const provenance = { source: 'Ann', asOf: '2026-02-01' };
  // This one object fills both rows of retirementActions, so the two share an id and both are
  // refused.
  const legacy = {
    actionId: 'twice',
    kind: 'legacyAggregateQcd',
    year: 2030,
    requestedAmount: 100,
    provenance: { source: 'migration' },
    legacyField: 'qcdAnnual',
  };
  // The id eve belongs to nobody in the household, so each member that holds it yields an issue.
  // The windows that run from 2030 back to 2029 each yield one as well.
  const issues = issuesOf({
    household: { people: { ben: undefined } },
    accounts: {
      shares: undefined,
      hsa: undefined,
      pension: undefined,
      home: { id: 'mortgage' },
      annuity: { ownerPersonId: null },
    },
    insurance: {
      policy: {
        name: 'Care',
        kind: 'ltc',
        owner: 'eve',
        annualPremium: 0,
        premiumMode: 'lifetime',
        benefitMonthly: 0,
        benefitPeriodYears: 1,
        eliminationPeriodDays: 0,
      },
    },
    careEvents: { event: { personId: 'eve', startAge: 80, durationYears: 1, annualCost: 0 } },
    incomes: {
      rent: {
        type: 'recurring',
        label: 'Rent',
        annualAmount: 0,
        startYear: 2030,
        endYear: 2029,
        inflationAdjusted: true,
        taxTreatment: 'none',
      },
      wages: { type: 'wages', personId: 'eve', annualGross: 0, endAge: null },
    },
    incomeFloor: {
      ladders: [
        {
          id: 'ladder',
          name: 'Ladder',
          purpose: 'floor',
          startYear: 2030,
          endYear: 2029,
          annualRealAmount: 0,
        },
      ],
    },
    expenses: {
      requiredAnnual: 90_000,
      phasesAgeOf: 'eve',
      oneTimeGoals: [{ id: 'goal', label: 'Boat', year: 2030, amount: 0, earliestYear: 2031 }],
    },
    strategies: {
      retirementActions: [legacy, legacy],
      rothConversion: {
        mode: 'fillToTarget',
        target: 'acaCliff',
        targetValue: null,
        startYear: 2030,
        endYear: 2029,
      },
    },
    retirementActionEligibilityFacts: {
      iraClassifications: [],
      sepSimpleActivities: [],
      deductibleIraContributions: [
        {
          evidenceId: 'evidence',
          provenance: { source: 'manual' },
          donorPersonId: 'eve',
          taxYear: 2030,
          amountCents: 0,
        },
      ],
    },
    stateTaxFacts: { householdYearFacts: [{ year: 2025 }, { year: 2025 }] },
    employerElectiveDeferralHistory: [
      {
        ownerPersonId: 'ann',
        employerPlanId: 'plan',
        contributionYear: 2025,
        totalElectiveDeferrals: 0,
        designatedRothElectiveDeferrals: 0,
        asOf: '2025-12-31',
        provenance,
      },
    ],
  });
  // The text before the first colon is the path. Accounts 5 and 6 both appear because home was
  // given the id of the mortgage. The wages at incomes.1 come well before the rent at incomes.0,
  // since people and year windows are checked by separate calls. The acaCliff target accepts a
  // null value, so the conversion is refused for its endYear alone.
  expect(issues.map((issue) => issue.slice(0, issue.indexOf(':')))).toEqual([
    'strategies.retirementActions.0.actionId',
    'strategies.retirementActions.1.actionId',
    'household.filingStatus',
    'accounts.5.id',
    'accounts.6.id',
    'retirementActionEligibilityFacts.deductibleIraContributions.0.donorPersonId',
    'accounts.4.ownerPersonId',
    'incomes.1.personId',
    'insurance.0.owner',
    'careEvents.0.personId',
    'incomeFloor.ladders.0.endYear',
    'incomes.0.endYear',
    'strategies.rothConversion.endYear',
    'expenses.phasesAgeOf',
    'expenses.requiredAnnual',
    'expenses.oneTimeGoals.0.earliestYear',
    'employerElectiveDeferralHistory.0.employerPlanId',
    'stateTaxFacts.householdYearFacts.1.year',
  ]);
});
