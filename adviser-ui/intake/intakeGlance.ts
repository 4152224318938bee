import type {
  IntakeCandidate,
  IntakeNote,
  IntakeSession,
} from '#archive-parser/records/intake/intakeSessionBody.ts';
import type { PickGroup } from '#planner-ui/kit/PickList.tsx';
import { nameOfTarget } from './candidateValues.ts';
import type { FirmChecklistRow } from './firmTemplateChecklist.ts';
import { CONFIDENCE_LABELS, decisionLabel } from './intakeTexts.ts';

/** An entry in the overview of an intake: a candidate, a note or a missing answer. */
export interface GlanceEntry {
  /** Also the `id` of the element that shows the entry in full. */
  readonly key: string;
  readonly name: string;
  /**
   * Shown at the end of the entry, for example "assumed" or "accepted". Empty if there is nothing
   * to say.
   */
  readonly state: string;
  /** Whether the entry is decided, so that nobody has to look at it any more. */
  readonly isSettled: boolean;
  readonly group: GlanceGroup;
}

const GLANCE_GROUPS = ['look', 'stated', 'pages', 'left-out', 'missing'] as const;
type GlanceGroup = (typeof GLANCE_GROUPS)[number];

export const candidateKey = ({ id }: Pick<IntakeCandidate, 'id'>) => `candidate-${id}`;
export const noteKey = (place: number) => `note-${place}`;
export const fieldKey = ({ field }: FirmChecklistRow) => `field-${field.id}`;

/**
 * All entries in the order of `GLANCE_GROUPS`: first what needs a check, then what is certain, then
 * pages and what was left out or is missing.
 */
export function glanceEntries(
  { candidates, notes }: Pick<IntakeSession, 'candidates' | 'notes'>,
  missing: readonly FirmChecklistRow[],
): readonly GlanceEntry[] {
  const entries = [
    ...candidates.map(candidateEntry),
    ...notes.map(noteEntry),
    ...missing.map((row): GlanceEntry => {
      const { label: name } = row.field;
      return { key: fieldKey(row), name, state: 'missing', isSettled: false, group: 'missing' };
    }),
  ];
  return GLANCE_GROUPS.flatMap((group) => entries.filter((entry) => entry.group === group));
}

export const isPending = ({ decision }: IntakeCandidate): boolean => decision.state === 'pending';

/** Whether a person should check the value: it is assumed, estimated or a firm default. */
export const needsAnEye = ({ firmDefault, confidence }: Partial<IntakeCandidate>): boolean =>
  firmDefault !== undefined || confidence === 'assumed' || confidence === 'estimated';

function candidateEntry(candidate: IntakeCandidate): GlanceEntry {
  const { target, normalizedValue, firmDefault, confidence } = candidate;
  const isSettled = !isPending(candidate);
  const isDoubtful = needsAnEye(candidate);
  const doubt = firmDefault ? 'Firm default' : CONFIDENCE_LABELS[confidence];
  const state = isSettled ? decisionLabel(candidate) : isDoubtful && doubt;
  return {
    key: candidateKey(candidate),
    name: nameOfTarget(target, normalizedValue),
    state: state ? state.toLowerCase() : '',
    isSettled,
    group: isDoubtful ? 'look' : 'stated',
  };
}

function noteEntry(note: IntakeNote, place: number): GlanceEntry {
  const entry = { key: noteKey(place), name: note.label, state: '', isSettled: false };
  if (isPage(note)) return { ...entry, name: pageName(note), group: 'pages' };
  if (note.confidence === 'unmapped') return { ...entry, group: 'left-out' };
  return needsAnEye(note)
    ? { ...entry, state: note.confidence ?? '', group: 'look' }
    : { ...entry, group: 'stated' };
}

/** Whether the note is the text of a document's page. Only these notes have no `confidence`. */
export const isPage = ({ confidence }: IntakeNote): boolean => confidence === undefined;

/** "Page 3", without the file's name, which could leave no room for the number. */
export function pageName({ label, locator }: IntakeNote): string {
  return locator?.kind === 'none' ? locator.note.replace(/^p/, 'P') : label;
}

export function glanceHeadings(
  entries: readonly GlanceEntry[],
  { candidates, templateName = '' }: Pick<IntakeSession, 'candidates' | 'templateName'>,
): Readonly<Record<GlanceGroup, PickGroup>> {
  const isWaiting = candidates.some((candidate) => isPending(candidate) && needsAnEye(candidate));
  const countIn = (group: GlanceGroup) =>
    String(entries.filter((entry) => entry.group === group).length);
  return {
    look: { title: 'Look at these', mark: countIn('look'), isWaiting },
    stated: { title: 'Read as stated', mark: countIn('stated') },
    pages: { title: 'Pages', mark: countIn('pages') },
    'left-out': { title: 'Left out', mark: countIn('left-out') },
    missing: { title: `${templateName} asks for`, mark: `${countIn('missing')} missing` },
  };
}
