import { sumOf } from '../foundation/sumOf.ts';
import {
  type AllocationWeights,
  ASSET_CLASS_IDS,
  type AssetAllocationPolicy,
  type AssetClassOverride,
  type AssetClassParamOverrides,
} from '../model/accountCommon.ts';
import type { Account } from '../model/accounts.ts';
import type { Assumptions } from '../model/assumptions.ts';
import {
  type AssetClassParams,
  type AssetClassParamsById,
  DEFAULT_ASSET_CLASS_PARAMS,
  DEFAULT_QUALIFIED_DIVIDEND_RATIO,
} from './assetClassDefaults.ts';

/** How a portfolio is spread: a fraction for each class, in the order of `ASSET_CLASS_IDS`. */
export type WeightVector = readonly number[];

/** What an account is expected to return in a year, in percent. */
export function expectedAccountReturnPct(
  account: Readonly<Account>,
  assumptions: Readonly<Pick<Assumptions, 'assetClassParams' | 'defaultReturnPct'>>,
  year: number,
): number {
  const policy = accountAllocation(account);
  if (policy === undefined) return account.annualReturnPct ?? assumptions.defaultReturnPct;
  const params = resolveAssetClassParams(assumptions.assetClassParams);
  return blendedReturnPct(targetWeightsAt(policy, year), params);
}

export function planUsesAssetAllocation(plan: { readonly accounts: readonly Account[] }): boolean {
  return plan.accounts.some((account) => accountAllocation(account) !== undefined);
}

/**
 * How an account is spread over the asset classes. Undefined if the account has a single expected
 * return instead.
 */
export function accountAllocation(account: Readonly<Account>): AssetAllocationPolicy | undefined {
  switch (account.type) {
    case 'taxable':
    case 'traditional':
    case 'roth':
    case 'hsa':
      return account.allocation;
    default:
      return undefined;
  }
}

export function resolveAssetClassParams(
  overrides: Readonly<AssetClassParamOverrides> | undefined,
): AssetClassParamsById {
  if (overrides === undefined) return DEFAULT_ASSET_CLASS_PARAMS;
  const { usStocks, intlStocks, bonds, cash } = DEFAULT_ASSET_CLASS_PARAMS;
  return {
    usStocks: overridden(usStocks, overrides.usStocks),
    intlStocks: overridden(intlStocks, overrides.intlStocks),
    bonds: overridden(bonds, overrides.bonds),
    cash: overridden(cash, overrides.cash),
  };
}

function overridden(
  defaults: AssetClassParams,
  override: Readonly<AssetClassOverride> = {},
): AssetClassParams {
  return {
    label: defaults.label,
    returnPct: override.returnPct ?? defaults.returnPct,
    volatilityPct: override.volatilityPct ?? defaults.volatilityPct,
    interestYieldPct: override.interestYieldPct ?? defaults.interestYieldPct,
    dividendYieldPct: override.dividendYieldPct ?? defaults.dividendYieldPct,
    qualifiedRatioPct: override.qualifiedRatioPct ?? defaults.qualifiedRatioPct,
  };
}

/** The spread that a policy aims at in a calendar year. */
export function targetWeightsAt(policy: AssetAllocationPolicy, year: number): WeightVector {
  switch (policy.mode) {
    case 'static':
      return weightsToVector(policy.weights);
    case 'linear':
      return linearWeightsAt(policy, year);
    case 'staged':
      return stagedWeightsAt(policy.stages, year);
    case 'custom':
      return customWeightsAt(policy.targets, year);
  }
}

function linearWeightsAt(
  { from, to, startYear, endYear }: Extract<AssetAllocationPolicy, { mode: 'linear' }>,
  year: number,
): WeightVector {
  if (year <= startYear || endYear <= startYear) return weightsToVector(from);
  if (year >= endYear) return weightsToVector(to);
  const t = (year - startYear) / (endYear - startYear);
  return lerpVectors(weightsToVector(from), weightsToVector(to), t);
}

/**
 * The spread of the stage that applies in a year. If several stages begin in the same year, the
 * last in the list applies. The earliest stage also applies before its year.
 */
function stagedWeightsAt(
  stages: Extract<AssetAllocationPolicy, { mode: 'staged' }>['stages'],
  year: number,
): WeightVector {
  const inOrder = stages.toSorted((a, b) => a.fromYear - b.fromYear);
  const stage = inOrder.findLast(({ fromYear }) => fromYear <= year) ?? inOrder[0];
  return weightsToVector(stage?.weights);
}

function customWeightsAt(
  targets: Extract<AssetAllocationPolicy, { mode: 'custom' }>['targets'],
  year: number,
): WeightVector {
  const inOrder = targets.toSorted((a, b) => a.year - b.year);
  const last = inOrder.at(-1);
  if (last === undefined || year >= last.year) return weightsToVector(last?.weights);
  const next = inOrder.findIndex((target) => target.year >= year);
  const before = inOrder[next - 1];
  const after = inOrder[next];
  if (before === undefined || after === undefined) return weightsToVector(after?.weights);
  const t = (year - before.year) / (after.year - before.year);
  return lerpVectors(weightsToVector(before.weights), weightsToVector(after.weights), t);
}

/** Converts weights to fractions of the whole. Without a positive weight, everything is in cash. */
export function weightsToVector(weights: Readonly<AllocationWeights> | undefined): WeightVector {
  const positive = ASSET_CLASS_IDS.map((id) => Math.max(0, weights?.[id] ?? 0));
  const total = sumOf(positive);
  if (total <= 0) return ASSET_CLASS_IDS.map((id) => (id === 'cash' ? 1 : 0));
  return positive.map((weight) => weight / total);
}

/** The spread at a share `t` of the way from one spread to another. */
export function lerpVectors(from: WeightVector, to: WeightVector, t: number): WeightVector {
  return normalized(from.map((weight, index) => weight + ((to[index] ?? 0) - weight) * t));
}

export function blendedReturnPct(weights: WeightVector, params: AssetClassParamsById): number {
  return blended(weights, params, ({ returnPct }) => returnPct);
}

export interface BlendedTaxableYield {
  readonly interestYieldPct: number;
  readonly dividendYieldPct: number;
  /** The qualified fraction of the dividends. */
  readonly qualifiedRatio: number;
}

/** The interest and dividends that investments with these `weights` pay out in a year. */
export function blendedTaxableYield(
  weights: WeightVector,
  params: AssetClassParamsById,
): BlendedTaxableYield {
  const dividendYieldPct = blended(weights, params, (asset) => asset.dividendYieldPct);
  const qualifiedPct = blended(
    weights,
    params,
    (asset) => (asset.dividendYieldPct * asset.qualifiedRatioPct) / 100,
  );
  return {
    interestYieldPct: blended(weights, params, (asset) => asset.interestYieldPct),
    dividendYieldPct,
    qualifiedRatio:
      dividendYieldPct > 0 ? qualifiedPct / dividendYieldPct : DEFAULT_QUALIFIED_DIVIDEND_RATIO,
  };
}

function blended(
  weights: WeightVector,
  params: AssetClassParamsById,
  figure: (asset: AssetClassParams) => number,
): number {
  return sumOf(ASSET_CLASS_IDS.map((id, index) => (weights[index] ?? 0) * figure(params[id])));
}

/** The spread after a year of returns without rebalancing. */
export function driftWeights(weights: WeightVector, ratesPct: readonly number[]): WeightVector {
  const grown = weights.map(
    (weight, index) => weight * Math.max(0, 1 + (ratesPct[index] ?? 0) / 100),
  );
  return sumOf(grown) > 0 ? normalized(grown) : weights;
}

/** The fraction of a portfolio that has to be sold to reach a target. */
export function rebalanceTurnoverFraction(current: WeightVector, target: WeightVector): number {
  return sumOf(current.map((weight, index) => Math.max(0, weight - (target[index] ?? 0))));
}

function normalized(weights: WeightVector): WeightVector {
  const total = sumOf(weights);
  return total > 0 ? weights.map((weight) => weight / total) : weights;
}
