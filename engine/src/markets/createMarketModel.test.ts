/*
 * Holds the market models to fixed behaviour through the one function that creates them. The main
 * table replays four years from one seed for every model type and also checks the draw that
 * follows, so that both the figures and the number of random draws stay as they are. Further tests
 * switch off volatility to bare the constant part of a model, ask for a path without years, and go
 * through configurations that have to be refused when the model is created, before a path is asked
 * for.
 */
import { expect, test } from 'vitest';
import { createRng } from '../foundation/rng.ts';
import { createMarketModel, type MarketModelConfig } from './createMarketModel.ts';
import { HISTORICAL_YEARS } from './historicalYears.ts';

const classShocks = {
  volatilityPctByClass: { usStocks: 20, intlStocks: 22, bonds: 8, cash: 1 },
};

/**
 * Each figure may be off by less than 0.000005, because the table holds figures rounded to six
 * decimals.
 */
const closeTo = (figures: readonly number[]) => figures.map((figure) => expect.closeTo(figure, 5));

type Figures = readonly number[];

// If one of these figures changes, so does every result that was reached with a seed in its market.
// Only adding a year of history may change them.
test.each<
  [MarketModelConfig, returns: Figures, inflation: Figures, classes: Figures, next: number]
>([
  [
    {
      type: 'lognormal',
      inflationMeanPct: 2.5,
      returnVolPct: 15,
      inflationVolPct: 2,
      correlation: 0.3,
      classShocks,
    },
    [0.71866, -17.589888, -1.733325, 17.942546],
    [0.946105, 0.278296, 1.132009, 2.993612],
    [23.990723, 26.58822, -0.23058, -0.750875],
    0.2535780982580036,
  ],
  [
    { type: 'student-t', inflationMeanPct: 2.5, df: 4, correlation: -0.2, classShocks },
    [2.041083, -5.761934, -1.082065, 10.076159],
    [1.195233, 3.977422, 3.194289, 0.385678],
    [16.793598, 19.65018, 0.703306, 0.076505],
    0.3861024333164096,
  ],
  [
    { type: 'regime-switch', inflationMeanPct: 2.5, switchProb: 0.5, classShocks },
    [-8.449413, 6.108698, -11.711169, -3.388173],
    [0.198688, 3.052899, 4.008078, 3.255039],
    [-10.776346, -47.633417, 0.593658, 5.667178],
    0.12326192623004317,
  ],
  [
    { type: 'cape-conditioned', inflationMeanPct: 2.5, startingCape: 28, classShocks },
    [-0.444287, -15.384422, -2.411421, 13.118924],
    [1.220407, 1.326296, 1.444076, 2.333717],
    [22.790723, 25.38822, -1.43058, -1.950875],
    0.2535780982580036,
  ],
  [
    { type: 'garch', inflationMeanPct: 2.5, classShocks },
    [1.472872, -13.840491, -0.486011, 13.055582],
    [1.220407, 1.326296, 1.444076, 2.333717],
    [21.759304, 24.067533, 0.082537, -0.693142],
    0.2535780982580036,
  ],
  [
    { type: 'inflation-regime', baseInflationMeanPct: 2.5, highInflationProb: 0.5, classShocks },
    [0.911352, -12.004245, -29.537387, -17.832124],
    [3.557717, 8.086088, 3.446713, 4.967109],
    [-28.490718, -22.556479, -0.119898, 0.676205],
    0.2726193133275956,
  ],
  [
    { type: 'user-shock', inflationMeanPct: 2.5, shockYear: 4, classShocks },
    [0.755713, -14.184422, -1.211421, -20],
    [1.209438, 1.714434, 1.47788, 2.167435],
    [-20, -20, -12, 0],
    0.2535780982580036,
  ],
  [
    { type: 'gaussian', inflationMeanPct: 2.5, classShocks },
    [1.472872, -14.576963, -0.498818, 14.102194],
    [1.220407, 1.326296, 1.444076, 2.333717],
    [23.503657, 25.996927, 0.089153, -0.748708],
    0.2535780982580036,
  ],
  [
    { type: 'ar1', inflationMeanPct: 2.5, classShocks },
    [1.472872, -14.208745, -4.051004, 13.089443],
    [1.220407, 1.326296, 1.444076, 2.333717],
    [23.503657, 25.996927, 0.089153, -0.748708],
    0.2535780982580036,
  ],
  [
    { type: 'historical', mode: 'iid', classShocks: true },
    [22.670449, 8.126449, 3.802449, 16.922449],
    [2.54, 1.88, -2.07, 4.65],
    [19.625306, 19.625306, 12.868163, 0],
    0.08513720124028623,
  ],
  [
    { type: 'historical', mode: 'sequence', classShocks: true },
    [22.670449, 5.138449, 14.794449, 13.930449],
    [2.54, 3.32, 1.7, 1.61],
    [16.485306, 16.485306, 10.098163, 0],
    0.7727432732935995,
  ],
  [
    { type: 'historical', mode: 'block', blockLengthYears: 2, classShocks: true },
    [22.670449, 5.138449, 8.126449, -0.801551],
    [2.54, 3.32, 1.88, 3.26],
    [-1.114694, -1.114694, -0.331837, 0],
    0.21976301027461886,
  ],
  [
    { type: 'stationary', equityWeightPct: 75, meanBlockLength: 2, classShocks: true },
    [23.67352, 7.27102, 4.79352, 15.11352],
    [2.54, 3.32, -2.07, 1.45],
    [20.085306, 20.085306, 0.198163, 0],
    0.7201022456865758,
  ],
  [
    { type: 'empirical', centered: false, classShocks: true },
    [31.712, 25.964, 20.806, 1.502],
    [2.54, 4.65, 1.1, 4.43],
    [5.81, 5.81, -4.96, 0],
    0.45810421253554523,
  ],
  [
    { type: 'reversed-history', windowLengthYears: 3, classShocks: true },
    [5.138449, 22.670449, -11.459551, 5.138449],
    [3.32, 2.54, 2.67, 3.32],
    [10.825306, 10.825306, -3.391837, 0],
    0.7727432732935995,
  ],
])(
  'the seed 5 gives %j the same four years for ever',
  (config, returns, inflation, classes, next) => {
    const rng = createRng(5);
    const path = createMarketModel(config).generatePath(rng, 4);
    // Some rows also show a rule of their model. With `shockYear` 4 the fourth return is -20, so
    // path years count from 1. With `windowLengthYears` 3 the fourth year equals the first, so the
    // window starts over.
    expect(path.returnShockPct).toEqual(closeTo(returns));
    expect(path.inflationPct).toEqual(closeTo(inflation));
    // The defaults turn a path without classes into undefined figures, which fail the comparison
    // below instead of throwing here.
    const {
      usStocks = [],
      intlStocks = [],
      bonds = [],
      cash = [],
    } = path.classReturnShockPct ?? {};
    expect([usStocks[3], intlStocks[3], bonds[3], cash[3]]).toEqual(closeTo(classes));
    // Compared exactly, because it shows how many draws the path took. Six parametric rows leave
    // the same number here, so those models take equally many draws. A single extra draw would
    // move every later path made with the same generator.
    expect(rng.next()).toBe(next);
  },
);

// The second figure is the shock expected for the market and for each class. A `startingCape` of
// 20 leaves it at 0, 50 lowers it to -4 and 5 raises it to 2, which is a shift of the mean and not
// a matter of chance.
test.each<[MarketModelConfig, shockPct: number]>([
  [{ type: 'lognormal', inflationMeanPct: 2.5 }, 0],
  [{ type: 'gaussian', inflationMeanPct: 2.5 }, 0],
  [{ type: 'student-t', inflationMeanPct: 2.5, df: 2.5 }, 0],
  [{ type: 'garch', inflationMeanPct: 2.5 }, 0],
  [{ type: 'cape-conditioned', inflationMeanPct: 2.5, startingCape: 20 }, 0],
  [{ type: 'cape-conditioned', inflationMeanPct: 2.5, startingCape: 50 }, -4],
  [{ type: 'cape-conditioned', inflationMeanPct: 2.5, startingCape: 5 }, 2],
])('without volatility, %j is the same every year', (config, shockPct) => {
  const volatilityPctByClass = { usStocks: 0, intlStocks: 0, bonds: 0, cash: 0 };
  // Spread after the row's own fields, so that these zeros win over them and over the defaults of
  // a model.
  const calm = { returnVolPct: 0, inflationVolPct: 0, classShocks: { volatilityPctByClass } };
  const { returnShockPct, inflationPct, classReturnShockPct } = createMarketModel({
    ...config,
    ...calm,
  } as MarketModelConfig).generatePath(createRng(1), 40);
  // Joins the market's series with those of the four classes: 5 series of 40 years are 200
  // figures.
  const years = [returnShockPct, ...Object.values(classReturnShockPct ?? {})].flat();
  // Needed beside `every`, which is true for an empty list and would not notice missing classes.
  expect(years.length).toBe(200);
  // `===` counts -0 as 0. A negative factor times a volatility of 0 gives -0, which `toEqual`
  // would tell apart from 0.
  expect(years.every((year) => year === shockPct)).toBe(true);
  expect(inflationPct.every((year) => year === 2.5)).toBe(true);
});

test('a path has classes only where the market has them, and no years where none are asked for', () => {
  const model = createMarketModel({ type: 'regime-switch', inflationMeanPct: 2.5 });
  const rng = createRng(0);
  // `toEqual` passes over keys whose value is undefined, so the classes may be left out or
  // undefined, but not empty lists.
  expect(model.generatePath(rng, 0)).toEqual({ returnShockPct: [], inflationPct: [] });
  // Even for a path without years, the model has drawn its starting regime.
  expect(rng.next()).toBe(0.0003297457005828619);
});

// A row with two bad inputs also fixes which one is reported: GARCH refuses `omega` before it
// looks at `alpha`, and lognormal checks `returnVolPct` before `inflationVolPct`.
// `blockLengthYears` is checked even in the mode `iid`.
test.each<[Readonly<Record<string, unknown>>, message: string]>([
  [
    { type: 'student-t', df: 2 },
    'Student-t degrees of freedom must be a finite number greater than 2 (at 2 or below the variance is infinite, so no volatility can be matched); got 2.',
  ],
  [
    { type: 'garch', omega: 0, alpha: 1 },
    'GARCH omega is no longer an input: it is derived as (returnVolPct / 100)^2 * (1 - alpha - beta), so the long-run standard deviation equals returnVolPct; remove omega (got 0).',
  ],
  [
    { type: 'garch', returnVolScalePct: 12 },
    'GARCH returnVolScalePct was renamed returnVolPct, the long-run standard deviation of the return shock in percentage points; pass returnVolPct instead (got returnVolScalePct 12).',
  ],
  [
    { type: 'garch', returnVolPct: -1, alpha: -1 },
    'GARCH returnVolPct must be a finite number of at least 0; got -1.',
  ],
  [
    { type: 'garch', alpha: -0.1 },
    'GARCH alpha and beta must be finite numbers of at least 0; got alpha -0.1, beta 0.85.',
  ],
  [
    { type: 'garch', alpha: 0.25, beta: 0.75 },
    'GARCH alpha + beta must be below 1 for a finite long-run variance; got alpha 0.25 + beta 0.75 = 1.',
  ],
  [
    { type: 'user-shock', shockYear: 1.5 },
    'User-shock shockYear must be a whole number of at least 1 (a 1-based path year); got 1.5.',
  ],
  [
    { type: 'ar1', phi: -1 },
    'AR(1) phi must be a number strictly between -1 and 1 (at |phi| of 1 or more the process is not stationary); got -1.',
  ],
  [
    { type: 'regime-switch', switchProb: 1.01 },
    'Regime-switch switchProb must be a number from 0 to 1; got 1.01.',
  ],
  [
    { type: 'lognormal', correlation: Number.NaN, returnVolPct: 12 },
    'Lognormal correlation must be a number from -1 to 1; got NaN.',
  ],
  [
    { type: 'lognormal', returnVolPct: Number.POSITIVE_INFINITY, inflationVolPct: -1 },
    'Lognormal returnVolPct must be a finite number of at least 0; got Infinity.',
  ],
  [
    { type: 'historical', mode: 'iid', blockLengthYears: 0 },
    'Historical blockLengthYears must be a whole number of at least 1; got 0.',
  ],
  [
    { type: 'stationary', meanBlockLength: 1.5 },
    'Stationary bootstrap meanBlockLength must be a finite number of at least 2; got 1.5.',
  ],
  [
    { type: 'reversed-history', windowLengthYears: 999 },
    `Reversed-history windowLengthYears must be a whole number of years from 2 to ${HISTORICAL_YEARS.length} (the length of the historical series); got 999.`,
  ],
])('%j is refused', (config, message) => {
  // The valid inflation mean leaves the row's own input as the reason for the refusal. The cast is
  // needed because the rows are loose records, which can hold inputs that no model takes.
  const given = { inflationMeanPct: 2.5, ...config } as unknown as MarketModelConfig;
  // With an error as the expectation the whole message has to match, where a string would accept a
  // part of it.
  expect(() => createMarketModel(given)).toThrow(new RangeError(message));
});

test('an unknown market is refused', () => {
  // Plain objects inherit a property of this name, so a lookup by `type` in an object would find
  // something instead of refusing it.
  const config = JSON.parse('{ "type": "constructor" }');
  expect(() => createMarketModel(config)).toThrow(
    new Error('Unknown market model type: constructor'),
  );
});
