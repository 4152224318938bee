/*
 * Builds one plan with a record in each section that the id gathering visits, parses it, and
 * compares the gathered ids with a fixed list. The plan must pass all of the checks in
 * `parsePlan`, so the records refer to people and accounts that exist in it. Order matters in the
 * comparison, so moving a section in the generator fails the test.
 */
import { expect, it } from 'vitest';
import { parsePlan } from './parsePlan.ts';
import { retirementActionPlanReservedIdentifiers } from './planIdentity.ts';
import { changedPlan } from './testing/changedPlan.ts';

it('gathers every id of a plan once, section by section', () => {
  // The members that both actions share. The withdrawal overrides the amount with 200, the sum of
  // its two allocations of 100.
  const request = {
    year: 2030,
    executionSequence: 1,
    requestedAmount: 100,
    provenance: { source: 'manual' },
  };
  // Draws on the `ira` account unless told otherwise; only the allocation `second` names
  // `savings`.
  const allocation = (allocationId: string, sourceAccountId = 'ira') => ({
    allocationId,
    sourceAccountId,
    requestedAmount: 100,
  });
  const evidence = (evidenceId: string) => ({ evidenceId, provenance: { source: 'manual' } });
  // Setting six of the sample's accounts to undefined takes them out, which leaves `savings`,
  // `ira`, `roth` and `mortgage` and keeps the expected list short.
  const parse = parsePlan(
    changedPlan({
      accounts: Object.fromEntries(
        ['brokerage', 'shares', 'hsa', 'pension', 'annuity', 'home'].map((id) => [id, undefined]),
      ),
      insurance: {
        policy: {
          name: 'Care',
          kind: 'ltc',
          owner: 'ann',
          annualPremium: 0,
          premiumMode: 'lifetime',
          benefitMonthly: 0,
          benefitPeriodYears: 1,
          eliminationPeriodDays: 0,
        },
      },
      careEvents: { care: { personId: 'ann', startAge: 80, durationYears: 1, annualCost: 0 } },
      incomes: {
        benefit: {
          type: 'socialSecurity',
          personId: 'ann',
          piaMonthly: 0,
          earnings: null,
          formerSpouses: [
            {
              id: 'former',
              relationship: 'divorced',
              dob: '1960-01-01',
              piaMonthly: 0,
              marriageYears: 10,
              remarriedAtAge: null,
            },
          ],
          claimAge: { years: 67, months: 0 },
        },
        wages: { type: 'wages', personId: 'ann', annualGross: 0, endAge: null },
      },
      incomeFloor: {
        ladders: [
          {
            id: 'ladder',
            name: 'Ladder',
            purpose: 'floor',
            startYear: 2030,
            endYear: 2035,
            annualRealAmount: 0,
          },
        ],
      },
      expenses: { oneTimeGoals: { goal: { label: 'Boat', year: 2030, amount: 0 } } },
      strategies: {
        retirementActions: [
          {
            ...request,
            actionId: 'give',
            kind: 'qcd',
            donorPersonId: 'ann',
            allocation: allocation('gift'),
            charity: {
              designationId: 'charity',
              name: 'Charity',
              designationKind: 'unknown',
              directFromCustodianAttested: false,
              eligibleOrganizationAttested: false,
              notDonorAdvisedFundOrSupportingOrganizationAttested: false,
              notSplitInterestEntityAttested: false,
              entireDistributionOtherwiseDeductibleAttested: false,
            },
          },
          {
            ...request,
            actionId: 'withdraw',
            kind: 'ordinaryWithdrawal',
            requestedAmount: 200,
            personId: 'ann',
            allocations: [allocation('first'), allocation('second', 'savings')],
            purpose: { kind: 'spending' },
          },
        ],
      },
      retirementActionEligibilityFacts: {
        deductibleIraContributions: [
          { ...evidence('contribution'), donorPersonId: 'ann', taxYear: 2040, amountCents: 0 },
        ],
        sepSimpleActivities: [
          {
            ...evidence('activity'),
            sourceAccountId: 'ira',
            actionTaxYear: 2026,
            planYearEndDate: '2026-12-31',
            employerContributionMadeForPlanYear: true,
          },
        ],
        iraClassifications: [
          { ...evidence('classification'), sourceAccountId: 'ira', subtype: 'sep' },
        ],
      },
      scenarios: ['ira', 'scenario'].map((id) => ({ id, name: 'Scenario', patch: {} })),
    }),
  );
  // If the plan is refused, its issues take the place of the ids, so the failed comparison shows
  // why it was refused.
  const ids = parse.ok ? [...retirementActionPlanReservedIdentifiers(parse.plan)] : parse.issues;
  // One scenario has the id `ira`, like an account. A set keeps the first place of a repeated
  // value, so `ira` stands among the accounts and only `scenario` comes at the end. A former
  // spouse follows the income that holds it, and a charity comes before the allocation of its
  // gift. The evidence ids run from classification to activity to contribution, the reverse of the
  // order in which the plan above gives them.
  expect(ids).toEqual([
    ...['plan', 'ann', 'ben', 'savings', 'ira', 'roth', 'mortgage', 'policy', 'care', 'ladder'],
    ...['benefit', 'former', 'wages', 'goal', 'give', 'charity', 'gift'],
    ...['withdraw', 'first', 'second', 'classification', 'activity', 'contribution', 'scenario'],
  ]);
});
