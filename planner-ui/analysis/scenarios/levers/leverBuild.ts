import type { Plan } from '#engine/model/planSchema.ts';
import type { ScenarioPatch } from '#engine/scenarios/contract.ts';
import type { LeverRequests, ScenarioLeverId } from './definitions.ts';
import type { ProjectedYears } from './projectedYears.ts';

export interface ScenarioLeverContext {
  readonly startYear: number;
  readonly createdAtIso: string;
  /** Needed by levers that add a record to the plan. */
  readonly createId?: () => string;
  /** The user if left out. */
  readonly actor?: ScenarioPatch['actor'];
}

/** The input from which a lever makes its scenario. */
export interface LeverBuild<Id extends ScenarioLeverId> {
  readonly plan: Plan;
  readonly request: LeverRequests[Id];
  readonly context: ScenarioLeverContext;
  readonly yearsOf: ProjectedYears;
}

export type LeverOutcome =
  | {
      readonly ok: true;
      /** The scenario's name. Amounts in it have no currency sign. */
      readonly name: string;
      readonly edited: Plan;
      readonly warnings?: readonly string[];
    }
  | {
      readonly ok: false;
      readonly issues: readonly string[];
      readonly warnings?: readonly string[];
    };

export function refused(issue: string, warnings: readonly string[] = []): LeverOutcome {
  return { ok: false, issues: [issue], warnings };
}
