/*
 * Turns what the identification found into review lines: which tool, on what evidence, and what
 * the adviser can do by hand. `buildMigrationReview` prepares the name first, lets `linesOf` pick
 * the case that applies, and sets the source index last, on the finished lines. The identified,
 * ambiguous and contradicting cases all pass their evidence through `evidenceItems`, which gives
 * each piece its own line and place.
 */
import { groupedNumber } from '#engine/foundation/groupedNumber.ts';
import {
  MAX_MIGRATION_SOURCE_NAME_CHARS,
  MAX_MIGRATION_TEXT_CHARS,
} from '#engine/imports/importLimits.ts';
import { documentNote, type ImportReviewLine, unmappedItem } from '#engine/imports/importReview.ts';
import type {
  DocumentPage,
  DocumentTextSummary,
} from '#workers/documentText/documentTextResult.ts';
import { omittedPageItems, pageItems } from './documentPageItems.ts';
import type {
  MigrationCandidate,
  MigrationEvidence,
  MigrationIdentification,
} from './migrationIdentification.ts';
import { NO_FORMAT_MANUAL_PATH } from './migrationTools.ts';
import { printableLine } from './printableText.ts';

export interface MigrationReviewOptions {
  /** Whether the tool's own reader has taken the values from this file. */
  readonly mapped?: boolean;
  /**
   * Without them, no line says what became of the pages that were read.
   */
  readonly pages?: readonly DocumentPage[];
  /**
   * Covers what `pages` cannot show, such as unreadable pages and an early stop.
   */
  readonly summary?: DocumentTextSummary;
  /** The index of the source that the lines are about, if there are several sources. */
  readonly sourceIndex?: number;
}

/** Returns review lines about the planning tools that a file comes from or names. */
export function buildMigrationReview(
  identification: MigrationIdentification | undefined,
  rawSourceName: string,
  { sourceIndex, ...options }: MigrationReviewOptions = {},
): ImportReviewLine[] {
  if (!identification) return [];
  const name = printableLine(rawSourceName, MAX_MIGRATION_SOURCE_NAME_CHARS);
  const lines = linesOf(identification, name, options);
  // Compared with `undefined` because 0 is a valid index and must still be set.
  return sourceIndex === undefined
    ? lines
    : lines.map((line) => withSourceIndex(line, sourceIndex));
}

/**
 * The order of the cases matters. A `too-large` result has no adapter or evidence, so it must
 * leave first. A mapped file gets only its contradictions, which may be none. Whatever remains
 * gets the lines on tools before the lines on pages.
 */
function linesOf(
  identification: MigrationIdentification,
  name: string,
  { mapped = false, pages = [], summary }: MigrationReviewOptions,
): ImportReviewLine[] {
  if (identification.outcome === 'too-large') return [tooLargeItem(name, identification.chars)];
  if (mapped && isMappable(identification)) return contradictionItems(name, identification);
  return [
    ...(identification.outcome === 'ambiguous'
      ? ambiguousItems(name, identification.candidates)
      : identifiedItems(name, identification)),
    ...pageItems(name, pages),
    ...(summary ? omittedPageItems(name, summary) : []),
  ];
}

/**
 * The length is used twice, in the sentence and as the note of the place, for example “10,000,001
 * characters”.
 */
function tooLargeItem(name: string, chars: number): ImportReviewLine {
  const length = `${groupedNumber(chars)} characters`;
  return documentNote(
    `${name}: too large to inspect`,
    `This file is ${length}, past the ${groupedNumber(MAX_MIGRATION_TEXT_CHARS)} this reader will look at, so nothing about it was examined, not its structure, not its text, not which tool produced it. That is a statement about its size and nothing else. ${NO_FORMAT_MANUAL_PATH}`,
    length,
  );
}

type Identified = Extract<MigrationIdentification, { readonly outcome: 'identified' }>;

/**
 * `mapped` alone is not enough: the tool needs a reader and the evidence must include structure. A
 * file that only names ProjectionLab therefore still gets the full lines, even if `mapped` is set.
 */
function isMappable(identification: MigrationIdentification): identification is Identified {
  return (
    identification.outcome === 'identified' &&
    identification.adapter.mapper !== undefined &&
    identification.evidence.some(({ strength }) => strength === 'structure')
  );
}

/**
 * Lines for what contradicts the identified tool. There are none about the file's values, because
 * the tool's own reader adds those.
 */
function contradictionItems(name: string, { adapter, evidence }: Identified): ImportReviewLine[] {
  // Filtering comes before `evidenceItems`, so the lead lands on the first contradiction and not
  // on a piece that is left out. With no contradiction the result is empty.
  return evidenceItems(
    name,
    { adapter, evidence: evidence.filter(({ contradicts }) => contradicts) },
    `Identified as a ${adapter.displayName} export by its structure and mapped by the ${adapter.mapper} import, but the file says something else about itself, and that import never reads this field, so it is raised here.`,
  );
}

function ambiguousItems(
  name: string,
  candidates: readonly MigrationCandidate[],
): ImportReviewLine[] {
  const tools = candidates.map(({ adapter }) => adapter.displayName);
  // One note on the whole file comes first, then the evidence tool by tool, then the general
  // manual path. The limitations of the single tools are left out.
  return [
    documentNote(
      name,
      `This file names more than one planning tool (${tools.join(', ')}), so no tool was claimed for it. A comparison sheet or a transition memo looks exactly like this, and guessing between them would put a wrong label on the whole import. Every match is listed below; pick the right tool by hand if the file really is an export.`,
      `${tools.length} planning tools named in ${name}`,
    ),
    ...candidates.flatMap((candidate) =>
      evidenceItems(
        name,
        candidate,
        `${candidate.adapter.displayName} is one of the tools named in this file.`,
      ),
    ),
    insteadItem(name, NO_FORMAT_MANUAL_PATH, 'no tool was claimed for this file'),
  ];
}

function insteadItem(name: string, manualPath: string, note: string): ImportReviewLine {
  return documentNote(`${name}: what to do instead`, manualPath, note);
}

/**
 * Three mentions of eMoney give eight lines: three of evidence, four limitations and one on what
 * to do instead. ProjectionLab comes through here too if its reader has taken nothing.
 */
function identifiedItems(name: string, candidate: MigrationCandidate): ImportReviewLine[] {
  const { displayName, limitations, manualPath } = candidate.adapter;
  return [
    ...evidenceItems(
      name,
      candidate,
      `Identified as a ${displayName} file. Nothing was mapped from it.`,
    ),
    ...limitations.map((limitation) =>
      documentNote(
        `${name}: ${displayName} limitations`,
        limitation,
        `published limitation of the ${displayName} migration path`,
      ),
    ),
    insteadItem(name, manualPath, `manual path for ${displayName}`),
  ];
}

/**
 * One line for each piece of evidence, because a line names only one place in the file. The first
 * line starts with `lead`.
 */
function evidenceItems(
  name: string,
  { adapter, evidence }: MigrationCandidate,
  lead: string,
): ImportReviewLine[] {
  return evidence.map((piece, index) => {
    const body = evidenceBody(piece, adapter.displayName);
    const detail = index === 0 ? `${lead} ${body}` : body;
    return unmappedItem(`${name}: ${adapter.displayName}`, detail, piece.locator);
  });
}

const MIGRATION_EVIDENCE_CLAIM: Readonly<Record<MigrationEvidence['strength'], string>> = {
  structure:
    "the file's structure matches this tool's export format, which is a format check rather than a name match",
  name: 'the text names this tool, which is all a comparison sheet, a cover letter, or a screenshot caption would also do',
};

function evidenceBody(
  { strength, matched, contradicts }: MigrationEvidence,
  displayName: string,
): string {
  // Tested first, because a contradicting piece also has the strength `structure` and would
  // otherwise be presented as support for the tool.
  return contradicts
    ? `Against it: the file's own label says “${matched}”, which does not name ${displayName}. The identification stands on the file's structure. A shape is far harder to have by accident than a label, but this is here because you should see it.`
    : `The claim rests on this: ${MIGRATION_EVIDENCE_CLAIM[strength]}. Matched: “${matched}”. Check it. Nothing was mapped on the strength of it.`;
}

/**
 * Lines without a place, and those with a `derived` one, stay as they are. An index already on the
 * place is replaced: page 2 carries 1, and a `sourceIndex` of 4 turns that into 4.
 */
function withSourceIndex(line: ImportReviewLine, sourceIndex: number): ImportReviewLine {
  const { locator } = line;
  return !locator || locator.kind === 'derived'
    ? line
    : { ...line, locator: { ...locator, sourceIndex } };
}
