/*
 * Builds a table of a plan and its saved scenarios, with a projection summary, the changed values
 * and, on request, a success rate for each. `compareScenarios` applies each patch to the plan and
 * sends the result through `runOne`, the same path that the plan itself takes. The list of changes
 * is made separately from the patch, so it is there even for a scenario that cannot be applied.
 * Patches come in two kinds, and `diffScenarioPatch` brings both to the same form.
 */
import { canonicalScenarioJson } from '../foundation/canonicalJson.ts';
import { isPlainRecord, type JsonRecord, ownMember } from '../foundation/jsonValues.ts';
import { createMarketModel, type MarketModelConfig } from '../markets/createMarketModel.ts';
import type { Plan } from '../model/planSchema.ts';
import { runMonteCarloPaths } from '../montecarlo/monteCarloPaths.ts';
import { aggregateMonteCarlo } from '../montecarlo/monteCarloSummary.ts';
import { simulatePlan } from '../projection/simulate/simulatePlan.ts';
import {
  conversionFreeRun,
  type ProjectionSummary,
  summarizeProjection,
} from '../projection/summary.ts';
import { applyScenarioPatch } from '../scenarios/applyScenario.ts';
import { isScenarioPatchEnvelope, parseScenarioPatch } from '../scenarios/contract.ts';
import { scenarioChangesNothing } from '../scenarios/derivePatch.ts';
import { decodeScenarioPointer } from '../scenarios/pointer.ts';
import { readScenarioValueState } from '../scenarios/valuesAtPaths.ts';
import type { TaxCalculator } from '../tax/taxCalculator.ts';

export interface ScenarioRunOptions {
  readonly startYear: number;
  /**
   * Called anew for the plan and for each scenario, because a scenario can change what the tax
   * depends on.
   */
  readonly taxCalculatorForPlan: (plan: Plan) => TaxCalculator;
  readonly monteCarlo?: {
    readonly model: MarketModelConfig;
    readonly seed: number;
    readonly pathCount: number;
  };
}

/** A plan or one of its scenarios, for a table of them. */
export interface ScenarioOverviewRow {
  /** Null for the plan itself. */
  readonly scenarioId: string | null;
  readonly name: string;
  /** Null where the scenario does not fit the plan. */
  readonly summary: ProjectionSummary | null;
  /**
   * Null if the row was simulated. Otherwise it holds all issues, joined by semicolons.
   */
  readonly error: string | null;
  readonly diff: readonly ScenarioDiffEntry[];
  /** Null if no random markets were asked for, or if the scenario does not fit the plan. */
  readonly successRate: number | null;
  /**
   * Also false for the plan itself and for a scenario that does not fit.
   */
  readonly changesNothing: boolean;
}

/**
 * A value that a scenario changes. `baseValue` is absent if the plan has none, `scenarioValue` if
 * the scenario removes it.
 */
export interface ScenarioDiffEntry {
  readonly path: string;
  readonly baseValue?: unknown;
  readonly scenarioValue?: unknown;
}

export function compareScenarios(plan: Plan, options: ScenarioRunOptions): ScenarioOverviewRow[] {
  const base = {
    scenarioId: null,
    name: 'Base plan',
    ...runOne(plan, options),
    error: null,
    diff: [],
    changesNothing: false,
  };
  const scenarios = plan.scenarios.map(({ id: scenarioId, name, patch }) => {
    // Calculated before the patch is applied, since the row of a refused scenario shows it too.
    const diff = diffScenarioPatch(plan, patch);
    const applied = applyScenarioPatch(plan, patch);
    if (!applied.ok) {
      const error = `Scenario overrides are invalid: ${applied.issues.join('; ')}`;
      return {
        scenarioId,
        name,
        summary: null,
        successRate: null,
        error,
        diff,
        changesNothing: false,
      };
    }
    const run = runOne(applied.plan, options);
    // Compares the finished plans and does not look at `diff`, which can also be empty because a
    // patch could not be read.
    const changesNothing = scenarioChangesNothing(plan, applied.plan);
    return { scenarioId, name, ...run, error: null, diff, changesNothing };
  });
  return [base, ...scenarios];
}

function runOne(plan: Plan, { startYear, taxCalculatorForPlan, monteCarlo }: ScenarioRunOptions) {
  const options = { startYear, taxCalculator: taxCalculatorForPlan(plan) };
  // The summary needs a second run without conversions beside the normal one, made with the same
  // start year and tax calculator.
  const summary = summarizeProjection(plan, simulatePlan(plan, options), {
    conversionFreeRun: conversionFreeRun(plan, options),
  });
  if (monteCarlo === undefined) return { summary, successRate: null };
  const model = createMarketModel(monteCarlo.model);
  // `model` has to come last, because the spread `monteCarlo` also has a `model`, which is only
  // its configuration. Every row uses the same seed and path count.
  const run = runMonteCarloPaths(plan, { ...options, ...monteCarlo, model });
  return { summary, successRate: aggregateMonteCarlo(run).successRate };
}

/** The changes that a scenario asks for, without those that the plan contains already. */
export function diffScenarioPatch(plan: Plan, patch: JsonRecord): ScenarioDiffEntry[] {
  return isScenarioPatchEnvelope(patch)
    ? operationChanges(plan, patch)
    : overrideChanges(plan, patch, []);
}

function operationChanges(plan: Plan, patch: JsonRecord): ScenarioDiffEntry[] {
  const parsed = parseScenarioPatch(patch);
  // A patch that cannot be parsed has no operations to list. This function does not report why.
  if (!parsed.ok) return [];
  return parsed.patch.operations.flatMap((operation) => {
    // Read from the plan as it is, not as earlier operations of the patch would leave it.
    const present = readScenarioValueState(plan, operation.path);
    const segments = decodeScenarioPointer(operation.path);
    if (present === null || segments === null) return [];
    // A removal is in effect if the plan has no such value, a setting if the plan has an equal
    // one. Presence is tested separately, so that an absent value is never compared.
    const isInEffect =
      operation.op === 'remove'
        ? !present.present
        : present.present &&
          canonicalScenarioJson(present.value) === canonicalScenarioJson(operation.value);
    if (isInEffect) return [];
    return {
      path: segments.join('.'),
      ...(present.present && { baseValue: present.value }),
      ...(operation.op === 'set' && { scenarioValue: operation.value }),
    };
  });
}

/** Lists the changes of a patch of the older kind, which is a partial plan. */
function overrideChanges(
  own: unknown,
  override: unknown,
  segments: readonly string[],
): ScenarioDiffEntry[] {
  // Descends only while both sides are records. `{ expenses: { baseAnnual: 10_000 } }` thus gives
  // one entry for `expenses.baseAnnual`, and fields that the patch does not mention are never
  // visited. Any other pair is compared as a whole.
  if (isPlainRecord(own) && isPlainRecord(override)) {
    return Object.entries(override).flatMap(([name, value]) =>
      overrideChanges(ownMember(own, name), value, [...segments, name]),
    );
  }
  // A value that the plan lacks is undefined here and differs from any JSON text, so it is listed,
  // but without a `baseValue`.
  if (JSON.stringify(own) === JSON.stringify(override)) return [];
  return [
    {
      path: segments.join('.'),
      ...(own !== undefined && { baseValue: own }),
      ...(override !== undefined && { scenarioValue: override }),
    },
  ];
}
