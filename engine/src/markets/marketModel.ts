import type { Rng } from '../foundation/rng.ts';
import type { MarketPath } from './marketPath.ts';

/**
 * Draws random markets. Do not change which numbers a model draws from `rng`, or in which order:
 * every seed would then stand for another market.
 */
export interface MarketModel {
  generatePath(rng: Rng, yearCount: number): MarketPath;
}
