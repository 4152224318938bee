/** Neighboring years of a schedule, given by their indexes. */
export interface YearBlock {
  readonly from: number;
  /** The block ends before this index. */
  readonly to: number;
}

/** All years, then blocks of half as many, down to single ones. */
export function yearBlocks(length: number): YearBlock[] {
  const blocks: YearBlock[] = [];
  for (let size = length; ; size = Math.ceil(size / 2)) {
    for (let from = 0; from < length; from += size) blocks.push({ from, to: from + size });
    if (size <= 1) return blocks;
  }
}

export const isInBlock = (year: number, { from, to }: YearBlock): boolean =>
  year >= from && year < to;
