import type { SurvivorTimingRow } from '#engine/decisions/survivorTransition.ts';
import { countOf } from '../../explain/countOf.ts';
import { partitionByContent } from './emptyTimings.ts';

interface Couple {
  readonly dies: string;
  readonly stays: string;
}

/**
 * Says whether the survivor can pay for required spending after each death in the table. Undefined
 * if the table is empty, because the card then explains why.
 */
export function survivorAnswer(
  rows: readonly SurvivorTimingRow[],
  { dies, stays }: Couple,
): string | undefined {
  const { live } = partitionByContent(rows);
  if (live.length === 0) return undefined;
  const short = live.filter(({ survivorShortfallYears }) => survivorShortfallYears > 0);
  if (short.length === 0) return `In steady markets, ${stays} can pay for what is needed`;
  const when =
    short.length === live.length && live.length > 1
      ? 'at each of these ages'
      : `if ${dies} dies at ${AGES.format(short.map(({ deathAge }) => `${deathAge}`))}`;
  const years = short.map(({ survivorShortfallYears }) => survivorShortfallYears);
  const most = Math.max(...years);
  const atMost = Math.min(...years) < most ? 'up to ' : '';
  return `${stays} runs short ${when}, for ${atMost}${countOf(most, 'year')}`;
}

const AGES = new Intl.ListFormat('en', { type: 'disjunction' });
