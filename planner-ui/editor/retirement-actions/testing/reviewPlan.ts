import type { Plan, RetirementActionRequest } from '#engine/model/plan.ts';
import { ANN, householdPlan } from '#engine/projection/simulate/testing/projected.ts';
import { emptyRetirementActionManualEditorDraft, type ManualEditorDraft } from '../manualIntent.ts';
import type { ReviewTarget } from '../manualSupport.ts';

const BEN = { ...ANN, id: 'ben', name: 'Ben', longevity: { planningAge: 70, source: 'manual' } };

const balance = { balance: 200_000, annualContribution: 0 };
const ofBen = { ...balance, ownerPersonId: 'ben' };
const ira = { ...balance, type: 'traditional', kind: 'ira' };
const classified = (sourceAccountId: string, facts: object) => ({
  evidenceId: `${sourceAccountId} facts`,
  provenance: { source: 'manual' },
  sourceAccountId,
  ...facts,
});

/** A withdrawal of 5 dollars in 2028, which names no account. */
export const WITHDRAWAL = {
  actionId: 'withdraw',
  kind: 'legacyAggregateWithdrawal',
  year: 2028,
  requestedAmount: 500,
  provenance: { source: 'migration' },
  legacyCategory: 'extra',
};

export const CONVERSION = {
  actionId: 'convert',
  kind: 'legacyAggregateRothConversion',
  year: 2028,
  requestedAmount: 500,
  provenance: { source: 'migration' },
};

/** A plan of Ann and of Ben, who dies in 2030. Each account but `empty` holds 200,000 dollars. */
export function reviewPlan(
  actions: readonly object[] = [WITHDRAWAL, CONVERSION],
  sections: Record<string, object> = {},
): Plan {
  const plan = householdPlan({
    household: { people: [ANN, BEN], filingStatus: 'marriedFilingJointly' },
    accounts: [
      { ...balance, id: 'cash', name: 'Cash', type: 'cash' },
      { ...balance, id: 'empty', name: 'Old cash', type: 'cash', balance: 0 },
      { ...balance, id: 'joint', name: 'Joint cash', type: 'cash', ownerPersonId: null },
      { ...balance, id: 'stocks', name: 'Stocks', type: 'taxable', costBasis: 100 },
      {
        ...balance,
        id: 'shares',
        name: 'Shares',
        type: 'equityComp',
        costBasis: 0,
        vestingMode: 'cliff',
        vestDate: '2028-03-15',
      },
      { ...ira, id: 'ira', name: 'IRA' },
      { ...ira, id: 'simple', name: 'Shop IRA' },
      { ...ira, id: 'unknown', name: 'Old IRA' },
      { ...ira, id: '401k', name: '401(k)', kind: 'employer' },
      { ...ira, id: 'roth', name: 'Roth', type: 'roth' },
      { ...ofBen, id: 'benCash', name: 'Ben’s cash', type: 'cash' },
      { ...ira, ...ofBen, id: 'benRoth', name: 'Ben’s Roth', type: 'roth' },
    ],
    strategies: { retirementActions: actions },
    retirementActionEligibilityFacts: {
      iraClassifications: [
        classified('ira', { subtype: 'traditional' }),
        classified('simple', { subtype: 'simple', simpleParticipationStartDate: '2026-08-31' }),
      ],
      sepSimpleActivities: [],
      deductibleIraContributions: [],
    },
    ...sections,
  });
  return { ...plan, origin: 'example' };
}

export function targetOf(plan: Plan, actionId: string): ReviewTarget {
  const isTarget = (action: RetirementActionRequest): action is ReviewTarget =>
    action.actionId === actionId && action.kind.startsWith('legacyAggregate');
  const target = plan.strategies.retirementActions.find(isTarget);
  if (!target) throw new Error(`The plan has no total "${actionId}"`);
  return target;
}

const chosen = {
  ...emptyRetirementActionManualEditorDraft,
  personId: 'ann',
  fullSourceAmountConfirmed: true,
  executionDate: '2028-06-15',
  executionSequence: '1',
};

export const WITHDRAWAL_DRAFT: ManualEditorDraft = {
  ...chosen,
  sourceAccountId: 'cash',
  withdrawalPurpose: 'spending',
};

export const CONVERSION_DRAFT: ManualEditorDraft = {
  ...chosen,
  sourceAccountId: 'ira',
  destinationRothAccountId: 'roth',
  conversionTaxFunding: 'noneExpected',
};
