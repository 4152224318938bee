import type { FoundSchedule, ScheduleSearch, YearlyAmounts } from './types/search.ts';
import { isInBlock, yearBlocks } from './yearBlocks.ts';

/** A climb begins with changes of `first` dollars. They get smaller, but not below `last`. */
export interface Steps {
  readonly first: number;
  readonly last: number;
  /** Whether there are also moves that shift an amount between neighboring years. */
  readonly isTrading: boolean;
}

/**
 * Raises or lowers blocks of years together, down to single ones, because some years gain only
 * together. A move that gains is kept at once. One that does not is tried the other way, by half as
 * much.
 */
export function climb(
  { price, settle }: ScheduleSearch,
  start: FoundSchedule,
  { first, last, isTrading }: Steps,
): FoundSchedule {
  let top = start;
  settle(top.amounts);
  let moves = directions(start.amounts.length, isTrading).map((signs) => ({ signs, step: first }));
  while (moves.length > 0) {
    for (const move of moves) {
      const amounts = movedBy(top.amounts, move.signs, move.step);
      const found = amounts && { amounts, score: price(amounts) };
      if (found && isBetter(found, top)) {
        top = found;
        settle(top.amounts);
      } else {
        move.step *= -0.5;
      }
    }
    moves = moves.filter(({ step }) => Math.abs(step) >= last);
  }
  return top;
}

/**
 * Whether a schedule gains more than a dollar. Smaller gains may come from rounding, and must not
 * recommend a conversion that brings nothing.
 */
export const isBetter = (found: FoundSchedule, top: FoundSchedule): boolean =>
  found.score > top.score + 1;

/** Which years a move raises, and which it lowers. */
type Signs = readonly number[];

function directions(length: number, isTrading: boolean): Signs[] {
  const years = Array.from({ length }, (_, year) => year);
  const ofBlocks = yearBlocks(length).map((block) =>
    years.map((year) => Number(isInBlock(year, block))),
  );
  const ofTrades = years
    .slice(1)
    .map((later) => years.map((year) => Number(year === later - 1) - Number(year === later)));
  return isTrading ? [...ofBlocks, ...ofTrades] : ofBlocks;
}

/** Null where nothing would move. */
function movedBy(amounts: YearlyAmounts, signs: Signs, step: number): YearlyAmounts | null {
  const moved = amounts.map((amount, year) =>
    Math.max(0, Math.round(amount + (signs[year] ?? 0) * step)),
  );
  return moved.some((amount, year) => amount !== amounts[year]) ? moved : null;
}
