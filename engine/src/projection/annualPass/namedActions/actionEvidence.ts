import type {
  OwnerAggregatedIraBasisEvidence,
  OwnerIraRmdSatisfactionEvidence,
  PersonAliveEvidence,
  PriorQcdOffsetEvidence,
} from '../../../actions/eligibility/runtimeEvidence.ts';
import { requestedDate } from '../../../actions/eligibility/runtimeEvidence.ts';
import { personOfRequest } from '../../../actions/publication/actionRecord.ts';
import { deriveActionStructuralId } from '../../../foundation/structuralIds.ts';
import type { OwnerRmdPlan } from '../../../ira/required/ownerRmdPlan.ts';
import { planDollarsToLedgerCents } from '../../../model/exactCents.ts';
import { asUsdCents } from '../../../model/fieldKinds.ts';
import type { RetirementActionRequest } from '../../../model/retirementActions.ts';
import type { PassState } from '../passState.ts';
import type { YearOfRun } from '../yearFacts.ts';

// The exported functions return what a run of the plan knows about a planned action, in the form
// that the checks of the action expect.

function evidenceOf(prefix: string, request: RetirementActionRequest) {
  const { actionId, year: actionYear } = request;
  const personId = personOfRequest(request) ?? '';
  const actionDate = requestedDate(request);
  return {
    evidenceId: deriveActionStructuralId(prefix, [actionId, personId, actionYear, actionDate]),
    actionId,
    personId,
    actionYear,
    actionDate,
  };
}

export function personAliveEvidence(
  { peopleStates }: YearOfRun,
  request: RetirementActionRequest,
): PersonAliveEvidence {
  const evidence = evidenceOf('projection-alive', request);
  const state = peopleStates.find(({ personId }) => personId === evidence.personId);
  return { ...evidence, alive: state?.alive === true };
}

export function ownerRmdEvidence(
  { iraRmdRequiredByOwner, iraRmdUnsatisfiedByOwner }: OwnerRmdPlan,
  request: RetirementActionRequest,
): OwnerIraRmdSatisfactionEvidence {
  const evidence = evidenceOf('projection-owner-ira-rmd-satisfaction', request);
  const { personId } = evidence;
  const requiredAmount = planDollarsToLedgerCents(iraRmdRequiredByOwner.get(personId) ?? 0);
  const unpaid = planDollarsToLedgerCents(iraRmdUnsatisfiedByOwner.get(personId) ?? 0);
  const distributedAmount = asUsdCents(Math.max(0, requiredAmount - unpaid));
  return { ...evidence, requiredAmount, distributedAmount };
}

export function ownerBasisEvidence(
  { iraBasisByOwner }: PassState,
  request: RetirementActionRequest,
): OwnerAggregatedIraBasisEvidence {
  const evidence = evidenceOf('projection-owner-aggregated-ira-basis', request);
  const basisAmount = planDollarsToLedgerCents(iraBasisByOwner.get(evidence.personId) ?? 0);
  return { ...evidence, basisAmount };
}

/**
 * How much of a donor's deducted IRA contributions was already subtracted from the exclusion of
 * earlier gifts. Empty if this is unknown.
 */
export function priorOffsetEvidence(
  { namedQcdOffsetConsumedByDonor, namedQcdOffsetHistoryUnprovable }: PassState,
  { plan }: YearOfRun,
  request: RetirementActionRequest,
): PriorQcdOffsetEvidence[] {
  const { personId: donorPersonId, ...evidence } = evidenceOf(
    'projection-prior-qcd-offset',
    request,
  );
  const contributions = plan.retirementActionEligibilityFacts?.deductibleIraContributions ?? [];
  const hasDeducted = contributions.some(
    (row) =>
      row.donorPersonId === donorPersonId && row.taxYear <= request.year && row.amountCents > 0,
  );
  if (hasDeducted && namedQcdOffsetHistoryUnprovable.has(donorPersonId)) return [];
  const consumed = namedQcdOffsetConsumedByDonor.get(donorPersonId);
  const priorOffsetApplied = asUsdCents(hasDeducted ? (consumed ?? 0) : 0);
  return [{ ...evidence, donorPersonId, priorOffsetApplied }];
}
