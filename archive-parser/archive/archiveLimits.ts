// Limits of a complete export. An archive may be malicious, so readers check its sizes before they
// allocate memory. A limit on an archive's content may be raised but never lowered, otherwise
// existing archives could not be read. A limit that a growing library can reach also belongs in
// `filledShareOf`, so that people are warned in time.

const KIB = 1024;
const MIB = 1024 * KIB;

/** The data of all entries of an archive together. */
export const COMPLETE_EXPORT_MAX_TOTAL_BYTES = 2048 * MIB;
export const COMPLETE_EXPORT_MAX_ENTRIES = 128;
/**
 * The whole file: the data of all entries, the headers before them and the directory at the end.
 */
export const COMPLETE_EXPORT_MAX_FILE_BYTES = COMPLETE_EXPORT_MAX_TOTAL_BYTES + MIB;
export const COMPLETE_EXPORT_MAX_MANIFEST_BYTES = MIB;
/**
 * The data of one component. The earlier versions of a thousand plans take about a fifth of this,
 * if each is as large as the largest example plan.
 */
export const COMPLETE_EXPORT_MAX_COMPONENT_BYTES = 1024 * MIB;
export const COMPLETE_EXPORT_MAX_JSONL_LINE_BYTES = 2 * MIB;
export const COMPLETE_EXPORT_MAX_JSON_NESTING = 64;
/** A component that is parsed as a single JSON value. */
export const COMPLETE_EXPORT_MAX_JSON_SINGLETON_BYTES = 4 * MIB;
/** Records in one component. */
export const COMPLETE_EXPORT_MAX_JSONL_RECORDS = 100_000;
export const COMPLETE_EXPORT_MAX_LOGICAL_RECORDS = 250_000;
export const COMPLETE_EXPORT_SEEK_CHUNK_BYTES = 64 * KIB;

// Limits of the parser process, and of the spool (`IR`) that it writes.
export const COMPLETE_EXPORT_PARSER_MAX_HEAP_MB = 192;
export const COMPLETE_EXPORT_PARSER_DEADLINE_MS = 180_000;
/** One record in the spool. Plan records are the largest. */
export const COMPLETE_EXPORT_MAX_IR_FRAME_BYTES = 32 * MIB;
export const COMPLETE_EXPORT_MAX_IR_METADATA_BYTES = 8 * MIB;
export const COMPLETE_EXPORT_MAX_IR_COMPONENT_BYTES = 2048 * MIB;
export const COMPLETE_EXPORT_MAX_IR_TOTAL_BYTES = 4096 * MIB;

/** The limits that are written into every manifest. */
export const COMPLETE_EXPORT_LIMITS_V1 = {
  maxTotalStoredBytes: COMPLETE_EXPORT_MAX_TOTAL_BYTES,
  maxEntries: COMPLETE_EXPORT_MAX_ENTRIES,
  maxManifestBytes: COMPLETE_EXPORT_MAX_MANIFEST_BYTES,
  maxComponentBytes: COMPLETE_EXPORT_MAX_COMPONENT_BYTES,
  maxJsonlLineBytes: COMPLETE_EXPORT_MAX_JSONL_LINE_BYTES,
  maxJsonNesting: COMPLETE_EXPORT_MAX_JSON_NESTING,
};
