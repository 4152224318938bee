import { compareCodeUnits } from '#engine/foundation/codeUnitOrder.ts';
import type {
  DeductibleIraContribution,
  IraClassification,
  RetirementActionEligibilityFacts,
  SepSimpleActivity,
} from '#engine/model/actionEligibilityFacts.ts';
import { asUsdCents, type UsdCents } from '#engine/model/fieldKinds.ts';
import type { Account, Plan, TraditionalAccount } from '#engine/model/plan.ts';
import { type EligibilityClaim, mintEligibilityEvidenceId } from './eligibilityEvidenceIds.ts';

// The functions in this file that take a plan and return nothing change it. Screens call them in
// `update`, which passes a copy of the open plan.

export type IraSubtype = IraClassification['subtype'];

export function recordIraClassification(
  plan: Plan,
  sourceAccountId: string,
  subtype: IraSubtype,
  simpleParticipationStartDate: string | null,
): void {
  const facts = factsRoot(plan);
  const filed = {
    ...statedByUser({ role: 'iraClassification', sourceAccountId }),
    sourceAccountId,
  };
  const classification: IraClassification =
    subtype === 'simple'
      ? {
          ...filed,
          subtype,
          ...(simpleParticipationStartDate !== null && { simpleParticipationStartDate }),
        }
      : { ...filed, subtype };
  facts.iraClassifications = withFactReplaced(facts.iraClassifications, classification, byAccount);
  // No employer contributes to a traditional IRA, and the plan's checks refuse answers about it.
  if (subtype === 'traditional') dropActivities(facts, sourceAccountId);
}

export function removeIraClassification(plan: Plan, sourceAccountId: string): void {
  const facts = plan.retirementActionEligibilityFacts;
  if (!facts) return;
  facts.iraClassifications = facts.iraClassifications.filter(
    (fact) => fact.sourceAccountId !== sourceAccountId,
  );
  dropActivities(facts, sourceAccountId);
}

export function recordSepSimpleActivity(
  plan: Plan,
  sourceAccountId: string,
  actionTaxYear: number,
  planYearEndDate: string,
  employerContributionMadeForPlanYear: boolean,
): void {
  const facts = factsRoot(plan);
  const activity = {
    ...statedByUser({ role: 'sepSimpleActivity', sourceAccountId, actionTaxYear }),
    sourceAccountId,
    actionTaxYear,
    planYearEndDate,
    employerContributionMadeForPlanYear,
  };
  facts.sepSimpleActivities = withFactReplaced(
    facts.sepSimpleActivities,
    activity,
    byAccountAndYear,
  );
}

export function removeSepSimpleActivity(
  plan: Plan,
  sourceAccountId: string,
  actionTaxYear: number,
): void {
  const facts = plan.retirementActionEligibilityFacts;
  if (!facts) return;
  facts.sepSimpleActivities = facts.sepSimpleActivities.filter(
    (fact) => fact.sourceAccountId !== sourceAccountId || fact.actionTaxYear !== actionTaxYear,
  );
}

export function recordDeductibleContribution(
  plan: Plan,
  donorPersonId: string,
  taxYear: number,
  amountCents: UsdCents,
): void {
  const facts = factsRoot(plan);
  const contribution = {
    ...statedByUser({ role: 'deductibleContribution', donorPersonId, taxYear }),
    donorPersonId,
    taxYear,
    amountCents,
  };
  facts.deductibleIraContributions = withFactReplaced(
    facts.deductibleIraContributions,
    contribution,
    byDonorAndYear,
  );
}

export function recordDeductibleContributionZeros(
  plan: Plan,
  donorPersonId: string,
  years: readonly number[],
): void {
  for (const year of years) {
    recordDeductibleContribution(plan, donorPersonId, year, asUsdCents(0));
  }
}

export function removeDeductibleContribution(
  plan: Plan,
  donorPersonId: string,
  taxYear: number,
): void {
  const facts = plan.retirementActionEligibilityFacts;
  if (!facts) return;
  facts.deductibleIraContributions = facts.deductibleIraContributions.filter(
    (fact) => fact.donorPersonId !== donorPersonId || fact.taxYear !== taxYear,
  );
}

function factsRoot(plan: Plan): RetirementActionEligibilityFacts {
  plan.retirementActionEligibilityFacts ??= {
    iraClassifications: [],
    sepSimpleActivities: [],
    deductibleIraContributions: [],
  };
  return plan.retirementActionEligibilityFacts;
}

const statedByUser = (claim: EligibilityClaim) => ({
  evidenceId: mintEligibilityEvidenceId(claim),
  provenance: { source: 'manual' as const },
});

/** Adds a fact to a sorted list. It replaces an earlier fact on the same subject. */
function withFactReplaced<Fact>(
  facts: readonly Fact[],
  fact: Fact,
  order: (a: Fact, b: Fact) => number,
): Fact[] {
  return [...facts.filter((other) => order(other, fact) !== 0), fact].sort(order);
}

const byAccount = (a: IraClassification, b: IraClassification) =>
  compareCodeUnits(a.sourceAccountId, b.sourceAccountId);

const byAccountAndYear = (a: SepSimpleActivity, b: SepSimpleActivity) =>
  compareCodeUnits(a.sourceAccountId, b.sourceAccountId) || a.actionTaxYear - b.actionTaxYear;

const byDonorAndYear = (a: DeductibleIraContribution, b: DeductibleIraContribution) =>
  compareCodeUnits(a.donorPersonId, b.donorPersonId) || a.taxYear - b.taxYear;

function dropActivities(facts: RetirementActionEligibilityFacts, sourceAccountId: string): void {
  facts.sepSimpleActivities = facts.sepSimpleActivities.filter(
    (fact) => fact.sourceAccountId !== sourceAccountId,
  );
}

export function classifiableIraAccounts(plan: Plan): readonly TraditionalAccount[] {
  return plan.accounts.filter(isClassifiableIra);
}

/**
 * The IRAs whose type is not recorded, without Roth IRAs and inherited ones. Until the type is
 * recorded, no retirement action can convert from the IRA or give from it to charity.
 */
export function unclassifiedIraSourceAccounts(plan: Plan): readonly TraditionalAccount[] {
  return classifiableIraAccounts(plan).filter(({ id }) => !iraClassificationFor(plan, id));
}

function isClassifiableIra(account: Account): account is TraditionalAccount {
  return (
    account.type === 'traditional' &&
    account.kind === 'ira' &&
    account.ownerPersonId !== null &&
    account.inherited === undefined
  );
}

export function iraClassificationFor(plan: Plan, accountId: string): IraClassification | undefined {
  return plan.retirementActionEligibilityFacts?.iraClassifications.find(
    ({ sourceAccountId }) => sourceAccountId === accountId,
  );
}

/**
 * What is recorded about an employer's contributions to a SEP or SIMPLE IRA in a year. Undefined if
 * there is no answer, or several, which the plan's checks refuse.
 */
export function sepSimpleActivityFor(
  plan: Plan,
  accountId: string,
  year: number,
): SepSimpleActivity | undefined {
  const [activity, ...others] = activitiesOf(plan, accountId).filter(
    ({ actionTaxYear }) => actionTaxYear === year,
  );
  return others.length === 0 ? activity : undefined;
}

export function sepSimpleActivityYears(plan: Plan, accountId: string): readonly number[] {
  return activitiesOf(plan, accountId).map(({ actionTaxYear }) => actionTaxYear);
}

function activitiesOf(plan: Plan, accountId: string): readonly SepSimpleActivity[] {
  const activities = plan.retirementActionEligibilityFacts?.sepSimpleActivities ?? [];
  return activities.filter(({ sourceAccountId }) => sourceAccountId === accountId);
}

export function namedQcdYearsForSource(plan: Plan, accountId: string): readonly number[] {
  return plan.strategies.retirementActions.flatMap((action) =>
    action.kind === 'qcd' && action.allocation.sourceAccountId === accountId ? [action.year] : [],
  );
}

export function deductibleContributionFor(
  plan: Plan,
  personId: string,
  year: number,
): DeductibleIraContribution | undefined {
  return plan.retirementActionEligibilityFacts?.deductibleIraContributions.find(
    ({ donorPersonId, taxYear }) => donorPersonId === personId && taxYear === year,
  );
}
