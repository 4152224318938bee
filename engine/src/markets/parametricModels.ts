/*
 * Builds market models whose years come from formulas instead of recorded history. Each factory
 * fills in defaults and checks volatilities at once, so a bad one fails before any path is drawn.
 * It then gives `yearByYear` a function that opens a path; what one year hands to the next, such
 * as a shock, a variance or a regime, lives in that closure and is not shared between paths. The
 * standard normal `market` usually ties together a year's return, inflation and asset classes. The
 * order of draws decides which market a seed stands for.
 */
import { sampleChiSquare } from '../foundation/rng.ts';
import {
  additiveShockPct,
  type ClassShockConfig,
  meanPreservingLognormalShockPct,
  type ShockTransform,
} from './classShocks.ts';
import {
  INFLATION_VOLATILITY_PCT,
  type InflationConfig,
  inflationAround,
  inflationVolatility,
  requireInRange,
  returnInflationCorrelation,
  returnVolatility,
  volatilityInput,
} from './marketInputs.ts';
import type { MarketModel } from './marketModel.ts';
import { yearByYear } from './yearByYear.ts';

interface CommonConfig extends InflationConfig {
  /**
   * The standard deviation of a year's return. For `ar1`, that of the shock which a year adds. For
   * lognormal returns, that of their logarithm, times 100.
   */
  readonly returnVolPct?: number;
  /** The correlation between the market's returns and inflation. */
  readonly correlation?: number;
  /** Absent where no account models asset classes. */
  readonly classShocks?: ClassShockConfig;
}

export interface LognormalConfig extends CommonConfig {
  readonly type: 'lognormal';
}

export function createLognormalModel(config: LognormalConfig): MarketModel {
  return lognormalMarket('Lognormal', config, 0);
}

/**
 * `shiftPct` is in percentage points and is added after the lognormal shock. As the same function
 * is handed on as `classShockPct`, the shift reaches the asset classes as well as the single
 * return.
 */
function lognormalMarket(label: string, config: CommonConfig, shiftPct: number): MarketModel {
  const sigma = returnVolatility(`${label} returnVolPct`, config.returnVolPct) / 100;
  const inflationPct = inflationOf(label, config);
  const shockPct = (factor: number, volatility: number) =>
    meanPreservingLognormalShockPct(factor, volatility) + shiftPct;
  return yearByYear(config.classShocks, (rng) => () => {
    // Drawn before inflation's own normal below. Swapping the two would change the market of every
    // seed.
    const market = rng.nextNormal();
    return {
      returnShockPct: shockPct(market, sigma),
      inflationPct: inflationPct(market, rng.nextNormal()),
      market,
      classShockPct: shockPct,
    };
  });
}

export interface CapeConditionedConfig extends CommonConfig {
  readonly type: 'cape-conditioned';
  /**
   * The price of stocks today, divided by their average yearly earnings over the last ten years.
   */
  readonly startingCape?: number;
  /**
   * By how many percentage points each point of `startingCape` above 20 lowers returns, and each
   * point below 20 raises them. Together, they lower returns by at most 4 percentage points and
   * raise them by at most 2.
   */
  readonly capeSensitivity?: number;
}

const USUAL_CAPE = 20;

export function createCapeConditionedModel(config: CapeConditionedConfig): MarketModel {
  const { startingCape = 25, capeSensitivity = 0.15 } = config;
  // With the defaults this is (20 - 25) * 0.15 = -0.75 points a year. A CAPE of 50 would give
  // -4.5, which the limits below cut to -4.
  const shiftPct = (USUAL_CAPE - startingCape) * capeSensitivity;
  return lognormalMarket('CAPE-conditioned', config, Math.min(2, Math.max(-4, shiftPct)));
}

export interface GaussianConfig extends CommonConfig {
  readonly type: 'gaussian';
}

/**
 * Draws the same numbers in the same order as the lognormal model. Without asset classes, one seed
 * therefore gives both models the same inflation, and only the way the factor becomes a return
 * differs.
 */
export function createGaussianModel(config: GaussianConfig): MarketModel {
  const sigma = returnVolatility('Gaussian returnVolPct', config.returnVolPct) / 100;
  const inflationPct = inflationOf('Gaussian', config);
  return yearByYear(config.classShocks, (rng) => () => {
    const market = rng.nextNormal();
    return {
      returnShockPct: additiveShockPct(market, sigma),
      inflationPct: inflationPct(market, rng.nextNormal()),
      market,
      classShockPct: additiveShockPct,
    };
  });
}

export interface StudentTConfig extends CommonConfig {
  readonly type: 'student-t';
  /** Degrees of freedom: the fewer there are, the more often a year is extreme. */
  readonly df?: number;
}

export function createStudentTModel(config: StudentTConfig): MarketModel {
  const { df = 5 } = config;
  if (!Number.isFinite(df) || df <= 2) {
    throw new RangeError(
      `Student-t degrees of freedom must be a finite number greater than 2 (at 2 or below the variance is infinite, so no volatility can be matched); got ${df}.`,
    );
  }
  const sigma = returnVolatility('Student-t returnVolPct', config.returnVolPct) / 100;
  const inflationPct = inflationOf('Student-t', config);
  return yearByYear(config.classShocks, (rng) => () => {
    const market = rng.nextNormal();
    // A normal divided by sqrt(chi-square / df) is Student-t with variance df / (df - 2). Scaling
    // that back to variance 1 cancels df and leaves this factor, so `returnVolPct` keeps its
    // meaning. With df 5, a chi-square of 5 gives 0.77 and one of 1 gives 1.73.
    const stretch = Math.sqrt((df - 2) / sampleChiSquare(rng, df));
    const stretched = stretch * market;
    // `market` goes out unstretched because `classScale` carries the stretch to the classes;
    // passing `stretched` as well would apply it twice.
    return {
      returnShockPct: additiveShockPct(stretched, sigma),
      inflationPct: inflationPct(stretched, rng.nextNormal()),
      market,
      classShockPct: additiveShockPct,
      classScale: stretch,
    };
  });
}

export interface Ar1Config extends CommonConfig {
  readonly type: 'ar1';
  /** The part of a year's shock that the next year still feels. */
  readonly phi?: number;
}

export function createAR1Model(config: Ar1Config): MarketModel {
  const { phi = 0.25 } = config;
  // Written as a negation so that NaN is refused too.
  if (!(phi > -1 && phi < 1)) {
    throw new RangeError(
      `AR(1) phi must be a number strictly between -1 and 1 (at |phi| of 1 or more the process is not stationary); got ${phi}.`,
    );
  }
  const sigma = returnVolatility('AR(1) returnVolPct', config.returnVolPct) / 100;
  const inflationPct = inflationOf('AR(1)', config);
  return yearByYear(config.classShocks, (rng) => {
    // No shock precedes the first year, so its standard deviation is just sigma. Later years
    // approach sigma / sqrt(1 - phi^2): with the defaults, 12 grows to about 12.4 points.
    let shock = 0;
    return () => {
      const market = rng.nextNormal();
      // With the defaults, a factor of -1 gives -12 points; a factor of 0 in the next year still
      // gives -3. Inflation and the asset classes see only the new factor, not this carried part.
      shock = phi * shock + sigma * market;
      return {
        returnShockPct: shock * 100,
        inflationPct: inflationPct(market, rng.nextNormal()),
        market,
        classShockPct: additiveShockPct,
      };
    };
  });
}

export interface GarchConfig extends CommonConfig {
  readonly type: 'garch';
  /** The part of a year's squared shock that is added to the variance of the next year. */
  readonly alpha?: number;
  /** The part of a year's variance that the next year keeps. */
  readonly beta?: number;
  /** Former inputs. A configuration that still has them is refused. */
  readonly omega?: never;
  readonly returnVolScalePct?: never;
}

export function createGarchModel(config: GarchConfig): MarketModel {
  refusePastInputs(config);
  const usual = returnVolatility('GARCH returnVolPct', config.returnVolPct) / 100;
  const { alpha, beta } = garchWeights(config);
  const usualVariance = usual ** 2;
  // Chosen so that the variance averages `usualVariance` in the long run. With the defaults:
  // 0.0144 * 0.05 = 0.00072.
  const omega = usualVariance * (1 - alpha - beta);
  const inflationPct = inflationOf('GARCH', config);
  return yearByYear(config.classShocks, (rng) => {
    let variance = usualVariance;
    return () => {
      const market = rng.nextNormal();
      const sigma = Math.sqrt(variance);
      const shock = sigma * market;
      // This is next year's variance, so `sigma` has to be read before it. With the defaults, a
      // first factor of -2 gives a shock of -0.24 and a variance of 0.00072 + 0.00576 + 0.01224 =
      // 0.01872, a sigma of about 13.7%.
      variance = omega + alpha * shock ** 2 + beta * variance;
      // Classes swing wider or narrower in the same ratio as the portfolio. At a volatility of 0
      // that ratio would be 0 / 0, hence the fixed 1.
      return {
        returnShockPct: shock * 100,
        inflationPct: inflationPct(market, rng.nextNormal()),
        market,
        classShockPct: additiveShockPct,
        classScale: usual === 0 ? 1 : sigma / usual,
      };
    };
  });
}

/**
 * The type `never` stops only typed callers; these checks also catch configurations that arrive as
 * plain data.
 */
function refusePastInputs({ omega, returnVolScalePct }: GarchConfig): void {
  if (omega !== undefined) {
    throw new RangeError(
      `GARCH omega is no longer an input: it is derived as (returnVolPct / 100)^2 * (1 - alpha - beta), so the long-run standard deviation equals returnVolPct; remove omega (got ${omega}).`,
    );
  }
  if (returnVolScalePct !== undefined) {
    throw new RangeError(
      `GARCH returnVolScalePct was renamed returnVolPct, the long-run standard deviation of the return shock in percentage points; pass returnVolPct instead (got returnVolScalePct ${returnVolScalePct}).`,
    );
  }
}

function garchWeights({ alpha = 0.1, beta = 0.85 }: GarchConfig) {
  // Has to precede the check of the sum: a NaN sum is not >= 1 and would slip through there.
  if (![alpha, beta].every((weight) => Number.isFinite(weight) && weight >= 0)) {
    throw new RangeError(
      `GARCH alpha and beta must be finite numbers of at least 0; got alpha ${alpha}, beta ${beta}.`,
    );
  }
  if (alpha + beta >= 1) {
    throw new RangeError(
      `GARCH alpha + beta must be below 1 for a finite long-run variance; got alpha ${alpha} + beta ${beta} = ${alpha + beta}.`,
    );
  }
  return { alpha, beta };
}

export interface RegimeSwitchConfig extends InflationConfig {
  readonly type: 'regime-switch';
  readonly bullMeanPct?: number;
  readonly bearMeanPct?: number;
  readonly bullVolPct?: number;
  readonly bearVolPct?: number;
  /** The chance that the regime changes at the start of a year. */
  readonly switchProb?: number;
  readonly classShocks?: ClassShockConfig;
}

export function createRegimeSwitchModel(config: RegimeSwitchConfig): MarketModel {
  // Both regimes are equally likely in any year, as the start is even and the switch chance is the
  // same both ways. The default means of 4 and -4 thus cancel out on average.
  const { bullMeanPct = 4, bearMeanPct = -4, switchProb = 0.05, inflationMeanPct } = config;
  const bull = regime(
    bullMeanPct,
    volatilityInput('Regime-switch bullVolPct', config.bullVolPct, 10),
  );
  const bear = regime(
    bearMeanPct,
    volatilityInput('Regime-switch bearVolPct', config.bearVolPct, 20),
  );
  requireInRange('Regime-switch switchProb', switchProb, 0, 1);
  const inflationVolPct = inflationVolatility('Regime-switch', config);
  const inflationPct = inflationAround(inflationMeanPct, inflationVolPct, 0.3);
  return yearByYear(config.classShocks, (rng) => {
    let current = rng.next() > 0.5 ? bull : bear;
    return () => {
      // Runs in the first year too, so a path can leave its starting regime at once. The
      // comparison is by identity, which works because `bull` and `bear` are made once per model.
      if (rng.next() < switchProb) current = current === bull ? bear : bull;
      const market = rng.nextNormal();
      return {
        returnShockPct: current.shockPct(market, current.sigma),
        inflationPct: inflationPct(market, rng.nextNormal()),
        market,
        classShockPct: current.shockPct,
      };
    };
  });
}

/** The regime's mean moves every asset class, even cash. */
function regime(meanPct: number, volatilityPct: number) {
  const mean = meanPct / 100;
  return {
    sigma: volatilityPct / 100,
    // `sigma` is a parameter so that a class can bring its own volatility while sharing the
    // regime's mean. For the default bear regime, a factor of 1 gives (-0.04 + 0.2) * 100 = 16
    // points.
    shockPct: (factor: number, sigma: number) => (mean + sigma * factor) * 100,
  };
}

export interface InflationRegimeConfig {
  readonly type: 'inflation-regime';
  readonly baseInflationMeanPct: number;
  /** In percent, like `baseInflationMeanPct`. */
  readonly highInflationMean?: number;
  /** The chance that high inflation begins in a year. */
  readonly highInflationProb?: number;
  readonly returnVolPct?: number;
  readonly correlation?: number;
  readonly classShocks?: ClassShockConfig;
}

/**
 * A yearly chance, so a spell of high inflation lasts 1 / 0.7, or about 1.4 years, on average.
 */
const HIGH_INFLATION_ENDS = 0.7;

export function createInflationRegimeModel(config: InflationRegimeConfig): MarketModel {
  const { highInflationMean = 8, highInflationProb = 0.08, baseInflationMeanPct } = config;
  requireInRange('Inflation-regime highInflationProb', highInflationProb, 0, 1);
  const sigma = returnVolatility('Inflation-regime returnVolPct', config.returnVolPct) / 100;
  const correlation = returnInflationCorrelation('Inflation-regime', config.correlation);
  const usualPct = inflationAround(baseInflationMeanPct, INFLATION_VOLATILITY_PCT, correlation);
  const highPct = inflationAround(highInflationMean, INFLATION_VOLATILITY_PCT, correlation);
  return yearByYear(config.classShocks, (rng) => {
    let high = false;
    return () => {
      // One draw serves both directions, so each year uses up the same count of numbers here. The
      // first year can already be high.
      if (rng.next() < (high ? HIGH_INFLATION_ENDS : highInflationProb)) high = !high;
      const market = rng.nextNormal();
      const own = rng.nextNormal();
      return {
        returnShockPct: meanPreservingLognormalShockPct(market, sigma),
        inflationPct: high ? highPct(market, own) : usualPct(market, own),
        market,
        classShockPct: meanPreservingLognormalShockPct,
      };
    };
  });
}

export interface UserShockConfig {
  readonly type: 'user-shock';
  readonly inflationMeanPct: number;
  /** 1 for the first year of the path. */
  readonly shockYear?: number;
  readonly shockPct?: number;
  /** Like `returnVolPct` of `LognormalConfig`, for all years but `shockYear`. */
  readonly baseReturnVolPct?: number;
  readonly classShocks?: ClassShockConfig;
}

export function createUserShockModel(config: UserShockConfig): MarketModel {
  const { shockYear = 1, shockPct = -20, inflationMeanPct } = config;
  if (!Number.isInteger(shockYear) || shockYear < 1) {
    throw new RangeError(
      `User-shock shockYear must be a whole number of at least 1 (a 1-based path year); got ${shockYear}.`,
    );
  }
  const sigma = returnVolatility('User-shock baseReturnVolPct', config.baseReturnVolPct) / 100;
  const usualInflationPct = inflationAround(inflationMeanPct, INFLATION_VOLATILITY_PCT, -0.2);
  // In the shock year, inflation spreads twice as widely as usual and ignores the market factor.
  const shockInflationPct = inflationAround(inflationMeanPct, 3, 0);
  const classShocksPct = {
    usStocks: shockPct,
    intlStocks: shockPct,
    bonds: 0.6 * shockPct,
    cash: 0,
  };
  // Ignores factor and volatility: a class gets its fixed figure, by default -20 for stocks and
  // -12 for bonds.
  const shockOfClass: ShockTransform = (_factor, _sigma, id) => classShocksPct[id];
  return yearByYear(config.classShocks, (rng) => (yearIndex) => {
    // Both normals are drawn even in the shock year, where the return needs none, so that moving
    // `shockYear` leaves the draws of other years in place.
    const market = rng.nextNormal();
    const own = rng.nextNormal();
    // `yearIndex` starts at 0, `shockYear` at 1. If `shockYear` lies beyond the path's end, no
    // shock occurs.
    return yearIndex + 1 === shockYear
      ? {
          returnShockPct: shockPct,
          inflationPct: shockInflationPct(market, own),
          market,
          classShockPct: shockOfClass,
        }
      : {
          returnShockPct: meanPreservingLognormalShockPct(market, sigma),
          inflationPct: usualInflationPct(market, own),
          market,
          classShockPct: meanPreservingLognormalShockPct,
        };
  });
}

/**
 * Called while a model is being built, so that bad inflation inputs throw then, with the model's
 * label in the message.
 */
function inflationOf(label: string, config: CommonConfig) {
  const volatilityPct = inflationVolatility(label, config);
  const correlation = returnInflationCorrelation(label, config.correlation);
  return inflationAround(config.inflationMeanPct, volatilityPct, correlation);
}
