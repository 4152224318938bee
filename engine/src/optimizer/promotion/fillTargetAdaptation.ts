import type { AllocationEvidence } from '../../actions/identity/allocatedRequest.ts';
import { allocateRetirementActionCandidateIdentity } from '../../actions/identity/allocateIdentity.ts';
import type { DecisionCandidate } from '../../decisions/candidate.ts';
import { compareCodeUnits } from '../../foundation/codeUnitOrder.ts';
import { deriveActionStructuralId } from '../../foundation/structuralIds.ts';
import type { Plan } from '../../model/planSchema.ts';
import type { RetirementActionRequest } from '../../model/retirementActions.ts';
import { applyScenarioPatch } from '../../scenarios/applyScenario.ts';
import { exactGeneratorFillTarget } from '../exploratoryCandidate.ts';
import { type FillStrategy, simpleRothConversionGenerator } from '../rothCandidates.ts';
import type {
  BlockedFillTarget,
  ConversionIntent,
  FillTargetAdaptation,
  PromotionIssue,
} from '../types/promotion.ts';
import { executionSlotConflict, isCivilDateIn, namedScheduleIssue } from './namedSchedule.ts';

interface NamedConversion {
  readonly intent: ConversionIntent;
  readonly request: RetirementActionRequest;
  readonly evidence: AllocationEvidence;
}

/**
 * Turns a candidate that fills years up to a tax target into one that makes the given conversions,
 * each from named accounts. The actions that the plan contains already are kept.
 */
export function adaptFillTargetRothConversionGeneratorCandidate(
  plan: Plan,
  exploratoryCandidate: DecisionCandidate,
  intents: readonly ConversionIntent[],
): FillTargetAdaptation {
  const fill = exactGeneratorFillTarget(exploratoryCandidate);
  if (!fill.ok) return blocked(fill.issue);
  const preserved = plan.strategies.retirementActions;
  const preservedIssue = namedScheduleIssue(preserved);
  if (preservedIssue !== null) return blocked(preservedIssue);
  if (intents.length === 0) {
    return blocked(
      invalidIntent('intents', 'At least one explicit conversion intent is required.'),
    );
  }

  const named: NamedConversion[] = [];
  for (const [index, intent] of intents.entries()) {
    const issue = validateDatedIntent(intent, exploratoryCandidate.id, fill.strategy, index);
    if (issue !== null) return blocked(issue);
    const rolling = withActions(plan, [...preserved, ...named.map(({ request }) => request)]);
    const allocation = allocateRetirementActionCandidateIdentity(rolling, intent);
    if (allocation.status === 'blocked') {
      const place = (field: string) => `intents.${index}.${field}`;
      return blocked(
        ...allocation.issues.map((found) => ({ ...found, field: place(found.field) })),
      );
    }
    named.push({ intent, ...allocation });
  }
  named.sort(compareAllocatedRequests);
  const requests = named.map(({ request }) => request);
  const retirementActions = [...preserved, ...requests];
  const conflict = executionSlotConflict(retirementActions);
  if (conflict !== null) return blocked(conflict);

  const { id, source, category, label, metadata = null } = exploratoryCandidate;
  // In any other mode, the plan's strategy would convert more in years without a conversion of this
  // schedule.
  const planPatch = { strategies: { rothConversion: { mode: 'none' }, retirementActions } };
  const applied = applyScenarioPatch(plan, planPatch);
  if (!applied.ok) {
    const detail = `The complete explicit conversion schedule does not materialize as a valid Plan: ${applied.issues.join('; ')}`;
    return blocked(invalidIntent('planPatch', detail));
  }
  return {
    status: 'adapted',
    candidate: {
      id: adaptedCandidateId(id, requests),
      source,
      category,
      label: `Explicit schedule after exploring: ${label}`,
      explanation: `Caller-supplied dated conversion requests adapted after exploring ${id}; the fill-target strategy is context only and does not certify these amounts.`,
      planPatch,
      retirementActionReadiness: {
        state: 'identityComplete',
        actionRequestIds: requests.map(({ actionId }) => actionId),
      },
    },
    exploratorySourceProvenance: {
      generatorId: simpleRothConversionGenerator.id,
      exploratoryCandidateId: id,
      source: 'heuristic',
      category,
      relationship: 'callerSuppliedExplicitScheduleAfterExploration',
      strategyContext: fill.strategy,
      metadataContext: metadata,
    },
    identityEvidence: named.map(({ evidence }) => evidence),
  };
}

/**
 * Why an intended conversion is invalid. Null if it comes from the candidate, and its date is in
 * one of the candidate's years.
 */
function validateDatedIntent(
  { year, executionDate, provenance }: ConversionIntent,
  candidateId: string,
  { startYear, endYear }: FillStrategy,
  index: number,
): PromotionIssue | null {
  const place = `intents.${index}`;
  if (!isCivilDateIn(executionDate, year)) {
    return invalidIntent(
      `${place}.executionDate`,
      'Every conversion intent requires an explicit canonical execution date in its action year.',
    );
  }
  if (year < startYear || year > endYear) {
    return invalidIntent(
      `${place}.year`,
      'Every conversion intent must fall inside the exploratory fill-target window.',
    );
  }
  if (provenance.sourceId !== candidateId) {
    return invalidIntent(
      `${place}.provenance`,
      'Every conversion intent must preserve generator provenance whose source ID exactly matches the exploratory candidate ID.',
    );
  }
  return null;
}

const withActions = (plan: Plan, retirementActions: RetirementActionRequest[]): Plan => ({
  ...plan,
  strategies: { ...plan.strategies, retirementActions },
});

function compareAllocatedRequests(a: NamedConversion, b: NamedConversion): number {
  return (
    a.intent.year - b.intent.year ||
    compareCodeUnits(a.intent.executionDate, b.intent.executionDate) ||
    a.intent.executionSequence - b.intent.executionSequence ||
    compareCodeUnits(a.request.actionId, b.request.actionId)
  );
}

/** Returns the same id in whatever order the conversions were given. */
function adaptedCandidateId(
  exploratoryId: string,
  requests: readonly RetirementActionRequest[],
): string {
  const byId = requests.toSorted((a, b) => compareCodeUnits(a.actionId, b.actionId));
  return deriveActionStructuralId('retirement-action-fill-target-candidate', [exploratoryId, byId]);
}

const invalidIntent = (field: string, detail: string): PromotionIssue => ({
  kind: 'invalidConversionIntent',
  field,
  detail,
});

const blocked = (...issues: readonly PromotionIssue[]): BlockedFillTarget => ({
  status: 'blocked',
  candidate: null,
  issues,
});
