import type { IntakeSession } from '#archive-parser/records/intake/intakeSessionBody.ts';
import type { Plan } from '#engine/model/plan.ts';
import { type FirmChecklistRow, firmChecklistRows } from './firmTemplateChecklist.ts';
import type { FirmTemplates } from './useFirmIntakeTemplates.ts';

/** Which fields of the firm's template the intake answers, or why that cannot be determined. */
export type IntakeChecklist =
  | { readonly state: 'ok'; readonly rows: readonly FirmChecklistRow[] }
  | { readonly state: 'templates-unreadable' | 'template-gone' | 'draft-unreadable' };

/** Null for an intake without a template, and until the templates are read. */
export function intakeChecklist(
  { templateId, candidates }: IntakeSession,
  templates: FirmTemplates,
  draft: Plan | null,
): IntakeChecklist | null {
  if (templateId === undefined || templates === null) return null;
  if (templates === 'unreadable') return { state: 'templates-unreadable' };
  const template = templates.find(({ id }) => id === templateId);
  if (!template) return { state: 'template-gone' };
  if (!draft) return { state: 'draft-unreadable' };
  return { state: 'ok', rows: firmChecklistRows(template, candidates, draft) };
}
