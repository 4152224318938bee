// Limits of stored records. Texts are counted in UTF-16 code units. An upper limit on stored
// content may be raised but never lowered, because libraries and backups contain records that were
// written under it.

export const MAX_ID_CHARS = 200;
/**
 * Imported clients and plans may have ids that are longer than `MAX_ID_CHARS`. Only some kinds of
 * records can refer to those.
 */
export const MAX_ROW_ID_CHARS = 500;
export const MAX_ACTOR_CHARS = 500;
export const MAX_ADVISOR_NAME_CHARS = 200;
export const MAX_ADVISOR_EMAIL_CHARS = 320;

/**
 * A complete export writes most records as lines of at most 2 MiB. This limit is lower, because a
 * line also contains what the library stores beside the record.
 */
export const MAX_RECORD_BYTES = 2_000_000;

// Clients, plans with their history, baselines, and imports
export const MAX_PLAN_DOC_CHARS = 2_000_000;
/** Earlier versions that are kept of each plan. */
export const PLAN_HISTORY_RETENTION = 10;
export const MAX_HISTORY_IMPORT_ENTRIES = 1_000;
export const MAX_CLIENT_NAME_CHARS = 120;
export const MAX_BASELINE_NAME_CHARS = 200;
export const MAX_BASELINE_SOURCE_PLAN_NAME_CHARS = 500;
export const MAX_BASELINE_ENGINE_VERSION_CHARS = 100;
/** The baselines that one call can import. A larger backup is imported in several calls. */
export const MAX_BASELINE_IMPORT_CHARS = 20_000_000;
export const MAX_IMPORT_ENTRIES = 2_000;

// Settings of a firm
export const MAX_FIRM_NAME_CHARS = 120;
export const MAX_FIRM_LOGO_CHARS = 700_000;
export const MAX_FIRM_COLOR_CHARS = 40;
export const MAX_FIRM_FOOTER_CHARS = 2_000;
export const MAX_FIRM_TEMPLATES = 50;
export const MAX_FIRM_TEMPLATE_FIELDS = 100;
export const MAX_FIRM_TEMPLATE_TEXT_CHARS = 200;
export const MAX_DEFAULT_VALUE_CHARS = 500;
export const BACKUP_RETENTION_MIN = 3;
export const BACKUP_RETENTION_MAX = 100;

// Client packets
export const MAX_BLOCKS = 100;
export const MAX_BLOCK_ID_CHARS = 100;
export const MAX_RECOMMENDATIONS = 50;
export const MAX_RECOMMENDATION_HEADING_CHARS = 200;
export const MAX_RECOMMENDATION_BODY_CHARS = 8_000;

// Household maps
export const MAX_HOUSEHOLD_MAP_TEXT_CHARS = 4_000;
/** Also limits the titles of actions. */
export const MAX_HOUSEHOLD_MAP_LABEL_CHARS = 200;
export const MAX_HOUSEHOLD_MAP_NODE_KEY_CHARS = 1_000;
export const MAX_HOUSEHOLD_MAP_HISTORY = 200;
export const MAX_HOUSEHOLD_MAP_BODY_CHARS = 1_900_000;
export const MAX_HOUSEHOLD_MAP_STENCILS = 32;
export const MAX_HOUSEHOLD_MAP_STENCIL_PROMPTS = 64;
export const MAX_HOUSEHOLD_MAP_STENCIL_NAME_CHARS = 120;
/** Also limits the categories of prompts. */
export const MAX_HOUSEHOLD_MAP_STENCIL_PERSONA_CHARS = 80;
export const MAX_HOUSEHOLD_MAP_STENCIL_DESCRIPTION_CHARS = 500;
/**
 * Equal to the limit of an action's title, because the follow-up of a prompt takes the label as its
 * title.
 */
export const MAX_HOUSEHOLD_MAP_STENCIL_LABEL_CHARS = MAX_HOUSEHOLD_MAP_LABEL_CHARS;
export const MAX_HOUSEHOLD_MAP_STENCIL_INSTRUCTIONS_CHARS = 500;
export const MAX_HOUSEHOLD_MAP_STENCIL_NOTE_CHARS = 2_000;

// Meeting decisions
export const MAX_MEETING_DECISION_LABEL_CHARS = 200;
export const MAX_MEETING_DECISION_TEXT_CHARS = 2_000;
export const MAX_MEETING_DECISION_PLAN_CHARS = 1_200_000;
export const MAX_MEETING_DECISION_HISTORY = 100;
export const MAX_MEETING_DECISION_IMPORT_CHARS = 20_000_000;

// Plan records
export const MAX_PLAN_RECORD_RATIONALE_CHARS = 4_000;
export const MAX_PLAN_RECORD_NOTE_CHARS = 4_000;
export const MAX_PLAN_RECORD_VERSION_CHARS = 100;
/** Each document that a record contains. */
export const MAX_PLAN_RECORD_JSON_CHARS = 10_000_000;
export const MAX_PLAN_RECORD_BODY_CHARS = 10_000_000;
/**
 * Far below `COMPLETE_EXPORT_MAX_IR_FRAME_BYTES`, into which a record has to fit with its
 * lifecycle. The value is a choice.
 */
export const MAX_PLAN_RECORD_BODY_BYTES = 7_500_000;
export const MAX_PLAN_RECORD_LIFECYCLE_CHARS = 500_000;
export const MAX_PLAN_RECORD_TOMBSTONE_CHARS = 500_000;
export const MAX_PLAN_RECORD_HISTORY = 2_000;
export const MAX_PLAN_RECORD_CHANGED_PATHS = 10_000;
export const MAX_PLAN_RECORD_PATH_CHARS = 500;
export const MAX_PLAN_RECORD_STATEMENTS = 100;
export const MAX_PLAN_RECORD_REPAIRS = 1_000;
export const MAX_PLAN_RECORD_ADVISORS = 100;
export const MAX_PLAN_RECORD_IMPORT_CHARS = 20_000_000;

// The audit ledger
export const MAX_AUDIT_LOG_IMPORT_CHARS = 20_000_000;

// Tax records
/** Each document of a checklist. Those for the example plans have up to 140,000 characters. */
export const MAX_TAX_CHECKLIST_JSON_CHARS = 1_000_000;
export const MAX_TAX_CHECKLIST_ITEMS = 200;
export const MAX_TAX_CHECKLIST_HISTORY = 100;
export const MAX_TAX_CHECKLIST_TEXT_CHARS = 2_000;
export const MAX_TAX_CHECKLIST_IMPORT_CHARS = 20_000_000;
export const MAX_CPA_MEMO_TITLE_CHARS = 300;
export const MAX_CPA_MEMO_TEXT_CHARS = 4_000;
export const MAX_CPA_MEMO_CONTACT_CHARS = 320;
export const MAX_CPA_MEMO_QUESTIONS = 50;
export const MAX_CPA_MEMO_JSON_CHARS = 1_500_000;
export const MAX_CPA_MEMO_IMPORT_CHARS = 20_000_000;
export const MAX_ROLLOVER_COVERED_MEMOS = 200;
export const MAX_ROLLOVER_DISPOSITIONS = 1_000;
export const MAX_ROLLOVER_REVIEW_JSON_CHARS = 1_000_000;
export const MAX_ROLLOVER_REVIEW_TEXT_CHARS = 4_000;
export const MAX_ROLLOVER_REVIEW_IMPORT_CHARS = 20_000_000;

// Intakes and migrations
/** Short texts, such as the name of an intake's source. */
export const MAX_INTAKE_TEXT_CHARS = 4_000;
/** Also limits the review lines of an intake that refreshes a saved plan. */
export const MAX_INTAKE_CANDIDATES = 2_000;
/** An intake from a document can have a note for each page. */
export const MAX_INTAKE_NOTES = 5_000;
export const MAX_INTAKE_ARRAYS_CHARS = 2_000_000;
/** A new intake. The difference to `MAX_RECORD_BYTES` is reserved for what its reviewer enters. */
export const MAX_NEW_INTAKE_BYTES = 1_900_000;
/** An override can contain a whole account or income. */
export const MAX_DECISION_STRING_CHARS = 50_000;
export const MAX_ISO_STAMP_CHARS = 40;
export const MAX_INTAKE_VALUE_NESTING = 32;
/**
 * The bytes of the draft times the number of candidates. Limited because the program cannot do
 * anything else while it builds the final plan.
 */
export const MAX_INTAKE_RECONSTRUCTION_WORK_BYTES = 1_000_000_000;
export const MAX_BATCH_SESSIONS = 200;
export const MAX_EXCLUSION_REASON_CHARS = 2_000;
/**
 * Candidates and notes together. Limited because a completed batch has to fit into
 * `MAX_MIGRATION_BODY_CHARS`.
 */
export const MAX_MIGRATION_BATCH_ITEMS = 3_000;
export const MAX_MIGRATION_BODY_CHARS = 1_900_000;
export const MAX_MIGRATION_REPORT_CHARS = 10_000_000;

// Fleet scans and the review queue
export const MAX_SCAN_SELECTION = 5_000;
export const MAX_SCAN_CLIENT_ID_CHARS = 500;
export const MAX_SCAN_HEADER_BODY_CHARS = 1_900_000;
export const MAX_SCAN_ENTRY_BODY_CHARS = 1_900_000;
/** The engine has eighteen detectors, and each gives one card at most. */
export const MAX_SCAN_ENTRY_CARDS = 100;
export const MIN_SCAN_PROJECTION_START_YEAR = 2_020;
export const MAX_SCAN_PROJECTION_START_YEAR = 2_200;
/**
 * The change that a card proposes can contain every account of the plan: forty large ones take
 * 25,000 characters.
 */
export const MAX_CARD_CHARS = 400_000;
export const MAX_ACTION_CHARS = 380_000;
export const MAX_CARD_TEXT_CHARS = 20_000;
export const MAX_EVIDENCE_ITEMS = 500;
export const MAX_REVIEW_QUEUE_NOTES = 200;
export const MAX_REVIEW_QUEUE_HISTORY = 1_000;
export const MAX_REVIEW_QUEUE_NOTE_CHARS = 4_000;
export const MAX_REVIEW_QUEUE_DETAIL_CHARS = 2_000;
export const MAX_REVIEW_QUEUE_ASSIGNEE_CHARS = 320;
export const MAX_REVIEW_QUEUE_BODY_CHARS = 1_900_000;
/** All encrypted items that are read for one report, together. */
export const REVIEW_QUEUE_EXPORT_SOURCE_BYTE_CAP = 50_000_000;
export const MAX_REPORT_ITEM_IDS = 10_000;
/**
 * Lower than `MAX_REPORT_ITEM_IDS`, because this report contains all notes and changes of each
 * item.
 */
export const MAX_AUDIT_REPORT_ITEM_IDS = 2_000;
export const MAX_REPORT_CONTENT_CHARS = 50_000_000;

// Annual reviews
export const MAX_ANNUAL_REVIEW_TEMPLATES = 32;
export const MAX_ANNUAL_REVIEW_CHECKS = 64;
/** The names of templates and the labels of their checks. */
export const MAX_ANNUAL_REVIEW_LABEL_CHARS = 120;
/** The description of a template and the instructions of a check. */
export const MAX_ANNUAL_REVIEW_INSTRUCTIONS_CHARS = 2_000;
export const MAX_ANNUAL_REVIEW_OWNER_CHARS = 320;
export const MAX_ANNUAL_REVIEW_TEXT_CHARS = 4_000;
/** Enough for every finding: a scan has at most 100 of them for a household. */
export const MAX_ANNUAL_REVIEW_ATTACHMENTS = 200;
export const MAX_ANNUAL_REVIEWS_OF_CLIENT = 100;
export const MAX_ANNUAL_REVIEWS = 10_000;
export const MAX_ANNUAL_REVIEW_BODY_CHARS = 1_900_000;
