import { expect, test } from 'vitest';
import { createMarketModel, type MarketModelConfig } from '#engine/markets/createMarketModel.ts';
import { noAnnuityBrokerage } from '../../examples/households/annuityPurchasesEstate.ts';
import { glidepathAllocation } from '../../examples/households/glidepathAllocation.ts';
import { HEADLINE_MC_MODEL, headlineMcRunOptions } from '../../headline/headlineSettings.ts';
import { buildModel, catalogLabelOf, MODEL_CATALOG, modelControlOf } from './marketModels.ts';

const byAccount = noAnnuityBrokerage.build();
const byClass = glidepathAllocation.build();
const built = (kind: string, volatility = 12, equity = 60, plan = byAccount): MarketModelConfig =>
  buildModel(kind, 2.5, volatility, equity, plan);

test.each(MODEL_CATALOG.map(({ kind }) => kind))(
  '%s draws markets, and takes its one setting',
  (kind) => {
    expect(() => createMarketModel(built(kind, 9, 40, byClass))).not.toThrow();
    const control = modelControlOf(kind);
    const differs = (other: MarketModelConfig) =>
      JSON.stringify(other) !== JSON.stringify(built(kind));
    expect(differs(built(kind, 13))).toBe(control === 'return-volatility');
    expect(differs(built(kind, 12, 61))).toBe(control === 'equity-weight');
  },
);

test('the first kind gives the markets of the headline', () => {
  const { kind, returnVolPct, equityWeightPct } = HEADLINE_MC_MODEL;
  for (const plan of [byAccount, byClass]) {
    const { inflationPct } = plan.assumptions;
    const model = buildModel(kind, inflationPct, returnVolPct, equityWeightPct, plan);
    expect(model).toEqual(headlineMcRunOptions(plan, 1, 2026).model);
  }
});

test('accounts that name their mix let each class vary by itself', () => {
  expect(built('hist-block')).toMatchObject({ mode: 'block', classShocks: false });
  expect(built('hist-block', 12, 60, byClass)).toMatchObject({ classShocks: true });
  expect(built('garch')).not.toHaveProperty('classShocks');
  expect(built('garch', 12, 60, byClass)).toHaveProperty('classShocks.volatilityPctByClass.bonds');
});

test('a kind that is not in the catalogue replays independent years', () => {
  expect(built('tulips')).toEqual(built('hist-iid'));
  expect(catalogLabelOf('tulips')).toBe('tulips');
  expect(() => modelControlOf('tulips')).toThrow('model kind tulips');
});
