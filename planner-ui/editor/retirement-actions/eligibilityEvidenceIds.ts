import { formatYearList } from '#engine/foundation/yearLists.ts';
import type { RetirementActionEligibilityFacts } from '#engine/model/actionEligibilityFacts.ts';
import { type Plan, retirementActionPlanReservedIdentifiers } from '#engine/model/plan.ts';

/** The subject of a fact. A plan keeps one fact for each subject. */
export type EligibilityClaim =
  | { readonly role: 'iraClassification'; readonly sourceAccountId: string }
  | {
      readonly role: 'sepSimpleActivity';
      readonly sourceAccountId: string;
      readonly actionTaxYear: number;
    }
  | {
      readonly role: 'deductibleContribution';
      readonly donorPersonId: string;
      readonly taxYear: number;
    };

export const ELIGIBILITY_EVIDENCE_ID_CONFLICT =
  'This answer cannot be recorded: another item in this plan already uses the ID Corvanta files it under. Change the ID of that item, then record the answer again.';

/**
 * The id for answers about this subject. A new answer gets the same id, and an answer about another
 * subject gets another one.
 */
export function mintEligibilityEvidenceId(claim: EligibilityClaim): string {
  return `planner-ira-fact:${JSON.stringify([claim.role, ...subjectOf(claim)])}`;
}

function subjectOf(claim: EligibilityClaim): readonly (string | number)[] {
  switch (claim.role) {
    case 'iraClassification':
      return [claim.sourceAccountId];
    case 'sepSimpleActivity':
      return [claim.sourceAccountId, claim.actionTaxYear];
    case 'deductibleContribution':
      return [claim.donorPersonId, claim.taxYear];
  }
}

/** Says that the id for a fact is already used by something else. Null if it is free. */
export function eligibilityEvidenceIdConflict(plan: Plan, claim: EligibilityClaim): string | null {
  const { retirementActionEligibilityFacts: facts, ...planWithoutFacts } = plan;
  const id = mintEligibilityEvidenceId(claim);
  const isTaken =
    retirementActionPlanReservedIdentifiers(planWithoutFacts).has(id) ||
    evidenceIdsClaimedByOtherFacts(facts, claim).includes(id);
  return isTaken ? ELIGIBILITY_EVIDENCE_ID_CONFLICT : null;
}

/**
 * The ids of all facts about other subjects. Subjects are compared instead of ids, because an
 * imported fact may have any id.
 */
function evidenceIdsClaimedByOtherFacts(
  facts: RetirementActionEligibilityFacts | undefined,
  claim: EligibilityClaim,
): readonly string[] {
  if (facts === undefined) return [];
  const own = mintEligibilityEvidenceId(claim);
  const others = [
    ...facts.iraClassifications.map((fact) => ({ ...fact, role: 'iraClassification' as const })),
    ...facts.sepSimpleActivities.map((fact) => ({ ...fact, role: 'sepSimpleActivity' as const })),
    ...facts.deductibleIraContributions.map((fact) => ({
      ...fact,
      role: 'deductibleContribution' as const,
    })),
  ].filter((fact) => mintEligibilityEvidenceId(fact) !== own);
  return others.map(({ evidenceId }) => evidenceId);
}

export function conflictingContributionYears(
  plan: Plan,
  donorPersonId: string,
  years: readonly number[],
): readonly number[] {
  return years.filter((taxYear) =>
    eligibilityEvidenceIdConflict(plan, { role: 'deductibleContribution', donorPersonId, taxYear }),
  );
}

export function bulkContributionConflictMessage(years: readonly number[]): string {
  return `Nothing was recorded: other items in this plan already use the IDs Corvanta files the answers for ${formatYearList(years)} under.`;
}
