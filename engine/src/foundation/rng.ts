/**
 * The random numbers of one simulated path. Stored results of simulations depend on their order and
 * number.
 */
export interface Rng {
  /** Uniform, from 0 up to but not including 1. */
  next(): number;
  /** Standard normal. Draws two uniform numbers on every other call. */
  nextNormal(): number;
  /** A whole number from 0 to `count` − 1. */
  nextInt(count: number): number;
}

/** The generator mulberry32. */
export function createRng(seed: number): Rng {
  let state = seed >>> 0;
  let spareNormal: number | null = null;

  const next = () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };

  return {
    next,
    nextNormal() {
      if (spareNormal !== null) {
        const spare = spareNormal;
        spareNormal = null;
        return spare;
      }
      const radius = normalRadius(next());
      const angle = 2 * Math.PI * next();
      spareNormal = radius * Math.sin(angle);
      return radius * Math.cos(angle);
    },
    nextInt: (count) => Math.min(count - 1, Math.floor(next() * count)),
  };
}

/** The Box-Muller transform's distance from the middle. The floor keeps it finite. */
function normalRadius(uniform: number): number {
  return Math.sqrt(-2 * Math.log(Math.max(uniform, 1e-12)));
}

/** Marsaglia and Tsang's method, for a gamma variate of shape `df` / 2 and scale 2. */
export function sampleChiSquare(rng: Rng, df: number): number {
  if (!Number.isFinite(df) || df < 2) {
    throw new RangeError(
      `sampleChiSquare needs a finite df of at least 2 (shape df/2 of at least 1); got ${df}.`,
    );
  }
  const d = df / 2 - 1 / 3;
  const c = 1 / Math.sqrt(9 * d);
  for (;;) {
    // Not `nextNormal`, because the spare number that it keeps belongs to the market factors.
    const radius = normalRadius(rng.next());
    const x = radius * Math.cos(2 * Math.PI * rng.next());
    const s = 1 + c * x;
    if (s <= 0) continue;
    const v = s ** 3;
    const u = rng.next();
    if (u < 1 - 0.0331 * x ** 4) return 2 * d * v;
    if (Math.log(u) < 0.5 * x ** 2 + d * (1 - v + Math.log(v))) return 2 * d * v;
  }
}
