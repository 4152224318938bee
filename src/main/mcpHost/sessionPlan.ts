import { parseJson } from '#archive-parser/records/recordKinds.ts';
import { migratePlanToCurrent } from '#engine/migration/migratePlan.ts';
import type { Plan } from '#engine/model/planSchema.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { answered, refused, type ToolAnswer } from './toolAnswer.ts';

/** The one plan that an AI application works on. Nothing of it is stored before it is saved. */
export interface SessionPlan {
  readonly plan: Plan;
  /** The name by which the library knows it. Null for one that was built here. */
  readonly storedName: string | null;
}

/** Takes a plan as it is stored, of whatever version, and answers with it. */
export function takeStoredPlan(json: unknown, keep: (plan: SessionPlan) => void): ToolAnswer {
  const migration = migratePlanToCurrent(parseJson(String(json)));
  if (!migration.ok) return refused(migration.reason === 'newer_than_app' ? NEWER : DAMAGED);
  const { plan } = migration;
  keep({ plan, storedName: plan.name });
  return answerWithPlan(plan);
}

export function answerWithPlan(plan: Plan): ToolAnswer {
  return answered({ name: plan.name, startYear: projectionStartYear(plan, new Date()), plan });
}

const NEWER =
  'This plan was saved by a newer Corvanta Kestrix. Restart this app, so that it uses the newer one, too.';
const DAMAGED = 'This plan is damaged: Corvanta Kestrix itself cannot open it either.';
