import { type FirmIntakeTemplate, firmTemplateFieldTarget } from '../firm/intakeTemplateRules.ts';
import { parseJson } from '../recordKinds.ts';
import { firmTemplateFieldRead, sameStoredValue } from './firmTemplateFields.ts';
import type { IntakeCandidate } from './intakeSessionBody.ts';

/**
 * Whether a new intake has the right proposals from the firm's template: one for each default value
 * whose field is in the draft, all of them undecided.
 */
export function proposesFirmDefaults(
  candidates: readonly IntakeCandidate[],
  draftPlanJson: string,
  template: FirmIntakeTemplate | null,
): boolean {
  const proposals = candidates.filter(({ firmDefault }) => firmDefault);
  const draft = parseJson(draftPlanJson);
  const declared = (template?.fields ?? []).filter(
    (field) =>
      field.defaultValue !== undefined && firmTemplateFieldRead(draft, field) !== undefined,
  );
  return (
    proposals.length === declared.length &&
    declared.every((field) =>
      proposals.some(
        (proposal) =>
          proposal.target === firmTemplateFieldTarget(field) &&
          proposal.firmDefault?.value === field.defaultValue &&
          sameStoredValue(proposal.normalizedValue, firmTemplateFieldRead(draft, field)) &&
          isUndecidedAssumption(proposal),
      ),
    )
  );
}

function isUndecidedAssumption({ locator, confidence, decision }: IntakeCandidate): boolean {
  return locator.kind === 'none' && confidence === 'assumed' && decision.state === 'pending';
}
