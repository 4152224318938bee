import type { FirmIntakeTemplate } from '#archive-parser/records/firm/intakeTemplateRules.ts';
import type { IntakeCreateRequest } from '#archive-parser/records/intake/intakeInputs.ts';
import type { IntakeSourceType } from '#archive-parser/records/intake/intakeSessionBody.ts';
import { buildCandidates, firmDefaultCandidates } from './intakeCandidates.ts';
import type { ReadSource } from './readIntakeSource.ts';

/** What the adviser chooses for a new intake before its source is read. */
export interface IntakeChoice {
  readonly clientId: string;
  readonly sourceType: IntakeSourceType;
  /** The saved plan to refresh, or the template for a new plan. */
  readonly aim:
    | { readonly kind: 'refresh'; readonly targetPlanId: string }
    | { readonly kind: 'new-plan'; readonly template: FirmIntakeTemplate | undefined };
}

/** The version of all readers of sources together. Every new intake stores it. */
const PARSER_VERSION = '0.13.0';

export function intakeRequest(
  { clientId, sourceType, aim }: IntakeChoice,
  { draft: { plan, review }, identity }: Extract<ReadSource, { readonly ok: true }>,
): IntakeCreateRequest {
  const draftPlanJson = JSON.stringify(plan);
  const request = {
    clientId,
    sourceType,
    ...identity,
    parserVersion: PARSER_VERSION,
    asOfIso: new Date().toISOString(),
    draftPlanJson,
  };
  if (aim.kind === 'refresh') {
    const { targetPlanId } = aim;
    return { ...request, candidates: [], notes: [], refresh: { targetPlanId, review } };
  }
  const { candidates, notes } = buildCandidates(review, plan);
  const { template } = aim;
  if (!template) return { ...request, candidates, notes };
  const firmDefaults = firmDefaultCandidates(JSON.parse(draftPlanJson), template);
  const all = [...candidates, ...firmDefaults];
  return { ...request, candidates: all, notes, templateId: template.id };
}
