import { readAtPath } from '#engine/imports/planTargets.ts';
import { type FirmTemplateField, firmTemplateFieldTarget } from '../firm/intakeTemplateRules.ts';

/**
 * Returns the plan's value for a field of a firm's template. Undefined if the plan has no such
 * field.
 */
export function firmTemplateFieldRead(plan: unknown, field: FirmTemplateField): unknown {
  return readAtPath(plan, firmTemplateFieldTarget(field));
}

/** Whether two values have the same text once they are stored. */
export function sameStoredValue(one: unknown, other: unknown): boolean {
  return one === other || JSON.stringify(one) === JSON.stringify(other);
}
