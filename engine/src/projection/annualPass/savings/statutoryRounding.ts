/** Keeps a rounding error from costing a whole step. */
const STEP_TOLERANCE = 1e-9;

/**
 * Raises `figure`, a limit of the law, with inflation: in whole steps, and never below `figure`.
 */
export function indexWithStatutoryRounding(figure: number, growth: number, step: number): number {
  const steps = Math.floor((figure * (growth - 1)) / step + STEP_TOLERANCE);
  return figure + Math.max(0, steps) * step;
}
