import type { Rng } from '../foundation/rng.ts';
import { historicalReplay, type ReplayConfig } from './historicalReplay.ts';
import { HISTORICAL_YEARS } from './historicalYears.ts';
import type { MarketModel } from './marketModel.ts';

const YEARS = HISTORICAL_YEARS.length;

export interface HistoricalConfig extends ReplayConfig {
  readonly type: 'historical';
  /** Single years, all of history from a random year on, or blocks of years. */
  readonly mode: 'iid' | 'sequence' | 'block';
  readonly blockLengthYears?: number;
}

export function createHistoricalModel(config: HistoricalConfig): MarketModel {
  const { mode, blockLengthYears = 5 } = config;
  if (!Number.isInteger(blockLengthYears) || blockLengthYears < 1) {
    throw new RangeError(
      `Historical blockLengthYears must be a whole number of at least 1; got ${blockLengthYears}.`,
    );
  }
  const blockLength =
    mode === 'sequence' ? Number.POSITIVE_INFINITY : mode === 'iid' ? 1 : blockLengthYears;
  return replayed(config, (rng) => {
    let position = 0;
    let left = 0;
    return () => {
      if (left === 0) {
        position = rng.nextInt(YEARS);
        left = blockLength;
      } else {
        position = yearAfter(position);
      }
      left -= 1;
      return position;
    };
  });
}

export interface StationaryConfig extends ReplayConfig {
  readonly type: 'stationary';
  /** In years. */
  readonly meanBlockLength?: number;
}

/** Replays blocks of history that have random lengths. */
export function createStationaryBootstrapModel(config: StationaryConfig): MarketModel {
  const { meanBlockLength = 5 } = config;
  if (!Number.isFinite(meanBlockLength) || meanBlockLength < 2) {
    throw new RangeError(
      `Stationary bootstrap meanBlockLength must be a finite number of at least 2; got ${meanBlockLength}.`,
    );
  }
  const drawLength = (rng: Rng) =>
    Math.max(1, Math.floor(-Math.log(1 - rng.next()) * meanBlockLength));
  return replayed(config, (rng) => {
    let next = rng.nextInt(YEARS);
    let left = drawLength(rng);
    return () => {
      if (left === 0) {
        next = rng.nextInt(YEARS);
        left = drawLength(rng);
      }
      const position = next;
      next = yearAfter(position);
      left -= 1;
      return position;
    };
  });
}

export interface EmpiricalConfig extends ReplayConfig {
  readonly type: 'empirical';
  /** False: history's whole returns come on top of those that a plan expects. */
  readonly centered?: boolean;
}

const JUMP_PROBABILITY = 0.5;

/** Each year is the next one in history or a random one, with equal chances. */
export function createEmpiricalModel(config: EmpiricalConfig): MarketModel {
  return replayed(
    config,
    (rng) => {
      let position = rng.nextInt(YEARS);
      return (yearIndex) => {
        if (yearIndex > 0) position = yearAfter(position);
        if (rng.next() < JUMP_PROBABILITY) position = rng.nextInt(YEARS);
        return position;
      };
    },
    config.centered !== false,
  );
}

export interface ReversedHistoryConfig extends ReplayConfig {
  readonly type: 'reversed-history';
  readonly windowLengthYears?: number;
}

/** A window of one year would be the same backwards. */
const MIN_REVERSED_WINDOW_YEARS = 2;

/** Plays a stretch of history from its last year to its first, again and again. */
export function createReversedHistoryModel(config: ReversedHistoryConfig): MarketModel {
  const { windowLengthYears: length = 10 } = config;
  if (!Number.isInteger(length) || length < MIN_REVERSED_WINDOW_YEARS || length > YEARS) {
    throw new RangeError(
      `Reversed-history windowLengthYears must be a whole number of years from ${MIN_REVERSED_WINDOW_YEARS} to ${YEARS} (the length of the historical series); got ${length}.`,
    );
  }
  return replayed(config, (rng) => {
    const last = rng.nextInt(YEARS - length + 1) + length - 1;
    return (yearIndex) => last - (yearIndex % length);
  });
}

/** After the last year comes the first. */
function yearAfter(position: number): number {
  return (position + 1) % YEARS;
}

/**
 * `openPath` starts a path and returns the function that chooses a historical year for each of its
 * years.
 */
function replayed(
  config: ReplayConfig,
  openPath: (rng: Rng) => (yearIndex: number) => number,
  centered = true,
): MarketModel {
  const replay = historicalReplay(config, centered);
  return {
    generatePath(rng, yearCount) {
      const chooseYear = openPath(rng);
      const positions: number[] = [];
      for (let index = 0; index < yearCount; index += 1) positions.push(chooseYear(index));
      return replay(positions);
    },
  };
}
