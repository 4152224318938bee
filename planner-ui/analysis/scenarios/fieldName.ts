import { decodeScenarioPointer } from '#engine/scenarios/pointer.ts';
import { labelOfSegments } from '../../planFields/fieldLabels.ts';

/**
 * Returns the readable name of a field that a scenario changes. `path` is a JSON pointer, or names
 * separated by dots.
 */
export function fieldName(path: string): string {
  return labelOfSegments(decodeScenarioPointer(path) ?? path.split('.'));
}
