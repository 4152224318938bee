import type { PlanRecordPayload } from '#archive-parser/records/planRecords/planRecordTypes.ts';
import { parseBaselinePlan } from '#archive-parser/records/plans/baselineRules.ts';
import { sha256Prefixed } from '#archive-parser/records/recordDigests.ts';
import { canonicalScenarioJson, isSameJson } from '#engine/foundation/canonicalJson.ts';
import type { Plan } from '#engine/model/plan.ts';
import {
  createScenarioPatch,
  PROTECTED_FIELDS,
  planDifference,
  RECORDED_FACTS,
} from '#engine/scenarios/derivePatch.ts';
import { formatLoadRepair } from './planRepairNote.ts';

interface CapturedPlan {
  readonly plan: Plan;
  readonly documentSha256: string;
  readonly capturedAtIso: string;
}

/**
 * Returns what a plan changes compared with its predecessor record. Null if the two cannot be
 * compared.
 */
export function buildScenarioDiff(
  predecessor: PlanRecordPayload | null,
  { plan, documentSha256, capturedAtIso }: CapturedPlan,
): PlanRecordPayload['scenarioDiff'] | null {
  if (!predecessor) return INITIAL;
  const base = parseBaselinePlan(predecessor.plan.json);
  if (!base) return null;
  const isVariant = planDifference(base.plan, plan).length > 0;
  // If only recorded facts differ, the patch stays empty: `createScenarioPatch` refuses changes
  // that consist of facts alone.
  const edited = isVariant ? alignProtectedPlanFields(plan, base.plan) : base.plan;
  const patch = createScenarioPatch(base.plan, edited, {
    title: 'Plan record comparison',
    createdAtIso: capturedAtIso,
    actor: { kind: 'system' },
  });
  if (!patch.ok) return null;
  const patchJson = canonicalScenarioJson(patch.patch);
  const changedFacts = RECORDED_FACTS.filter((fact) => !isSameJson(base.plan[fact], plan[fact]));
  const changedPaths = new Set([
    ...patch.patch.operations.map(({ path }) => path),
    ...changedFacts.map((fact) => `/${fact}`),
  ]);
  return {
    basis: 'predecessor',
    predecessorRecordId: predecessor.recordId,
    fromPlanDocumentSha256: predecessor.plan.documentSha256,
    toPlanDocumentSha256: documentSha256,
    patchJson,
    patchSha256: sha256Prefixed(patchJson),
    changedPaths: [...changedPaths].sort(EN.compare),
    predecessorLoadRepairs: base.repairs.map(formatLoadRepair),
  };
}

const INITIAL = {
  basis: 'initial',
  predecessorRecordId: null,
  patchJson: null,
  patchSha256: null,
  changedPaths: [],
} as const;

/** The order is stored, so it must not follow the machine's language. */
const EN = new Intl.Collator('en');

/**
 * Takes the `PROTECTED_FIELDS`, such as the name, from `source`, because `createScenarioPatch`
 * refuses plans that differ in them.
 */
function alignProtectedPlanFields(target: Plan, source: Plan): Plan {
  const isProtected = ([member]: [string, unknown]) =>
    (PROTECTED_FIELDS as readonly string[]).includes(member);
  return Object.fromEntries([
    ...Object.entries(target).filter((entry) => !isProtected(entry)),
    ...Object.entries(source).filter(isProtected),
  ]) as unknown as Plan;
}
