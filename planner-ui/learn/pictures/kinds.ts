/**
 * A picture for an article: the HTML from which `scripts/articlePictures.ts` draws it, and the text
 * for screen readers.
 */
export interface Picture {
  readonly html: string;
  readonly alt: string;
}

/** A text, which may be marked as good or bad news for the reader. */
type Words = string | { readonly tone: 'good' | 'bad'; readonly words: string };

export const good = (words: string): Words => ({ tone: 'good', words });
export const bad = (words: string): Words => ({ tone: 'bad', words });

/** A row of a picture with its boxes. The name may be empty if there is only one row. */
type Row<Entry = Words> = readonly [name: string, ...entries: Entry[]];

/** Compares ways to do something, each as a row of steps. */
export function ways(title: string, ...rows: readonly Row[]): Picture {
  return picture(
    'ways',
    title,
    rows.map(([name, ...steps]) => ({
      html: named(name, steps.map(boxed)),
      alt: said(name, steps),
    })),
  );
}

/** Answers the same questions for several things, as a table. */
export function answers(
  title: string,
  questions: readonly string[],
  ...rows: readonly Row[]
): Picture {
  const heads = { html: named(' ', questions.map(escaped)), alt: '' };
  const answered = rows.map(([name, ...cells]) => ({
    html: named(name, cells.map(boxed)),
    alt: said(
      name,
      cells.map((cell, index) => `${questions[index]} ${wordsOf(cell)}`),
    ),
  }));
  return picture('answers', title, [heads, ...answered]);
}

/** Lists that face each other, such as advantages and disadvantages. */
export function sides(
  title: string,
  ...lists: readonly (readonly [name: Words, ...items: string[]])[]
): Picture {
  return picture(
    'sides',
    title,
    lists.map(([name, ...items]) => ({
      html: box(name, '', named(wordsOf(name), items.map(escaped))),
      alt: said(wordsOf(name), items),
    })),
  );
}

/** Compares wholes and their parts. All sizes are in the same unit. */
export function parts(
  title: string,
  ...wholes: readonly Row<readonly [size: number, words: Words]>[]
): Picture {
  const sizes = wholes.map(([, ...pieces]) => pieces.reduce((sum, [size]) => sum + size, 0));
  const largest = Math.max(...sizes);
  return picture(
    'parts',
    title,
    wholes.map(([name, ...pieces]) => ({
      html: named(
        name,
        pieces.map(([size, words]) => box(words, `width:${percent(size / largest)}`)),
      ),
      alt: said(
        name,
        pieces.map(([, words]) => words),
      ),
    })),
  );
}

/** Compares amounts as vertical bars. */
export function bars(
  title: string,
  ...amounts: readonly (readonly [name: string, size: number, words: Words])[]
): Picture {
  const highest = Math.max(...amounts.map(([, size]) => size));
  // Leaves room for the words above the highest bar.
  const height = (size: number) => percent((0.84 * size) / highest);
  return picture(
    'bars',
    title,
    amounts.map(([name, size, words]) => ({
      html: `<div>${escaped(wordsOf(words))}${box(words, `height:${height(size)}`, '')}</div>${escaped(name)}`,
      alt: said(name, [words]),
    })),
  );
}

interface Years {
  readonly from: number;
  readonly to: number;
  /** The texts of the axis below the rows, by age. */
  readonly marks: Readonly<Record<number, string>>;
}

/** Shows for each row what applies until which age. */
export function ages(
  title: string,
  { from, to, marks }: Years,
  ...rows: readonly Row<readonly [until: number, words: Words]>[]
): Picture {
  const share = (years: number) => percent(years / (to - from));
  const lives = rows.map(([name, ...spans]) => ({
    html: named(
      name,
      spans.map(([until, words], index) =>
        box(words, `width:${share(until - (spans[index - 1]?.[0] ?? from))}`),
      ),
    ),
    alt: said(name, [
      spans
        .map(([until, words]) => wordsOf(words) + (marks[until] ? ` until ${marks[until]}` : ''))
        .join(', then '),
    ]),
  }));
  const axis = Object.entries(marks).map(
    ([age, mark]) => `<i style="left:${share(Number(age) - from)}">${escaped(mark)}</i>`,
  );
  return picture('ages', title, [...lives, { html: named(' ', axis), alt: '' }]);
}

function picture(kind: string, title: string, lines: readonly Picture[]): Picture {
  const items = lines.map(({ html }) => `<li>${html}</li>`).join('');
  const sentences = [title, ...lines.map(({ alt }) => alt)].filter(Boolean);
  return {
    html: `<h2>${escaped(title)}</h2><ul class="${kind}">${items}</ul>`,
    alt: sentences.map(sentenceOf).join(' '),
  };
}

/**
 * Makes a sentence of the words: adds a capital letter and, unless they end with a question mark or
 * an ellipsis, a period.
 */
function sentenceOf(words: string): string {
  return words.charAt(0).toUpperCase() + words.slice(1).replace(/[^?…]$/, '$&.');
}

function said(name: string, entries: readonly Words[]): string {
  return [name, entries.map(wordsOf).join(', ')].filter(Boolean).join(': ');
}

/**
 * A list of items after its `name`. If `name` is a space, its place stays blank. If it is empty, no
 * place is left for it.
 */
function named(name: string, items: readonly string[]): string {
  const list = items.map((item) => `<li>${item}</li>`).join('');
  return `${name && `<h3>${escaped(name)}</h3>`}<ol>${list}</ol>`;
}

function boxed(words: Words): string {
  return box(words, '');
}

function box(words: Words, style: string, inner = `<span>${escaped(wordsOf(words))}</span>`) {
  const tone = typeof words === 'string' ? '' : words.tone;
  return `<div class="words ${tone}" style="${style}">${inner}</div>`;
}

function wordsOf(words: Words): string {
  return typeof words === 'string' ? words : words.words;
}

function percent(share: number): string {
  return `${share * 100}%`;
}

function escaped(words: string): string {
  return words.replaceAll('&', '&amp;').replaceAll('<', '&lt;');
}
