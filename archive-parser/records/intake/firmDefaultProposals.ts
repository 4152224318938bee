import { type FirmIntakeTemplate, firmTemplateFieldTarget } from '../firm/intakeTemplateRules.ts';
import { parseJson } from '../recordKinds.ts';
import { firmTemplateFieldRead, sameStoredValue } from './firmTemplateFields.ts';
import type { IntakeCandidate } from './intakeSessionBody.ts';

/**
 * Whether the candidates of a new intake propose all default values of the firm's template that fit
 * the draft, each once and undecided, and no other firm defaults.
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
