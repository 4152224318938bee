// What a complete export may hold. Whoever made a file may be an enemy, so every reader asks these
// before it takes memory. A limit may be raised, never lowered: archives were written under it. One
// that a library can grow into is also reckoned with in `filledShare.ts`, which warns people ahead.

const KIB = 1024;
const MIB = 1024 * KIB;

/** Of all entries of an archive together. */
export const COMPLETE_EXPORT_MAX_TOTAL_BYTES = 2048 * MIB;
export const COMPLETE_EXPORT_MAX_ENTRIES = 128;
/** With what stands between the entries and behind them. */
export const COMPLETE_EXPORT_MAX_FILE_BYTES = COMPLETE_EXPORT_MAX_TOTAL_BYTES + MIB;
export const COMPLETE_EXPORT_MAX_MANIFEST_BYTES = MIB;
/** The earlier versions of a thousand plans take a third of it. */
export const COMPLETE_EXPORT_MAX_COMPONENT_BYTES = 1024 * MIB;
export const COMPLETE_EXPORT_MAX_JSONL_LINE_BYTES = 2 * MIB;
export const COMPLETE_EXPORT_MAX_JSON_NESTING = 64;
/** Of a component that is read whole. */
export const COMPLETE_EXPORT_MAX_JSON_SINGLETON_BYTES = 4 * MIB;
/** Of one component. */
export const COMPLETE_EXPORT_MAX_JSONL_RECORDS = 100_000;
export const COMPLETE_EXPORT_MAX_LOGICAL_RECORDS = 250_000;
export const COMPLETE_EXPORT_SEEK_CHUNK_BYTES = 64 * KIB;

// The parser process and what it hands over
export const COMPLETE_EXPORT_PARSER_MAX_HEAP_MB = 192;
export const COMPLETE_EXPORT_PARSER_DEADLINE_MS = 180_000;
/** A plan record stands in a frame of its own. */
export const COMPLETE_EXPORT_MAX_IR_FRAME_BYTES = 32 * MIB;
export const COMPLETE_EXPORT_MAX_IR_METADATA_BYTES = 8 * MIB;
export const COMPLETE_EXPORT_MAX_IR_COMPONENT_BYTES = 2048 * MIB;
export const COMPLETE_EXPORT_MAX_IR_TOTAL_BYTES = 4096 * MIB;

/** The limits that every manifest names. */
export const COMPLETE_EXPORT_LIMITS_V1 = {
  maxTotalStoredBytes: COMPLETE_EXPORT_MAX_TOTAL_BYTES,
  maxEntries: COMPLETE_EXPORT_MAX_ENTRIES,
  maxManifestBytes: COMPLETE_EXPORT_MAX_MANIFEST_BYTES,
  maxComponentBytes: COMPLETE_EXPORT_MAX_COMPONENT_BYTES,
  maxJsonlLineBytes: COMPLETE_EXPORT_MAX_JSONL_LINE_BYTES,
  maxJsonNesting: COMPLETE_EXPORT_MAX_JSON_NESTING,
};
