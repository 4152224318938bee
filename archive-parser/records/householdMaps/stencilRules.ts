/*
 * Validates stencils in two ways. The sanitizing functions take input for a stencil, tidy its
 * texts and return a new object or null, while the `is...` checks accept stored data only as it
 * stands and change nothing. Both refuse unknown members and duplicate prompt ids, and one bad
 * prompt refuses the whole stencil. The name, persona and prompt list checks are exported because
 * a stencil run holds copies of those values and validates them by the same rules.
 */
import { isPlainRecord, type JsonRecord } from '#engine/foundation/jsonValues.ts';
import {
  areDistinct,
  cleanList,
  cleanOptionalText,
  cleanRequiredText,
  hasExactKeys,
  isCleanText,
  isInstant,
  isRecordId,
  isRevision,
} from '../recordKinds.ts';
import {
  MAX_HOUSEHOLD_MAP_STENCIL_DESCRIPTION_CHARS,
  MAX_HOUSEHOLD_MAP_STENCIL_INSTRUCTIONS_CHARS,
  MAX_HOUSEHOLD_MAP_STENCIL_LABEL_CHARS,
  MAX_HOUSEHOLD_MAP_STENCIL_NAME_CHARS,
  MAX_HOUSEHOLD_MAP_STENCIL_PERSONA_CHARS,
  MAX_HOUSEHOLD_MAP_STENCIL_PROMPTS,
  MAX_HOUSEHOLD_MAP_STENCILS,
} from '../recordLimits.ts';

/**
 * A list of questions for one kind of household. The answers of a household are in a
 * `HouseholdMapStencilRun`.
 */
export interface HouseholdMapStencil {
  readonly id: string;
  readonly name: string;
  readonly persona: string;
  readonly description: string;
  readonly revision: number;
  readonly updatedAtIso: string;
  /**
   * Valid stencils have at least one prompt, and no two prompts share an id.
   */
  readonly prompts: readonly HouseholdMapPrompt[];
}

export interface HouseholdMapPrompt {
  /**
   * A run records its answers under this id, so it has to stay the same when the wording changes.
   */
  readonly id: string;
  /** The question. */
  readonly label: string;
  readonly instructions: string;
  /** The topic of the question, such as "Debt". */
  readonly category: string;
}

/**
 * Id, revision and time are not part of the input. `sanitizeHouseholdMapStencilInput` refuses an
 * input that contains them instead of ignoring them.
 */
export interface HouseholdMapStencilInput
  extends Pick<HouseholdMapStencil, 'name' | 'persona' | 'description'> {
  readonly prompts: readonly HouseholdMapPromptInput[];
}

/** A new prompt has no id yet. */
type HouseholdMapPromptInput = Omit<HouseholdMapPrompt, 'id'> & { readonly id?: string };

/**
 * `isHouseholdMapStencil` demands exactly these keys. A new member of the stencil must be added
 * here too, or stencils that contain it are refused.
 */
export const HOUSEHOLD_MAP_STENCIL_PERSIST_KEYS = [
  'id',
  'name',
  'persona',
  'description',
  'revision',
  'updatedAtIso',
  'prompts',
] as const satisfies readonly (keyof HouseholdMapStencil)[];
/**
 * Serves three checks: the allowed keys of a prompt input, the exact keys of a stored prompt, and
 * the keys kept when a run is read from an archive.
 */
export const PROMPT_KEYS = ['id', 'label', 'instructions', 'category'] as const;

export function sanitizeHouseholdMapStencilInput(value: unknown): HouseholdMapStencilInput | null {
  if (!isPlainRecord(value)) return null;
  // Only refuses unknown keys. A missing one passes here and is judged by the cleaning of its
  // value below.
  if (!hasOnlyKeys(value, ['name', 'persona', 'description', 'prompts'])) return null;
  const name = cleanRequiredText(value['name'], MAX_HOUSEHOLD_MAP_STENCIL_NAME_CHARS);
  const persona = cleanRequiredText(value['persona'], MAX_HOUSEHOLD_MAP_STENCIL_PERSONA_CHARS);
  const description = cleanOptionalText(
    value['description'],
    MAX_HOUSEHOLD_MAP_STENCIL_DESCRIPTION_CHARS,
  );
  const prompts = cleanList(
    value['prompts'],
    MAX_HOUSEHOLD_MAP_STENCIL_PROMPTS,
    sanitizePromptInput,
  );
  // `!prompts?.length` covers both a refused list, which is null, and an empty one.
  if (name === null || persona === null || description === null || !prompts?.length) return null;
  // Prompts without an id contribute nothing to the list, so several new prompts do not count as
  // duplicates of each other. For example, the ids `a`, undefined, undefined give just `['a']`.
  const ids = prompts.flatMap(({ id }) => id ?? []);
  return areDistinct(ids) ? { name, persona, description, prompts } : null;
}

function sanitizePromptInput(value: unknown): HouseholdMapPromptInput | null {
  if (!isPlainRecord(value) || !hasOnlyKeys(value, PROMPT_KEYS)) return null;
  const { id } = value;
  const label = cleanRequiredText(value['label'], MAX_HOUSEHOLD_MAP_STENCIL_LABEL_CHARS);
  const instructions = cleanOptionalText(
    value['instructions'],
    MAX_HOUSEHOLD_MAP_STENCIL_INSTRUCTIONS_CHARS,
  );
  const category = cleanOptionalText(value['category'], MAX_HOUSEHOLD_MAP_STENCIL_PERSONA_CHARS);
  if (label === null || instructions === null || category === null) return null;
  // Leaves the member out for a new prompt. An id that is present but invalid refuses the prompt
  // rather than making it a new one.
  if (id === undefined) return { label, instructions, category };
  return isRecordId(id) ? { id, label, instructions, category } : null;
}

/**
 * Unlike `hasExactKeys`, this lets keys be absent. With `PROMPT_KEYS`, a record with only `label`
 * passes, and one with `label` and `colour` does not.
 */
export function hasOnlyKeys(record: JsonRecord, keys: readonly string[]): boolean {
  return Object.keys(record).every((key) => keys.includes(key));
}

/** Whether these are valid stencils, no two of which have the same id or name. */
export function isHouseholdMapStencilList(value: unknown): value is HouseholdMapStencil[] {
  // The order matters: each element must be known to be a stencil before its id and name are read,
  // since destructuring null would throw. An empty list is valid.
  return (
    Array.isArray(value) &&
    value.length <= MAX_HOUSEHOLD_MAP_STENCILS &&
    value.every(isHouseholdMapStencil) &&
    areDistinct(value.map(({ id }) => id)) &&
    areDistinct(value.map(({ name }) => comparedName(name)))
  );
}

function isHouseholdMapStencil(value: unknown): value is HouseholdMapStencil {
  if (!isPlainRecord(value) || !hasExactKeys(value, HOUSEHOLD_MAP_STENCIL_PERSIST_KEYS)) {
    return false;
  }
  const { id, name, persona, description, revision, updatedAtIso, prompts } = value;
  return (
    isRecordId(id) &&
    isStencilName(name) &&
    isStencilPersona(persona) &&
    isCleanText(description, MAX_HOUSEHOLD_MAP_STENCIL_DESCRIPTION_CHARS) &&
    isRevision(revision) &&
    isInstant(updatedAtIso) &&
    isPromptList(prompts)
  );
}

/**
 * The separate test for an empty string makes the name mandatory. The description has no such test
 * and may be empty.
 */
export function isStencilName(value: unknown): value is string {
  return isCleanText(value, MAX_HOUSEHOLD_MAP_STENCIL_NAME_CHARS) && value !== '';
}

export function isStencilPersona(value: unknown): value is string {
  return isCleanText(value, MAX_HOUSEHOLD_MAP_STENCIL_PERSONA_CHARS) && value !== '';
}

export function isPromptList(value: unknown): value is HouseholdMapPrompt[] {
  if (!Array.isArray(value) || value.length === 0) return false;
  if (value.length > MAX_HOUSEHOLD_MAP_STENCIL_PROMPTS || !value.every(isPrompt)) return false;
  // Runs keep prompt states in a map keyed by prompt id, where two prompts with the same id would
  // collapse into one state.
  return areDistinct(value.map(({ id }) => id));
}

/**
 * Only the label must contain text; instructions and category may be empty strings, but their keys
 * must be present.
 */
function isPrompt(value: unknown): value is HouseholdMapPrompt {
  if (!isPlainRecord(value) || !hasExactKeys(value, PROMPT_KEYS)) return false;
  const { id, label, instructions, category } = value;
  return (
    isRecordId(id) &&
    isCleanText(label, MAX_HOUSEHOLD_MAP_STENCIL_LABEL_CHARS) &&
    label !== '' &&
    isCleanText(instructions, MAX_HOUSEHOLD_MAP_STENCIL_INSTRUCTIONS_CHARS) &&
    isCleanText(category, MAX_HOUSEHOLD_MAP_STENCIL_PERSONA_CHARS)
  );
}

/**
 * Whether two names differ at most in capitals and repeated spaces, so that people could not tell
 * them apart in a list.
 */
export function namesConflict(left: string, right: string): boolean {
  return comparedName(left) === comparedName(right);
}

/**
 * Gives the form used only for comparing names, not for storing them. `Young  Family` and `young
 * family` both become `young family`. `isHouseholdMapStencilList` and `namesConflict` share it, so
 * a name that passes one against the same stencils also passes the other.
 */
function comparedName(name: string): string {
  return name.replace(/\s+/g, ' ').toLowerCase();
}
