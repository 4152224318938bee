import { readAtPath } from '#engine/imports/planTargets.ts';
import { type FirmTemplateField, firmTemplateFieldTarget } from '../firm/intakeTemplateRules.ts';

/** What a plan holds where a firm's template asks for something; undefined where it has no such field. */
export function firmTemplateFieldRead(plan: unknown, field: FirmTemplateField): unknown {
  return readAtPath(plan, firmTemplateFieldTarget(field));
}

/** Whether two values have the same text once they are stored. */
export function sameStoredValue(one: unknown, other: unknown): boolean {
  return one === other || JSON.stringify(one) === JSON.stringify(other);
}
