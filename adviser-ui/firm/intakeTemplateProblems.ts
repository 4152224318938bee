import {
  type FirmIntakeTemplate,
  type FirmTemplateField,
  firmTemplateFieldTarget,
  TEMPLATE_KEY_RE,
  TEMPLATE_RESERVED_KEYS,
  targetIsAddressable,
} from '#archive-parser/records/firm/intakeTemplateRules.ts';
import { householdSchema, personSchema } from '#engine/model/household.ts';

/**
 * Names the first mistake that would keep the templates from being saved. Null if this function
 * finds none.
 */
export function firstTemplateProblem(templates: readonly FirmIntakeTemplate[]): string | null {
  for (const { name, fields } of templates) {
    if (name.trim() === '') return 'Every template needs a name.';
    const asked = new Set<string>();
    for (const field of fields) {
      const problem = fieldProblem(field, asked);
      if (problem) return `${name}: ${problem}`;
      asked.add(firmTemplateFieldTarget(field));
    }
  }
  return null;
}

function fieldProblem(field: FirmTemplateField, asked: ReadonlySet<string>): string | null {
  const { label, key } = field;
  if (label.trim() === '') return 'every field needs a label.';
  if (TEMPLATE_RESERVED_KEYS.has(key)) {
    return `“${key}” is a reserved name of the runtime: every object answers to it, so no plan carries it as a field. Pick the plan’s own name for the value you want.`;
  }
  if (!TEMPLATE_KEY_RE.test(key)) {
    return `“${key || '(empty)'}” is not a plan field name — letters, digits and underscores only, and it cannot start with a digit.`;
  }
  if (!targetIsAddressable(field)) {
    return '“people” names the household’s people list, not a field — use a Primary client or Spouse field instead.';
  }
  const target = firmTemplateFieldTarget(field);
  return asked.has(target) ? `two fields both ask for ${target}.` : null;
}

/**
 * Whether plans can have a value where a template's field points. Asks the schema, because a single
 * plan lacks the optional fields that it does not use.
 */
export function isInPlans({ role, key }: Pick<FirmTemplateField, 'role' | 'key'>): boolean {
  return Object.hasOwn((role === 'household' ? householdSchema : personSchema).shape, key);
}
