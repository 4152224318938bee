import type { MarketPath } from '../projection/marketPath.ts';
import type { Rng } from './rng.ts';

/**
 * Draws one market after the other, each from its own generator alone. Which numbers a model draws,
 * and in which order, may never change: a seed stands for the same market for ever.
 */
export interface MarketModel {
  generatePath(rng: Rng, yearCount: number): MarketPath;
}
