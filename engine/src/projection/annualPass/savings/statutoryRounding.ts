/** Keeps a figure that grew by exactly one step from missing it by its last digit. */
const STEP_TOLERANCE = 1e-9;

/** A limit of the law after years of inflation: it rises in whole steps, and never falls. */
export function indexWithStatutoryRounding(figure: number, growth: number, step: number): number {
  const steps = Math.floor((figure * (growth - 1)) / step + STEP_TOLERANCE);
  return figure + Math.max(0, steps) * step;
}
