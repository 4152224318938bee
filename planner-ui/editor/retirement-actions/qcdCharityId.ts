import { type Plan, retirementActionPlanReservedIdentifiers } from '#engine/model/plan.ts';

/**
 * Identifies a gift by its donor and its time. `executionSequence` is the gift's place among the
 * actions of its day. The editor saves no gift whose date and place another action has.
 */
export interface QcdCharityClaim {
  readonly donorPersonId: string;
  readonly year: number;
  readonly executionDate: string;
  readonly executionSequence: number;
}

export const QCD_CHARITY_DESIGNATION_ID_CONFLICT =
  'This gift cannot be saved: another item in this plan already uses the ID Corvanta files its charity under. Change the conflicting account, person, or action ID, then save the gift again.';

/** Says that the id for a gift's charity is already used by something else. Null if it is free. */
export function qcdCharityDesignationIdConflict(plan: Plan, claim: QcdCharityClaim): string | null {
  const id = mintQcdCharityDesignationId(claim);
  const isTaken = retirementActionPlanReservedIdentifiers(plan).has(id);
  return isTaken ? QCD_CHARITY_DESIGNATION_ID_CONFLICT : null;
}

export function mintQcdCharityDesignationId(claim: QcdCharityClaim): string {
  const { donorPersonId, year, executionDate, executionSequence } = claim;
  return `planner-qcd-charity:${JSON.stringify([donorPersonId, year, executionDate, executionSequence])}`;
}
