/*
 * Joins the ids that the plan uses elsewhere with those claimed by its filing sources into one
 * set, against which new ids are checked. If the filing sources clash, there is no set at all but
 * a single issue that the allocator can return as it is.
 */
import { retirementActionPlanReservedIdentifiers } from '../../model/planIdentity.ts';
import type { Plan } from '../../model/planSchema.ts';
import type { AllocatorIssue } from './allocatorIssue.ts';
import {
  type FilingSourceReservation,
  reservePlanOwnedNonRothIraAnnualFilingSourceIdentifiers,
} from './filingSourceArbitration.ts';

const PLAN_OWNED_NON_ROTH_IRA_ANNUAL_FILING_SOURCE_ROOT_FIELD =
  'plan.retirementActionAnnualTaxFacts.ownedNonRothIraAnnualFilingSourceRecords';

type IdentityNamespace =
  | { readonly status: 'rejected'; readonly rejection: AllocatorIssue }
  | { readonly status: 'reserved'; readonly reserved: Set<string> };

/** The ids of the plan that a new one must differ from. */
export function completeAllocatorIdentityNamespace(plan: Plan): IdentityNamespace {
  // The arbitration runs first, so that a caller never receives a set from which the disputed ids
  // are missing.
  const reservation = reservePlanOwnedNonRothIraAnnualFilingSourceIdentifiers(plan);
  if (reservation.status === 'rejected') {
    const rejection = rejectedPlanFilingSourceRootIdentityIssue(reservation);
    return { status: 'rejected', rejection };
  }
  const reserved = retirementActionPlanReservedIdentifiers(plan);
  for (const identifier of reservation.identifiers) reserved.add(identifier);
  return { status: 'reserved', reserved };
}

function rejectedPlanFilingSourceRootIdentityIssue({
  issues,
}: Extract<FilingSourceReservation, { status: 'rejected' }>): AllocatorIssue {
  // Names each kind once and in a fixed order, so the message does not depend on the number of
  // clashes: two issues of each kind still give `duplicateOwnerYearSource,
  // duplicateSourceIdentifier`.
  const kinds = [...new Set(issues.map(({ kind }) => kind))].sort().join(', ');
  return {
    kind: 'ambiguousIdentity',
    field: PLAN_OWNED_NON_ROTH_IRA_ANNUAL_FILING_SOURCE_ROOT_FIELD,
    reason: null,
    detail: `The Plan's annual filing-source records are rejected without precedence (${kinds}), so the identifiers they claim cannot be proven and no identity may be allocated against them.`,
  };
}
