import {
  type FirmIntakeTemplate,
  type FirmTemplateField,
  firmTemplateFieldTarget,
} from '#archive-parser/records/firm/intakeTemplateRules.ts';
import { firmTemplateFieldRead } from '#archive-parser/records/intake/firmTemplateFields.ts';
import type {
  IntakeCandidate,
  IntakeNote,
} from '#archive-parser/records/intake/intakeSessionBody.ts';
import { reviewToProvenance } from '#engine/imports/importProvenance.ts';
import type { ImportReviewLine } from '#engine/imports/importReview.ts';
import { readAtPath } from '#engine/imports/planTargets.ts';
import type { Plan } from '#engine/model/plan.ts';

/**
 * Splits the review lines of a draft: a line that placed a value in the draft becomes a candidate
 * to decide on, any other line a note.
 */
export function buildCandidates(review: readonly ImportReviewLine[], draft: Plan) {
  const candidates: IntakeCandidate[] = [];
  const notes: IntakeNote[] = [];
  for (const line of review) {
    const [mapping] = reviewToProvenance([line]).mappings;
    const { target = '' } = mapping ?? {};
    const normalizedValue = readAtPath(draft, target);
    if (!mapping || normalizedValue === undefined) {
      notes.push(noteOf(line));
      continue;
    }
    const { source, detail, locator, confidence, decision = { state: 'pending' } } = mapping;
    candidates.push({
      id: `cand-${candidates.length}`,
      target,
      label: source,
      detail,
      locator,
      confidence,
      normalizedValue,
      decision,
    });
  }
  return { candidates, notes };
}

function noteOf({ source, detail, locator, confidence }: ImportReviewLine): IntakeNote {
  return { label: source, detail, ...(locator && { locator }), ...(confidence && { confidence }) };
}

/**
 * Candidates for the template's firm defaults, if the draft has the fields. `draft` must be parsed
 * from the text that is stored, because the desktop process compares the candidates with that text.
 */
export function firmDefaultCandidates(
  draft: unknown,
  template: FirmIntakeTemplate,
): IntakeCandidate[] {
  const isProposed = (field: FirmTemplateField) =>
    field.defaultValue !== undefined && firmTemplateFieldRead(draft, field) !== undefined;
  return template.fields.filter(isProposed).map((field, index) => {
    const { label, defaultValue: value = '' } = field;
    return {
      id: `firm-${index}`,
      target: firmTemplateFieldTarget(field),
      label: `${label} (firm default)`,
      detail: `Your firm's template proposes '${value}'. The draft holds the value shown in this row; applying the proposal replaces it.`,
      locator: { kind: 'none', note: `Firm template default (${template.name})` },
      confidence: 'assumed',
      normalizedValue: firmTemplateFieldRead(draft, field),
      decision: { state: 'pending' },
      firmDefault: { value },
    };
  });
}
