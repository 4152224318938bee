/*
 * Works out what a new intake starts with, on one of two paths. A request with `refresh` gets
 * candidates prepared from the stored plan and the draft; any other keeps its own candidates, once
 * they agree with the firm template it names. Both paths return the same shape or a refusal, and
 * neither stores anything itself.
 */
import { type Answer, answer, refuse } from '#archive-parser/records/answers.ts';
import { proposesFirmDefaults } from '#archive-parser/records/intake/firmDefaultProposals.ts';
import type { IntakeCreateRequest } from '#archive-parser/records/intake/intakeInputs.ts';
import type { IntakeSessionBody } from '#archive-parser/records/intake/intakeSessionBody.ts';
import { prepareIntakeRefresh } from '#archive-parser/records/intake/refreshSession.ts';
import type { planStore } from '../../plans/plans.ts';
import type { firmSettingsStore } from '../firmSettings.ts';

export interface IntakeSources {
  readonly plans: Pick<ReturnType<typeof planStore>, 'loadPlanSnapshotForClient'>;
  readonly firm: Pick<ReturnType<typeof firmSettingsStore>, 'getFirmIntakeTemplates'>;
}

/**
 * `refresh` and `baseRepairs` are set only for a renewal, the template fields only for a new plan.
 */
type Content = Pick<
  IntakeSessionBody,
  'candidates' | 'notes' | 'refresh' | 'baseRepairs' | 'templateId' | 'templateName'
>;

/** Returns a new intake's notes, and the candidates to decide on. */
export function newIntakeContent(
  request: IntakeCreateRequest,
  { plans, firm }: IntakeSources,
): Answer<Content> {
  return request.refresh
    ? renewalContent(request, request.refresh, plans)
    : newPlanContent(request, firm);
}

/**
 * Determines from the stored plan which of its values the source may renew. The request does not
 * name them.
 */
function renewalContent(
  { clientId, draftPlanJson }: IntakeCreateRequest,
  { targetPlanId, review }: NonNullable<IntakeCreateRequest['refresh']>,
  plans: IntakeSources['plans'],
): Answer<Content> {
  const base = plans.loadPlanSnapshotForClient(clientId, targetPlanId);
  // A missing target plan is reported as a conflict. Other reasons pass through unchanged.
  if (!base.ok) return refuse(base.reason === 'not_found' ? 'conflict' : base.reason);
  const { json, updatedAtIso } = base.value;
  const prepared = prepareIntakeRefresh(targetPlanId, json, updatedAtIso, draftPlanJson, review);
  // A renewal that leaves nothing to decide is refused like one that cannot be prepared.
  if (!prepared || prepared.candidates.length === 0) return refuse('invalid_input');
  const { binding: refresh, candidates, notes, baseRepairs } = prepared;
  // Spreading `false` adds nothing, so without repairs the key is absent instead of holding an
  // empty list.
  return answer({ candidates, notes, refresh, ...(baseRepairs.length > 0 && { baseRepairs }) });
}

function newPlanContent(
  { candidates, notes, draftPlanJson, templateId }: IntakeCreateRequest,
  firm: IntakeSources['firm'],
): Answer<Content> {
  const templates = firm.getFirmIntakeTemplates();
  // False if the templates cannot be read, undefined if none matches.
  const template = templates.ok && templates.value.find(({ id }) => id === templateId);
  // Unreadable templates therefore matter only to a request that names one.
  if (templateId !== undefined && !template) return refuse('invalid_input');
  // Turns both false and undefined into the null that stands for no template.
  if (!proposesFirmDefaults(candidates, draftPlanJson, template || null)) {
    return refuse('invalid_input');
  }
  return answer({
    candidates,
    notes,
    // Also keeps the name, because the template may be renamed later.
    ...(template && { templateId: template.id, templateName: template.name }),
  });
}
