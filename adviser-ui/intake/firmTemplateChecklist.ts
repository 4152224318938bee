import {
  type FirmIntakeTemplate,
  type FirmTemplateField,
  firmTemplateFieldTarget,
} from '#archive-parser/records/firm/intakeTemplateRules.ts';
import {
  firmTemplateFieldRead,
  sameStoredValue,
} from '#archive-parser/records/intake/firmTemplateFields.ts';
import type { IntakeCandidate } from '#archive-parser/records/intake/intakeSessionBody.ts';
import { createEmptyPlan } from '#engine/model/plan.ts';

/** One field that the firm's template asks for, and whether the intake answers it. */
export interface FirmChecklistRow {
  readonly field: FirmTemplateField;
  readonly target: string;
  readonly coverage: 'answered' | 'proposed-by-firm' | 'blank' | 'not-applicable';
}

/** Checks the draft as its source filled it. Decisions made since then do not count. */
export function firmChecklistRows(
  template: FirmIntakeTemplate,
  candidates: readonly IntakeCandidate[],
  draft: unknown,
): FirmChecklistRow[] {
  const emptyPlan = createEmptyPlan();
  return template.fields.map((field) => {
    const target = firmTemplateFieldTarget(field);
    const ofField = candidates.filter((candidate) => candidate.target === target);
    return { field, target, coverage: coverageOf(field, ofField, draft, emptyPlan) };
  });
}

function coverageOf(
  field: FirmTemplateField,
  candidates: readonly IntakeCandidate[],
  draft: unknown,
  emptyPlan: unknown,
): FirmChecklistRow['coverage'] {
  const value = firmTemplateFieldRead(draft, field);
  if (value === undefined) return 'not-applicable';
  // The empty plan has only one person, so a spouse is compared with that person. A spouse whom the
  // program adds differs from that person only in id, name and date of birth.
  const role = field.role === 'spouse' ? 'primary' : field.role;
  const blank = firmTemplateFieldRead(emptyPlan, { ...field, role });
  if (!sameStoredValue(value, blank) || candidates.some(isStated)) return 'answered';
  return candidates.some(({ firmDefault }) => firmDefault) ? 'proposed-by-firm' : 'blank';
}

const isStated = ({ firmDefault, confidence }: IntakeCandidate) =>
  !firmDefault && (confidence === 'exact' || confidence === 'derived');

/** The required fields that the draft has, but that lack both an answer and a firm default. */
export const blankRequiredRows = (rows: readonly FirmChecklistRow[]): readonly FirmChecklistRow[] =>
  rows.filter(({ field, coverage }) => field.requirement === 'required' && coverage === 'blank');

export const blankRequiredCount = (rows: readonly FirmChecklistRow[]): number =>
  blankRequiredRows(rows).length;
