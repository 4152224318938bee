import type { RefusalReason } from '#archive-parser/records/answers.ts';
import { namesConflict } from '#archive-parser/records/householdMaps/stencilRules.ts';
import {
  type AnnualReviewCheck,
  type AnnualReviewDetector,
  type AnnualReviewRequirement,
  type AnnualReviewTemplate,
  type AnnualReviewTemplateInput,
  isDetectorCheck,
} from '#archive-parser/records/monitoring/annualReviewTemplateRules.ts';
import {
  MAX_ANNUAL_REVIEW_CHECKS,
  MAX_ANNUAL_REVIEW_INSTRUCTIONS_CHARS,
  MAX_ANNUAL_REVIEW_LABEL_CHARS,
} from '#archive-parser/records/recordLimits.ts';
import type { RecordDraft } from '../library/useRecordDrafts.ts';

export interface TemplateDraft extends RecordDraft<AnnualReviewTemplate> {
  readonly name: string;
  readonly description: string;
  readonly checks: readonly EditableCheck[];
}

export type EditableCheck = {
  readonly editorKey: string;
  readonly label: string;
  readonly instructions: string;
  readonly requirement: AnnualReviewRequirement;
} & (
  | { readonly kind: 'detector'; readonly detectorId: string }
  | { readonly kind: 'manual'; readonly id: string }
);

type Catalog = readonly AnnualReviewDetector[];

export function draftOf(
  persisted: AnnualReviewTemplate,
  localId: string = crypto.randomUUID(),
): TemplateDraft {
  const { name, description, checks } = persisted;
  return { localId, name, description, checks: checks.map(checkFromPersisted), persisted };
}

export function newDraft(catalog: Catalog): TemplateDraft {
  const first = nextDetectorCheck(catalog, []);
  return {
    localId: crypto.randomUUID(),
    name: '',
    description: '',
    checks: first ? [first] : [],
    persisted: null,
  };
}

export function checkFromPersisted(check: AnnualReviewCheck): EditableCheck {
  const { id, label, instructions, requirement } = check;
  const texts = { editorKey: id, label, instructions, requirement };
  return isDetectorCheck(check)
    ? { ...texts, kind: 'detector', detectorId: check.detectorId }
    : { ...texts, kind: 'manual', id };
}

export function newManualCheck(): EditableCheck {
  const id = crypto.randomUUID();
  const texts = { editorKey: id, label: '', instructions: '', requirement: 'required' } as const;
  return { ...texts, kind: 'manual', id };
}

/**
 * A new check with the first detector that is neither deprecated nor already among `checks`. Null
 * if there is none.
 */
export function nextDetectorCheck(
  catalog: Catalog,
  checks: readonly EditableCheck[],
): EditableCheck | null {
  const next = catalog.find(
    ({ id, deprecated }) =>
      !deprecated && !checks.some((check) => check.kind === 'detector' && check.detectorId === id),
  );
  if (!next) return null;
  return {
    editorKey: crypto.randomUUID(),
    kind: 'detector',
    detectorId: next.id,
    label: next.id,
    instructions: '',
    requirement: 'required',
  };
}

/**
 * Turns a check into a manual check, or into a detector check with the first detector that is not
 * deprecated. Returns the check unchanged if it is of that kind already, or if the catalog has no
 * such detector.
 */
export function checkOfKind(
  check: EditableCheck,
  kind: EditableCheck['kind'],
  catalog: Catalog,
): EditableCheck {
  const { editorKey, label, instructions, requirement } = check;
  const texts = { editorKey, label, instructions, requirement };
  if (kind === check.kind) return check;
  if (kind === 'manual') return { ...texts, kind, id: crypto.randomUUID() };
  const detector = catalog.find(({ deprecated }) => !deprecated);
  return detector ? { ...texts, kind, detectorId: detector.id } : check;
}

/**
 * Gives a check another detector. A label that is only the old detector's id becomes the new id.
 */
export function checkOfDetector(
  check: EditableCheck & { readonly kind: 'detector' },
  detectorId: string,
): EditableCheck {
  const label = check.label === check.detectorId ? detectorId : check.label;
  return { ...check, detectorId, label };
}

export function checksForSave(
  checks: readonly EditableCheck[],
): AnnualReviewTemplateInput['checks'] {
  return checks.map(({ editorKey: _, ...check }) => check);
}

/**
 * Whether saving would change the detector version of a check. Each check is compared with the
 * stored one at the same position, even if that has another detector.
 */
export function willRepin({ checks, persisted }: TemplateDraft, catalog: Catalog): boolean {
  return checks.some((check, place) => {
    const stored = persisted?.checks[place];
    if (!stored || !isDetectorCheck(stored) || check.kind !== 'detector') return false;
    const detector = catalog.find(({ id }) => id === check.detectorId);
    return detector !== undefined && detector.version !== stored.detectorVersion;
  });
}

interface ProblemContext {
  readonly siblingNames: readonly string[];
  readonly catalog: Catalog;
}

/**
 * Names the first mistake that would keep a template from being saved. Null if this function finds
 * none.
 */
export function firstAnnualTemplateProblem(
  draft: TemplateDraft,
  context: ProblemContext,
): string | null {
  const name = draft.name.trim();
  if (name === '') return 'Every annual-review template needs a name.';
  const problem = nameProblem(name, context) ?? contentProblem(draft, context);
  return problem && `${name}: ${problem}`;
}

function nameProblem(name: string, { siblingNames }: ProblemContext): string | null {
  if (isTooLong(name, MAX_ANNUAL_REVIEW_LABEL_CHARS)) {
    return 'the name must be 120 characters or fewer.';
  }
  return siblingNames.some((sibling) => namesConflict(sibling.trim(), name))
    ? 'another annual-review template already uses this name.'
    : null;
}

function contentProblem(
  { description, checks }: TemplateDraft,
  { catalog }: ProblemContext,
): string | null {
  if (isTooLong(description, MAX_ANNUAL_REVIEW_INSTRUCTIONS_CHARS)) {
    return 'the description must be 2,000 characters or fewer.';
  }
  if (checks.length === 0) return 'add at least one check.';
  if (checks.length > MAX_ANNUAL_REVIEW_CHECKS) return 'a template may have at most 64 checks.';
  const asked = new Set<string>();
  for (const check of checks) {
    const problem = checkProblem(check, asked, catalog);
    if (problem) return problem;
    if (check.kind === 'detector') asked.add(check.detectorId);
  }
  if (asked.size === 0) {
    return 'add at least one detector check. Annual reviews project findings from a completed scan.';
  }
  return checks.some(({ requirement }) => requirement === 'required')
    ? null
    : 'at least one check must be required.';
}

function checkProblem(
  check: EditableCheck,
  asked: ReadonlySet<string>,
  catalog: Catalog,
): string | null {
  if (check.label.trim() === '') return 'every check needs a label.';
  if (isTooLong(check.label, MAX_ANNUAL_REVIEW_LABEL_CHARS)) {
    return 'every check label must be 120 characters or fewer.';
  }
  if (isTooLong(check.instructions, MAX_ANNUAL_REVIEW_INSTRUCTIONS_CHARS)) {
    return 'check instructions must be 2,000 characters or fewer.';
  }
  if (check.kind === 'manual') return null;
  const { detectorId } = check;
  if (detectorId === '') return 'every detector check needs a detector.';
  if (asked.has(detectorId)) return 'each detector can appear only once.';
  const detector = catalog.find(({ id }) => id === detectorId);
  if (!detector) {
    return `“${detectorId}” is not in the current detector catalog — pick a live detector.`;
  }
  return detector.deprecated ? `“${detectorId}” is deprecated — pick a replacement.` : null;
}

const isTooLong = (text: string, maxChars: number) => text.trim().length > maxChars;

export function annualReviewTemplateSaveNotice(reason: RefusalReason): string {
  switch (reason) {
    case 'revision_conflict':
      return 'This annual-review template changed elsewhere. The saved version has been reloaded.';
    case 'cap_reached':
      return 'The firm already has the maximum number of annual-review templates.';
    case 'invalid_input':
      return 'Could not save the annual-review template — every template needs a unique name, at least one required check, and at least one live detector check.';
    default:
      return `Could not save annual-review template (${reason}).`;
  }
}
