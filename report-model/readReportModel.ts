import { isPlainRecord, type JsonRecord } from '#engine/foundation/jsonValues.ts';
import {
  type FilledBlock,
  REPORT_BLOCK_IDS,
  REPORT_BLOCKS,
  REPORT_PROVENANCE,
  type ReportBlockId,
  type ReportProvenance,
} from './reportBlocks.ts';
import {
  REPORT_MODEL_KIND,
  REPORT_MODEL_VERSION,
  type StoredReportModel,
} from './reportModelTypes.ts';

/** The same limit as for the JSON in a plan record. */
const MAX_REPORT_MODEL_JSON_CHARS = 10_000_000;

type ReadReportModel =
  { readonly ok: true; readonly model: StoredReportModel } | ReportModelRefusal;

interface ReportModelRefusal {
  readonly ok: false;
  readonly reason:
    | 'too_large'
    | 'not_json'
    | 'not_object'
    | 'wrong_kind'
    | 'missing_version'
    | 'invalid_version'
    | 'newer_version'
    | 'unsupported_version'
    | 'invalid_envelope'
    | 'invalid_block';
  readonly message: string;
}

/**
 * Reads a stored report without changing it: members that this version does not know are kept. The
 * content of a block is checked only when it is shown (`readBlock`).
 */
export function parseReportModel(json: string): ReadReportModel {
  if (json.length > MAX_REPORT_MODEL_JSON_CHARS) {
    const limit = `the ${MAX_REPORT_MODEL_JSON_CHARS} character limit`;
    return refusal('too_large', `Report model JSON exceeds ${limit}.`);
  }
  let root: unknown;
  try {
    root = JSON.parse(json);
  } catch {
    return refusal('not_json', 'Report model contains malformed JSON.');
  }
  if (!isPlainRecord(root)) return refusal('not_object', 'Report model root must be an object.');
  return (
    versionRefusal(root) ??
    envelopeRefusal(root) ?? { ok: true, model: root as unknown as StoredReportModel }
  );
}

function refusal(reason: ReportModelRefusal['reason'], message: string): ReportModelRefusal {
  return { ok: false, reason, message };
}

function versionRefusal(root: JsonRecord): ReportModelRefusal | null {
  if (root['kind'] !== REPORT_MODEL_KIND) {
    return refusal('wrong_kind', `Report model kind must be ${REPORT_MODEL_KIND}.`);
  }
  if (!Object.hasOwn(root, 'version')) {
    return refusal('missing_version', 'Report model version is required.');
  }
  const { version } = root;
  if (typeof version !== 'number' || !Number.isInteger(version)) {
    return refusal('invalid_version', 'Report model version must be an integer.');
  }
  if (version > REPORT_MODEL_VERSION) {
    return refusal(
      'newer_version',
      `Report model version ${version} is newer than this package supports; upgrade @corvanta/planner-ui.`,
    );
  }
  return version < 1
    ? refusal(
        'unsupported_version',
        `Report model version must be between 1 and ${REPORT_MODEL_VERSION}.`,
      )
    : null;
}

const isText = (value: unknown): boolean => typeof value === 'string';

/** The checks of the top-level fields except `kind` and `version`, in this order. */
const ENVELOPE: readonly (readonly [string, (value: unknown) => boolean, expected: string])[] = [
  ['planName', isText, 'a string'],
  ['generatedAtIso', isText, 'a string'],
  ['startYear', Number.isFinite, 'a finite number'],
  ['endYear', Number.isFinite, 'a finite number'],
  ['provenance', isPlainRecord, 'an object'],
  ['blocks', isPlainRecord, 'an object'],
];

function envelopeRefusal(root: JsonRecord): ReportModelRefusal | null {
  for (const [field, isValid, expected] of ENVELOPE) {
    if (!isValid(root[field])) {
      return refusal('invalid_envelope', `Report model ${field} must be ${expected}.`);
    }
  }
  const blocks = root['blocks'] as JsonRecord;
  const damaged = REPORT_BLOCK_IDS.find(
    (id) => Object.hasOwn(blocks, id) && blocks[id] !== null && !isPlainRecord(blocks[id]),
  );
  return damaged === undefined
    ? null
    : refusal('invalid_block', `Report model block ${damaged} must be an object or null.`);
}

/**
 * Reads a block of a stored report. Null if the report has no such block, or stored null for it.
 * "damaged" if the content does not match the block's schema.
 */
export function readBlock<Id extends ReportBlockId>(
  { blocks }: Pick<StoredReportModel, 'blocks'>,
  id: Id,
): FilledBlock<Id> | null | 'damaged' {
  const stored = Object.hasOwn(blocks, id) ? blocks[id] : null;
  if (stored === null || stored === undefined) return null;
  const read = REPORT_BLOCKS[id].safeParse(stored);
  return read.success ? (read.data as FilledBlock<Id>) : 'damaged';
}

/** Null if the provenance is damaged. */
export function readProvenance({
  provenance,
}: Pick<StoredReportModel, 'provenance'>): ReportProvenance | null {
  return REPORT_PROVENANCE.safeParse(provenance).data ?? null;
}
