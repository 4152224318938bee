/*
 * Measures how long drawing a 120-year path takes for random and historical markets. The models
 * are built once, when the module loads, so their setup is not part of the measured calls.
 */
import { createRng } from '../foundation/rng.ts';
import { createMarketModel } from './createMarketModel.ts';
import type { MarketModel } from './marketModel.ts';

const inflationMeanPct = 2.5;
const classShocks = {
  volatilityPctByClass: { usStocks: 19.6, intlStocks: 21, bonds: 7.7, cash: 0.5 },
};

const lognormal = createMarketModel({ type: 'lognormal', inflationMeanPct });
const withClasses = createMarketModel({ type: 'lognormal', inflationMeanPct, classShocks });
const historical = createMarketModel({ type: 'historical', mode: 'block', classShocks: true });

/**
 * Shared by all benches, so each call draws from a fresh seed.
 */
let seed = 0;

function path(model: MarketModel) {
  seed += 1;
  return model.generatePath(createRng(seed), 120);
}

export const benches = {
  'a random market of 120 years': () => path(lognormal),
  'a random market of 120 years, with asset classes': () => path(withClasses),
  'a market of 120 historical years, with asset classes': () => path(historical),
};
