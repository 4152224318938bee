import {
  type ImportConfidence,
  type ImportReviewLine,
  type IntakeDecision,
  MAX_LOCATOR_DEPTH,
  type SourceLocator,
} from './importReview.ts';

export const IMPORT_PROVENANCE_KIND = 'corvanta.import-provenance';
export const IMPORT_PROVENANCE_VERSION = 1;
/** The number is a choice. */
export const MAX_IMPORT_PROVENANCE_JSON_CHARS = 20_000_000;

export interface ImportProvenance {
  /** Entries for values that reached the draft. */
  readonly mappings: readonly ImportProvenanceEntry[];
  readonly unresolved: readonly ImportProvenanceEntry[];
}

export interface ImportProvenanceEntry extends Omit<ImportReviewLine, 'status'> {
  readonly locator: SourceLocator;
  readonly confidence: ImportConfidence;
}

export interface ImportSourceRef {
  readonly file: string;
  /** The hash of the file's bytes. Empty if it was not calculated. */
  readonly sha256: string;
  readonly bytes: number;
  readonly mapper: string;
}

export interface ImportProvenanceInput extends ImportProvenance {
  readonly planSchemaVersion: number;
  readonly engineVersion: string;
  readonly sources: readonly ImportSourceRef[];
}

export function reviewToProvenance(items: readonly ImportReviewLine[]): ImportProvenance {
  return {
    mappings: items.filter(hasLanded).map(provenanceEntry),
    unresolved: items.filter((item) => !hasLanded(item)).map(provenanceEntry),
  };
}

export const hasLanded = ({ status }: ImportReviewLine) =>
  status === 'mapped' || status === 'defaulted';

function provenanceEntry(item: ImportReviewLine): ImportProvenanceEntry {
  const { source, detail, locator = { kind: 'none', note: source }, target, decision } = item;
  return {
    source,
    detail,
    locator,
    confidence: confidenceOf(item),
    ...(hasLanded(item) && target && { target }),
    ...(decision && { decision }),
  };
}

/** The confidence that a review line states counts only if it fits the line's status. */
function confidenceOf(item: ImportReviewLine): ImportConfidence {
  if (!hasLanded(item)) return 'unmapped';
  if (item.confidence && item.confidence !== 'unmapped') return item.confidence;
  return item.status === 'mapped' ? 'exact' : 'assumed';
}

/**
 * Returns an import report as JSON text, which users can save as a file. Throws if the report is
 * invalid or its text becomes too long.
 */
export function serializeImportProvenance(
  { planSchemaVersion, engineVersion, sources, mappings, unresolved }: ImportProvenanceInput,
  now: () => Date = () => new Date(),
): string {
  if (!isCount(planSchemaVersion)) {
    throw new Error(`planSchemaVersion must be a non-negative integer (got ${planSchemaVersion})`);
  }
  const report = {
    kind: IMPORT_PROVENANCE_KIND,
    version: IMPORT_PROVENANCE_VERSION,
    exportedAtIso: now().toISOString(),
    planSchemaVersion,
    engineVersion,
    sources: sources.map(cleanSourceRef),
    mappings: mappings.map((entry) => cleanEntry(entry, sources.length, 'mappings')),
    unresolved: unresolved.map((entry) => cleanEntry(entry, sources.length, 'unresolved')),
  };
  const json = JSON.stringify(report, null, 2);
  if (json.length > MAX_IMPORT_PROVENANCE_JSON_CHARS) {
    throw new Error(
      `serialized import provenance exceeds ${MAX_IMPORT_PROVENANCE_JSON_CHARS} characters`,
    );
  }
  return json;
}

const isCount = (value: number) => Number.isInteger(value) && value >= 0;

// The functions named `clean…` copy only the members that a report may have, always in the same
// order. JSON leaves out absent ones.

function cleanSourceRef({ file, sha256, bytes, mapper }: ImportSourceRef): object {
  if (!/^([0-9a-f]{64})?$/.test(sha256)) {
    throw new Error(
      `source sha256 must be empty or lowercase 64-hex (got '${sha256.slice(0, 24)}')`,
    );
  }
  if (!isCount(bytes)) {
    throw new Error(`source bytes must be a non-negative integer (got ${bytes})`);
  }
  return { file, sha256, bytes, mapper };
}

function cleanEntry(
  { source, detail, locator, confidence, target, decision }: ImportProvenanceEntry,
  sourceCount: number,
  collection: keyof ImportProvenance,
): object {
  if ((confidence === 'unmapped') !== (collection === 'unresolved')) {
    throw new Error(`a '${confidence}' entry cannot be filed under '${collection}'`);
  }
  if (collection === 'unresolved' && target !== undefined) {
    throw new Error(`an unresolved entry cannot carry a target (got '${target}')`);
  }
  return {
    source,
    detail,
    locator: cleanLocator(locator, 0, sourceCount),
    confidence,
    target,
    decision: decision && cleanDecision(decision),
  };
}

function cleanLocator(locator: SourceLocator, depth: number, sourceCount: number): object {
  if (depth > MAX_LOCATOR_DEPTH) throw new Error(`locator nesting exceeds ${MAX_LOCATOR_DEPTH}`);
  if (locator.kind === 'derived') {
    const { kind, from, note } = locator;
    if (from.length === 0) {
      throw new Error('a derived locator must name at least one source locator');
    }
    return { kind, from: from.map((part) => cleanLocator(part, depth + 1, sourceCount)), note };
  }
  refuseUnknownSource(locator, sourceCount);
  const { sourceIndex } = locator;
  switch (locator.kind) {
    case 'csvRow': {
      const { kind, row, column } = locator;
      if (!isCount(row) || row === 0) {
        throw new Error(`csvRow locator row must be a 1-based integer (got ${row})`);
      }
      return { kind, row, column, sourceIndex };
    }
    case 'jsonPath':
      return { kind: locator.kind, path: locator.path, sourceIndex };
    case 'form1040':
      return { kind: locator.kind, line: locator.line, sourceIndex };
    case 'none':
      return { kind: locator.kind, note: locator.note, sourceIndex };
  }
}

function refuseUnknownSource(
  { kind, sourceIndex }: Exclude<SourceLocator, { readonly kind: 'derived' }>,
  sourceCount: number,
): void {
  if (kind === 'none' && sourceIndex === undefined) return;
  const index = sourceIndex ?? 0;
  if (isCount(index) && index < sourceCount) return;
  throw new Error(
    `locator sourceIndex ${index} does not name an entry in sources[] (length ${sourceCount})`,
  );
}

function cleanDecision({ state, overrideValue, decidedAtIso, note }: IntakeDecision): object {
  return state === 'overridden'
    ? { state, overrideValue, decidedAtIso, note }
    : { state, decidedAtIso, note };
}

/** Says where a value was found, for example "CSV row 3, column Balance". */
export function describeSourceLocator(locator: SourceLocator): string {
  if (locator.kind === 'derived') {
    const note = locator.note ? ` (${locator.note})` : '';
    return `derived from ${locator.from.map(describeSourceLocator).join(', ')}${note}`;
  }
  const source = locator.sourceIndex === undefined ? '' : ` (source ${locator.sourceIndex})`;
  return `${placeInSource(locator)}${source}`;
}

function placeInSource(locator: Exclude<SourceLocator, { readonly kind: 'derived' }>): string {
  switch (locator.kind) {
    case 'csvRow':
      return `CSV row ${locator.row}${locator.column ? `, column ${locator.column}` : ''}`;
    case 'jsonPath':
      return `JSON ${locator.path}`;
    case 'form1040':
      return `Form 1040 line ${locator.line}`;
    case 'none':
      return locator.note;
  }
}
