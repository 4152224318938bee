/*
 * Writes the review lines that tell a user what became of a document's pages. `pageItems` sorts
 * the pages that were read into four states and gives one line for each state that occurs, with
 * the page numbers joined into ranges. `omittedPageItems` works from the summary instead and
 * covers pages that failed or were never opened. Both return plain lists, which are empty when
 * there is nothing to say.
 */
import { documentNote, type ImportReviewLine } from '#engine/imports/importReview.ts';
import type {
  DocumentPage,
  DocumentTextSummary,
} from '#workers/documentText/documentTextResult.ts';

/**
 * Review lines that say what to do with the pages of a document that names another planning tool.
 */
export function pageItems(sourceName: string, pages: readonly DocumentPage[]): ImportReviewLine[] {
  // Grouping keeps the order of `pages` within each state. `listPages` relies on that order being
  // ascending.
  const numbersByState = Map.groupBy(pages, classifyPage);
  // Walks the table and not the groups, so the lines come in the table's order whichever state
  // occurs first in the document.
  return PAGE_STATES.flatMap(({ state, title, detail }) => {
    const numbers = numbersByState.get(state)?.map(({ page }) => page) ?? [];
    // A state without pages must give no line, or its sentence would name an empty list.
    if (numbers.length === 0) return [];
    const list = listPages(numbers);
    const isOne = numbers.length === 1;
    return [
      documentNote(`${sourceName}: ${title}`, detail(list, isOne), `${pagesWord(isOne)} ${list}`),
    ];
  });
}

type PageState = 'text' | 'clipped' | 'image' | 'no-marks';

function classifyPage({ text, truncated, imageOnly }: DocumentPage): PageState {
  // Has to come before the test for text: a page that was cut short usually has text too and would
  // otherwise pass as complete.
  if (truncated) return 'clipped';
  if (text !== '') return 'text';
  return imageOnly ? 'image' : 'no-marks';
}

/**
 * `detail` gets the finished page list and whether it names a single page, so that each sentence
 * can agree in number.
 */
const PAGE_STATES: readonly {
  readonly state: PageState;
  readonly title: string;
  readonly detail: (list: string, isOne: boolean) => string;
}[] = [
  {
    state: 'text',
    title: 'text carried over',
    detail: (list, isOne) =>
      `The reader got text from ${pagesWord(isOne)} ${list}, and no value on ${isOne ? 'it' : 'them'} was mapped into the plan. This report names those pages rather than carrying their text, the text itself lives in the document reader's own notes. Read the page beside the planner screen you are filling in. These are the document's own page numbers, so a page that could not be extracted is simply missing from the list rather than shifting the rest of it.`,
  },
  {
    state: 'clipped',
    title: 'text cut short',
    detail: (list, isOne) =>
      `${isOne ? 'Page' : 'Pages'} ${list} held more text than the reader kept, so what came across ${isOne ? 'stops' : 'stop'} partway. Open the original for ${isOne ? 'that page' : 'those pages'} rather than trusting what is here to be all of it.`,
  },
  {
    state: 'image',
    title: 'an image the reader cannot read',
    detail: (list, isOne) =>
      `${isOne ? 'Page' : 'Pages'} ${list} carried no text, only an image the reader cannot read, commonly a scan or a photograph of a statement, though it can also be something as small as a logo or a watermark on an otherwise empty page. Reading an image needs OCR, which Corvanta does not do. Open ${isOne ? 'it' : 'them'} in the original to see which, and type in anything that matters.`,
  },
  {
    state: 'no-marks',
    title: 'nothing the reader could read',
    detail: (list, isOne) =>
      `${isOne ? 'Page' : 'Pages'} ${list} gave up no text and no image the reader recognised. That is usually a genuinely blank page, a separator or a spacer, but the reader only looks for text and for raster images, so a page drawn as vector graphics, or one whose text was converted to outlines, looks exactly the same to it. Glance at ${isOne ? 'it' : 'them'} in the original before assuming ${isOne ? 'it holds' : 'they hold'} nothing.`,
  },
];

export const pagesWord = (isOne: boolean): string => (isOne ? 'page' : 'pages');

/** Page numbers in ascending order as text: "1–3, 7". */
function listPages(numbers: readonly number[]): string {
  const runs: number[][] = [];
  for (const number of numbers) {
    const run = runs.at(-1);
    // For 1, 2, 3, 7 the 2 and the 3 extend the run begun by 1. The 7 follows a 3 and not a 6, so
    // it begins a new run. The first number has no run to extend and also begins one.
    if (run?.at(-1) === number - 1) run.push(number);
    else runs.push([number]);
  }
  // A run shows only its ends, so two neighbours such as 4 and 5 read "4–5". Numbers out of order
  // would not be joined.
  return runs.map((run) => (run.length === 1 ? run[0] : `${run[0]}–${run.at(-1)}`)).join(', ');
}

/**
 * Review lines about pages that are missing from the intake: those that could not be read, and
 * those never opened.
 */
export function omittedPageItems(
  sourceName: string,
  { totalPages, pagesExtracted, unreadablePages, truncatedBy }: DocumentTextSummary,
): ImportReviewLine[] {
  // The two checks are independent, so a document can get both lines, with the failed pages first.
  const items: ImportReviewLine[] = [];
  if (unreadablePages.length > 0) {
    const isOne = unreadablePages.length === 1;
    const list = listFailedPages(unreadablePages);
    items.push(
      documentNote(
        `${sourceName}: could not be read`,
        `${isOne ? 'Page' : 'Pages'} ${list} could not be read at all: the reader failed on ${isOne ? 'it' : 'them'} before it could tell whether ${isOne ? 'it' : 'they'} held text, an image, or nothing. Nothing whatever is known about what ${isOne ? 'it holds' : 'they hold'}, including whether OCR would help, so open ${isOne ? 'it' : 'them'} in the original.`,
        `${pagesWord(isOne)} ${list}`,
      ),
    );
  }
  // A page on which the reader failed was still opened. With 10 pages, 6 extracted and 1 failed, 7
  // were opened and 3 were not.
  const opened = pagesExtracted + unreadablePages.length;
  const unopened = totalPages - opened;
  if (unopened > 0) {
    const isOne = unopened === 1;
    // A cause is given only for the text cap. If reading stopped for another reason, the sentence
    // does without one.
    const cause = truncatedBy.includes('document_text_cap')
      ? ', the reader having run out of its text budget partway through'
      : '';
    items.push(
      documentNote(
        `${sourceName}: reading stopped early`,
        `${opened} of ${totalPages} pages were opened${cause}. The remaining ${unopened} ${isOne ? 'page was' : 'pages were'} never looked at, so nothing from ${isOne ? 'it' : 'them'} is in this report, not even a note saying a page was unreadable. Work through the remainder by hand, or split the document and bring the rest in separately.`,
        `${opened} of ${totalPages} pages opened`,
      ),
    );
  }
  return items;
}

/**
 * Keeps the line short when a long document fails on many pages.
 */
const MAX_LISTED_PAGES = 20;

function listFailedPages(numbers: readonly number[]): string {
  // Numbers are listed singly and not as ranges. With 25 failed pages the first 20 appear,
  // followed by "… (25 pages)", so the full count is not lost.
  const listed = numbers.slice(0, MAX_LISTED_PAGES).join(', ');
  return numbers.length > MAX_LISTED_PAGES ? `${listed}, … (${numbers.length} pages)` : listed;
}
