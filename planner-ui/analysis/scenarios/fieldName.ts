import { decodeScenarioPointer } from '#engine/scenarios/pointer.ts';
import { labelOfSegments } from '../../planFields/fieldLabels.ts';

/** What people call what a scenario changes, at whichever kind of path. */
export function fieldName(path: string): string {
  return labelOfSegments(decodeScenarioPointer(path) ?? path.split('.'));
}
