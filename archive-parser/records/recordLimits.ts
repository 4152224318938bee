// What stored records may hold. Texts are counted in UTF-16 code units. A limit may be raised, never
// lowered: records that were written under it are in libraries and backups.

export const MAX_ID_CHARS = 200;
export const MAX_ACTOR_CHARS = 500;
export const MAX_ADVISOR_NAME_CHARS = 200;
export const MAX_ADVISOR_EMAIL_CHARS = 320;

/** A complete export writes each record as one line of at most 2 MiB, of which this leaves the rest. */
export const MAX_RECORD_BYTES = 2_000_000;

// Plans, their history and baselines
export const MAX_PLAN_DOC_CHARS = 2_000_000;
/** Earlier versions that are kept of each plan. */
export const PLAN_HISTORY_RETENTION = 10;
export const MAX_HISTORY_IMPORT_ENTRIES = 1_000;
export const MAX_CLIENT_NAME_CHARS = 120;
export const MAX_BASELINE_NAME_CHARS = 200;
export const MAX_BASELINE_SOURCE_PLAN_NAME_CHARS = 500;
export const MAX_BASELINE_ENGINE_VERSION_CHARS = 100;
/** Of one import. Whoever has more sends it in parts. */
export const MAX_BASELINE_IMPORT_CHARS = 20_000_000;
export const MAX_IMPORT_ENTRIES = 2_000;

// Household maps
export const MAX_HOUSEHOLD_MAP_TEXT_CHARS = 4_000;
/** Titles of actions too, which are made from the labels of a firm's own prompts. */
export const MAX_HOUSEHOLD_MAP_LABEL_CHARS = 200;
export const MAX_HOUSEHOLD_MAP_NODE_KEY_CHARS = 1_000;
export const MAX_HOUSEHOLD_MAP_HISTORY = 200;
export const MAX_HOUSEHOLD_MAP_BODY_CHARS = 1_900_000;
