import { parseJson } from '#archive-parser/records/recordKinds.ts';
import { sumOf } from '#engine/foundation/sumOf.ts';
import {
  MAX_DOCUMENT_PAGES,
  MAX_DOCUMENT_TEXT_CHARS,
  MAX_MIGRATION_EVIDENCE_CHARS,
  MAX_MIGRATION_EVIDENCE_PER_VENDOR,
  MAX_MIGRATION_TEXT_CHARS,
  MAX_PAGE_TEXT_CHARS,
} from '#engine/imports/importLimits.ts';
import type { SourceLocator } from '#engine/imports/importReview.ts';
import { isProjectionLabExport } from '#engine/imports/projectionLabExport.ts';
import { asRecord } from '#engine/imports/projectionLabReaders.ts';
import type { DocumentPage } from '#workers/documentText/documentTextResult.ts';
import { MIGRATION_ADAPTERS, type MigrationAdapter, PROJECTION_LAB } from './migrationTools.ts';
import { excerptAround, printableLine } from './printableText.ts';

/**
 * Which other planning tools a file comes from or names. If the outcome is `too-large`, the file
 * was not examined.
 */
export type MigrationIdentification =
  | ({ readonly outcome: 'identified' } & MigrationCandidate)
  | { readonly outcome: 'ambiguous'; readonly candidates: readonly MigrationCandidate[] }
  | { readonly outcome: 'too-large'; readonly chars: number };

export interface MigrationCandidate {
  readonly adapter: MigrationAdapter;
  readonly evidence: readonly MigrationEvidence[];
}

export interface MigrationEvidence {
  /**
   * `structure`: the file is built like an export of the tool. `name`: it only names the tool, as a
   * letter about the tool would.
   */
  readonly strength: 'structure' | 'name';
  readonly matched: string;
  readonly locator: SourceLocator;
  /** Set if the file's own label does not name the tool that its structure points to. */
  readonly contradicts?: true;
}

export function identifyMigrationExport(text: string): MigrationIdentification | undefined {
  if (text.length > MAX_MIGRATION_TEXT_CHARS) return { outcome: 'too-large', chars: text.length };
  const evidence = projectionLabStructure(text);
  return evidence.length > 0
    ? { outcome: 'identified', adapter: PROJECTION_LAB, evidence }
    : identifyByName([{ text, locator: { kind: 'none', note: 'the export text' } }]);
}

/** Goes by names only, because a printed report has no structure to recognize. */
export function identifyMigrationDocument(
  pages: readonly DocumentPage[],
): MigrationIdentification | undefined {
  const lengths = pages.map(({ text }) => text.length);
  const isWithinLimits =
    pages.length <= MAX_DOCUMENT_PAGES &&
    lengths.every((length) => length <= MAX_PAGE_TEXT_CHARS) &&
    sumOf(lengths) <= MAX_DOCUMENT_TEXT_CHARS;
  return isWithinLimits
    ? identifyByName(pages.map(({ page, text }) => ({ text, locator: pageLocator(page) })))
    : undefined;
}

/**
 * The place of a page in a document. Completed migration batches take the page number from
 * `sourceIndex`.
 */
export const pageLocator = (page: number): SourceLocator => ({
  kind: 'none',
  note: `page ${page}`,
  sourceIndex: page - 1,
});

function projectionLabStructure(text: string): MigrationEvidence[] {
  const root = parseJson(text);
  if (!isProjectionLabExport(root)) return [];
  const { app, exportVersion } = asRecord(root['meta']) ?? {};
  const isNamed = typeof app === 'string' && app.search(PROJECTION_LAB.namePattern) >= 0;
  return [
    structureAt('currentFinances.accounts', 'currentFinances.accounts'),
    { ...structureAt('meta.app', app), ...(!isNamed && { contradicts: true as const }) },
    structureAt('meta.exportVersion', exportVersion),
  ].filter(({ matched }) => matched !== '');
}

function structureAt(path: string, value: unknown): MigrationEvidence {
  return {
    strength: 'structure',
    matched: printableLine(wordingOf(value), MAX_MIGRATION_EVIDENCE_CHARS),
    locator: { kind: 'jsonPath', path },
  };
}

function wordingOf(value: unknown): string {
  if (typeof value === 'string') return value;
  // Says that the value is a number, because the file may spell it differently: 2.0 is parsed to 2.
  return Number.isFinite(value) ? `${value} (a number in the file, not text)` : '';
}

function identifyByName(passages: readonly Passage[]): MigrationIdentification | undefined {
  const candidates = MIGRATION_ADAPTERS.map((adapter) => ({
    adapter,
    evidence: mentionsIn(passages, adapter),
  })).filter(({ evidence }) => evidence.length > 0);
  const [candidate, ...others] = candidates;
  if (!candidate) return undefined;
  return others.length > 0
    ? { outcome: 'ambiguous', candidates }
    : { outcome: 'identified', ...candidate };
}

interface Passage {
  readonly text: string;
  readonly locator: SourceLocator;
}

function mentionsIn(
  passages: readonly Passage[],
  { namePattern }: MigrationAdapter,
): MigrationEvidence[] {
  return passages
    .values()
    .flatMap(({ text, locator }) =>
      text.matchAll(namePattern).map(
        ({ index, 0: name }): MigrationEvidence => ({
          strength: 'name',
          matched: excerptAround(text, index, name.length),
          locator,
        }),
      ),
    )
    .take(MAX_MIGRATION_EVIDENCE_PER_VENDOR)
    .toArray();
}
