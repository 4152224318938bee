/** A figure of the law, with the tax years from which a new one applies. */
export interface ByYear<Figure> {
  /** By rising year. */
  readonly published: readonly [Publication<Figure>, ...Publication<Figure>[]];
}

export interface Publication<Figure> {
  /** The tax year from which the figure applies, until a later one takes its place. */
  readonly from: number;
  readonly figure: Figure;
  readonly source: string;
}

/** The figures of this year also apply to all years before it. */
export const FIRST_YEAR = 2026;

type Row<Figure> = readonly [figure: Figure, source: string];

/** Figures by tax year, each beside its source. Where a rule ends, its figure is null. */
export function byYear<Figure>({
  [FIRST_YEAR]: first,
  ...later
}: {
  readonly [FIRST_YEAR]: Row<Figure>;
  readonly [laterYear: number]: Row<Figure>;
}): ByYear<Figure> {
  const publication = (from: number, [figure, source]: Row<Figure>) => ({ from, figure, source });
  return {
    published: [
      publication(FIRST_YEAR, first),
      // Object keys that are whole numbers come in ascending order.
      ...Object.entries(later).map(([year, row]) => publication(Number(year), row)),
    ],
  };
}

/**
 * Derives a figure from another one in every year, so that the figure of a new year is entered only
 * once.
 */
export function following<Figure, Other>(
  { published: [first, ...later] }: ByYear<Other>,
  figureOf: (other: Other) => Figure,
): ByYear<Figure> {
  const follow = (other: Publication<Other>) => ({ ...other, figure: figureOf(other.figure) });
  return { published: [follow(first), ...later.map(follow)] };
}

export function inYear<Figure>(figures: ByYear<Figure>, year: number): Figure {
  return publicationFor(figures, year).figure;
}

export function publicationFor<Figure>(
  { published }: ByYear<Figure>,
  year: number,
): Publication<Figure> {
  return published.findLast(({ from }) => from <= year) ?? published[0];
}
