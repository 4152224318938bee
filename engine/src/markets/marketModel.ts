import type { Rng } from '../foundation/rng.ts';
import type { MarketPath } from './marketPath.ts';

/**
 * Draws one market after the other, each from its own generator alone. Which numbers a model draws,
 * and in which order, may never change: a seed stands for the same market for ever.
 */
export interface MarketModel {
  generatePath(rng: Rng, yearCount: number): MarketPath;
}
