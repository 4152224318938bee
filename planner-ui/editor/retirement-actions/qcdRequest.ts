import { allocateRetirementActionCandidateIdentity } from '#engine/actions/identity/allocateIdentity.ts';
import type { Plan, QualifiedCharitableDistributionRequest } from '#engine/model/plan.ts';
import type { QcdAuthoringDraft } from './qcdDraft.ts';
import { buildQcdAuthoringIntent } from './qcdIntent.ts';

type QcdRequestResult =
  | { readonly ok: true; readonly request: QualifiedCharitableDistributionRequest }
  | { readonly ok: false; readonly issues: readonly string[] };

/** The action to store for a draft, with a new id, or the reasons why it cannot be stored. */
export function qcdRequestOf(draft: QcdAuthoringDraft, plan: Plan): QcdRequestResult {
  const built = buildQcdAuthoringIntent(draft, plan);
  if (!built.ok) return built;
  const allocation = allocateRetirementActionCandidateIdentity(plan, built.intent);
  if (allocation.status === 'blocked') {
    return { ok: false, issues: allocation.issues.map(({ detail }) => detail) };
  }
  const { request } = allocation;
  return request.kind === 'qcd'
    ? { ok: true, request }
    : { ok: false, issues: ['This gift did not produce a charitable-distribution request.'] };
}
