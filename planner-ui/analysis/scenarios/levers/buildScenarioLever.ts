import type { Plan } from '#engine/model/planSchema.ts';
import {
  SCENARIO_LEVER_DEFINITIONS,
  type ScenarioLeverId,
  type ScenarioLeverRequest,
} from './definitions.ts';
import { finish, type ScenarioLeverResult, unavailable } from './finish.ts';
import { buildAnnuityLever, buildPensionLever } from './guaranteedIncomeLevers.ts';
import {
  buildCareLever,
  buildHomeSaleLever,
  buildStopContributionsLever,
  buildSurvivorSpendingLever,
} from './householdEvents.ts';
import { validateCalendarYear } from './inputChecks.ts';
import { buildAllocationLever, buildDefaultReturnLever } from './investments.ts';
import type { LeverBuild, LeverOutcome, ScenarioLeverContext } from './leverBuild.ts';
import { createProjectedYears } from './projectedYears.ts';
import { buildRelocationLever } from './relocationLever.ts';
import { buildRetirementAgeLever, buildSpendingLever } from './retirementAndSpending.ts';
import {
  buildRothNoneLever,
  buildRothScheduleLever,
  buildRothTargetLever,
} from './rothConversions.ts';
import { buildSocialSecurityClaimLever, buildSocialSecurityCutLever } from './socialSecurity.ts';

type LeverBuilders = {
  readonly [Id in ScenarioLeverId]: (build: LeverBuild<Id>) => LeverOutcome;
};

const SCENARIO_LEVER_BUILDERS: LeverBuilders = {
  retirementAge: buildRetirementAgeLever,
  spending: buildSpendingLever,
  socialSecurityClaim: buildSocialSecurityClaimLever,
  socialSecurityCut: buildSocialSecurityCutLever,
  rothTarget: buildRothTargetLever,
  rothSchedule: buildRothScheduleLever,
  rothNone: buildRothNoneLever,
  allocation: buildAllocationLever,
  defaultReturn: buildDefaultReturnLever,
  pension: buildPensionLever,
  annuity: buildAnnuityLever,
  relocation: buildRelocationLever,
  survivorSpending: buildSurvivorSpendingLever,
  care: buildCareLever,
  homeSale: buildHomeSaleLever,
  stopContributions: buildStopContributionsLever,
};

/** Returns the scenario that a lever makes of a plan, or the reasons why it can make none. */
export function buildScenarioLever(
  plan: Plan,
  request: ScenarioLeverRequest,
  context: ScenarioLeverContext,
): ScenarioLeverResult {
  const definition = SCENARIO_LEVER_DEFINITIONS.find(({ id }) => id === request.id);
  if (definition === undefined) {
    return unavailable(null, [`Unknown scenario lever id "${request.id}".`]);
  }
  const issue = validateCalendarYear(context.startYear, 'Projection start year');
  if (issue !== null) return unavailable(definition, [issue]);
  const yearsOf = createProjectedYears(context.startYear);
  const outcome = outcomeOf(request.id, { plan, request, context, yearsOf });
  const { warnings = [] } = outcome;
  return outcome.ok
    ? finish(plan, outcome.edited, definition, outcome.name, warnings, context)
    : unavailable(definition, outcome.issues, warnings);
}

function outcomeOf<Id extends ScenarioLeverId>(id: Id, build: LeverBuild<Id>): LeverOutcome {
  return SCENARIO_LEVER_BUILDERS[id](build);
}
