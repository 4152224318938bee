import { planUsesAssetAllocation } from '#engine/markets/assetClasses.ts';
import type { MarketModelConfig } from '#engine/markets/createMarketModel.ts';
import type { ReplayConfig } from '#engine/markets/historicalReplay.ts';
import { buildLognormalModelConfigForPlan } from '#engine/markets/lognormalMarketOfPlan.ts';
import type { LognormalConfig } from '#engine/markets/parametricModels.ts';
import type { Plan } from '#engine/model/plan.ts';

// This file lists the models of markets from which the user can choose.

export type ModelFamily = 'smooth' | 'history' | 'stress';

/** The one setting of a model that the user can change. */
export type ModelControl = 'return-volatility' | 'equity-weight';

/** For each family, the model that is used when the user chooses the family. `id` is the family. */
export const MODEL_PRESETS = [
  {
    id: 'smooth',
    label: 'Smooth randomness (default)',
    description: 'Each year varies around your expected return, like a bell curve.',
    kind: 'lognormal',
  },
  {
    id: 'history',
    label: 'Replay real history',
    description: 'Your retirement starts in a random past year and history unfolds from there.',
    kind: 'hist-sequence',
  },
  {
    id: 'stress',
    label: 'Stress test',
    description: 'A 25% market drop hits in year one, then markets vary normally.',
    kind: 'user-shock',
  },
] as const satisfies readonly {
  readonly id: ModelFamily;
  readonly label: string;
  readonly description: string;
  readonly kind: string;
}[];

export const PRESET_FAMILY_LABELS: Readonly<Record<ModelFamily, string>> = {
  smooth: 'Smooth randomness',
  history: 'Replay real history',
  stress: 'Stress test',
};

/**
 * The settings from which `build` makes a model: `drawn` for models that invent random years,
 * `replayed` for those that use recorded years.
 */
interface ModelParts {
  readonly drawn: Pick<LognormalConfig, 'inflationMeanPct' | 'classShocks'>;
  readonly replayed: ReplayConfig;
  readonly returnVolPct: number;
}

interface CatalogModel {
  readonly kind: string;
  readonly label: string;
  readonly family: ModelFamily;
  readonly control: ModelControl | null;
  readonly build: (parts: ModelParts) => MarketModelConfig;
}

const independentYears = ({ replayed }: ModelParts): MarketModelConfig => ({
  type: 'historical',
  mode: 'iid',
  ...replayed,
});

export const MODEL_CATALOG: readonly CatalogModel[] = [
  {
    kind: 'lognormal',
    label: 'Lognormal (correlated inflation)',
    family: 'smooth',
    control: 'return-volatility',
    build: ({ drawn, returnVolPct }) => ({ type: 'lognormal', ...drawn, returnVolPct }),
  },
  {
    kind: 'hist-iid',
    label: 'Historical bootstrap: independent years',
    family: 'history',
    control: 'equity-weight',
    build: independentYears,
  },
  {
    kind: 'hist-block',
    label: 'Historical bootstrap: 5-year blocks',
    family: 'history',
    control: 'equity-weight',
    build: ({ replayed }) => ({ type: 'historical', mode: 'block', ...replayed }),
  },
  {
    kind: 'hist-sequence',
    label: 'Historical full-sequence replay',
    family: 'history',
    control: 'equity-weight',
    build: ({ replayed }) => ({ type: 'historical', mode: 'sequence', ...replayed }),
  },
  {
    kind: 'student-t',
    label: 'Student-t (fat tails)',
    family: 'smooth',
    control: 'return-volatility',
    build: ({ drawn, returnVolPct }) => ({ type: 'student-t', ...drawn, returnVolPct }),
  },
  {
    kind: 'regime-switch',
    label: 'Regime-switching (bull/bear Markov)',
    family: 'smooth',
    control: null,
    build: ({ drawn }) => ({ type: 'regime-switch', ...drawn }),
  },
  {
    kind: 'cape-conditioned',
    label: 'CAPE-conditioned mean reversion',
    family: 'smooth',
    control: 'return-volatility',
    build: ({ drawn, returnVolPct }) => ({
      type: 'cape-conditioned',
      ...drawn,
      returnVolPct,
      startingCape: 28,
    }),
  },
  {
    kind: 'stationary',
    label: 'Stationary bootstrap (variable blocks)',
    family: 'history',
    control: 'equity-weight',
    build: ({ replayed }) => ({ type: 'stationary', ...replayed }),
  },
  {
    kind: 'empirical',
    label: 'Empirical historical (mean-preserving)',
    family: 'history',
    control: 'equity-weight',
    build: ({ replayed }) => ({ type: 'empirical', centered: true, ...replayed }),
  },
  {
    kind: 'garch',
    label: 'GARCH(1,1) vol clustering',
    family: 'smooth',
    control: 'return-volatility',
    build: ({ drawn, returnVolPct }) => ({ type: 'garch', ...drawn, returnVolPct }),
  },
  {
    kind: 'inflation-regime',
    label: 'Inflation regime (fat/high-infl)',
    family: 'smooth',
    control: null,
    build: ({ drawn: { inflationMeanPct, ...shocks } }) => ({
      type: 'inflation-regime',
      baseInflationMeanPct: inflationMeanPct,
      ...shocks,
    }),
  },
  {
    kind: 'reversed-history',
    label: 'Reversed-history windows',
    family: 'stress',
    control: 'equity-weight',
    build: ({ replayed }) => ({ type: 'reversed-history', windowLengthYears: 10, ...replayed }),
  },
  {
    kind: 'user-shock',
    label: 'User shock scenario (year-1 crash)',
    family: 'stress',
    control: 'return-volatility',
    build: ({ drawn, returnVolPct }) => ({
      type: 'user-shock',
      ...drawn,
      shockYear: 1,
      shockPct: -25,
      baseReturnVolPct: returnVolPct,
    }),
  },
  {
    kind: 'gaussian',
    label: 'Gaussian (additive normal)',
    family: 'smooth',
    control: 'return-volatility',
    build: ({ drawn, returnVolPct }) => ({ type: 'gaussian', ...drawn, returnVolPct }),
  },
  {
    kind: 'ar1',
    label: 'AR(1) mean-reverting shocks',
    family: 'smooth',
    control: 'return-volatility',
    build: ({ drawn, returnVolPct }) => ({ type: 'ar1', ...drawn, returnVolPct, phi: 0.3 }),
  },
];

const catalogEntryOf = (kind: string): CatalogModel | undefined =>
  MODEL_CATALOG.find((model) => model.kind === kind);

export const presetFamilyOf = (kind: string): ModelFamily =>
  catalogEntryOf(kind)?.family ?? 'smooth';

export const catalogLabelOf = (kind: string): string => catalogEntryOf(kind)?.label ?? kind;

/** The setting of a model that the user can change. Null if the model has none. */
export function modelControlOf(kind: string): ModelControl | null {
  const model = catalogEntryOf(kind);
  if (!model) throw new Error(`No Monte Carlo control is mapped for model kind ${kind}`);
  return model.control;
}

export function buildModel(
  kind: string,
  inflationMeanPct: number,
  returnVolPct: number,
  equityWeightPct: number,
  plan: Pick<Plan, 'accounts' | 'assumptions'>,
): MarketModelConfig {
  const { classShocks } = buildLognormalModelConfigForPlan(plan);
  const build = catalogEntryOf(kind)?.build ?? independentYears;
  return build({
    drawn: { inflationMeanPct, ...(classShocks && { classShocks }) },
    replayed: { equityWeightPct, classShocks: planUsesAssetAllocation(plan) },
    returnVolPct,
  });
}
