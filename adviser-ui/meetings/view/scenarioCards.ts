import type { Plan } from '#engine/model/plan.ts';
import type { ScenarioPatch } from '#engine/scenarios/contract.ts';
import { applyScenarioPatch } from '#engine/scenarios/patch.ts';
import { buildScenarioLever } from '#planner-ui/analysis/scenarios/levers/buildScenarioLever.ts';
import type {
  ScenarioLeverId,
  ScenarioLeverRequest,
} from '#planner-ui/analysis/scenarios/levers/definitions.ts';

/** A scenario that a meeting can compare with the baseline: the proposal, or a variation of it. */
export interface MeetingScenarioCard {
  readonly id: string;
  readonly label: string;
  readonly description: string;
  /** Null for the proposal as it is saved. */
  readonly leverId: ScenarioLeverId | null;
  readonly patch: ScenarioPatch | null;
  /**
   * Null if the variation cannot be applied to the proposal, for example because it would change
   * nothing. `issues` then says why.
   */
  readonly plan: Plan | null;
  /** The paths of the inputs that the variation changes in the proposal. */
  readonly operationPaths: readonly string[];
  readonly warnings: readonly string[];
  readonly issues: readonly string[];
}

/** The proposal comes first, then every variation, also those that cannot be chosen. */
export function buildMeetingScenarioCards(
  plan: Plan,
  startYear: number,
  createdAtIso: string,
): MeetingScenarioCard[] {
  const current: MeetingScenarioCard = {
    id: CURRENT_CARD_ID,
    label: 'Current proposal',
    description: 'Compare the editable proposal exactly as it is saved now.',
    leverId: null,
    patch: null,
    plan,
    operationPaths: [],
    warnings: [],
    issues: [],
  };
  const variations = presets(startYear).map((preset) =>
    variationCard(plan, preset, startYear, createdAtIso),
  );
  return [current, ...variations];
}

export const CURRENT_CARD_ID = 'current';

interface Preset {
  readonly id: string;
  readonly label: string;
  readonly description: string;
  readonly lever: ScenarioLeverRequest;
}

function presets(startYear: number): readonly Preset[] {
  const conversionYears = { startYear: startYear + 1, endYear: startYear + 3 };
  return [
    {
      id: 'retire-earlier',
      label: 'Retire two years earlier',
      description: 'Move every household retirement age two years earlier.',
      lever: { id: 'retirementAge', yearsDelta: -2 },
    },
    {
      id: 'spending-up',
      label: 'Spend 10% more',
      description: 'Increase recurring household base spending by ten percent.',
      lever: { id: 'spending', percentChange: 10 },
    },
    {
      id: 'claim-at-70',
      label: 'Claim Social Security at 70',
      description: 'Move every eligible Social Security claim age to 70.',
      lever: { id: 'socialSecurityClaim', claimAge: 70 },
    },
    {
      id: 'roth-window',
      label: `$30k Roth conversions, ${conversionYears.startYear}-${conversionYears.endYear}`,
      description: 'Model a three-year annual Roth conversion schedule.',
      lever: { id: 'rothSchedule', annualAmount: 30_000, ...conversionYears },
    },
    {
      id: 'return-three',
      label: '3% default return',
      description: 'Set the plan-wide default annual return assumption to three percent.',
      lever: { id: 'defaultReturn', returnPct: 3 },
    },
  ];
}

function variationCard(
  proposal: Plan,
  { lever, ...words }: Preset,
  startYear: number,
  createdAtIso: string,
): MeetingScenarioCard {
  const built = buildScenarioLever(proposal, lever, {
    createdAtIso,
    startYear,
    // Creates the id of a care event, for variations that add one. No preset does so yet. The id
    // must be the same every time, because a decision is found again by the hash of its plan, which
    // includes the id.
    createId: () => `meeting-${words.id}`,
  });
  const { warnings } = built;
  const card = { ...words, leverId: lever.id, warnings };
  if (!built.ok) {
    return { ...card, patch: null, plan: null, operationPaths: [], issues: built.issues };
  }
  const { patch, operationPaths } = built;
  const applied = applyScenarioPatch(proposal, patch);
  return {
    ...card,
    patch,
    operationPaths,
    plan: applied.ok ? applied.plan : null,
    issues: applied.ok ? [] : applied.issues,
  };
}
