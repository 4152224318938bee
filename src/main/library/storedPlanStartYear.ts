import { parseJson } from '#archive-parser/records/recordKinds.ts';
import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';

/** The year that the projection of a plan begins with, of whatever version its text is. */
export function storedPlanProjectionStartYear(planJson: string, now: Date): number {
  const plan = parseJson(planJson);
  const isExample = isPlainRecord(plan) && plan['origin'] === 'example';
  return projectionStartYear({ origin: isExample ? 'example' : 'user' }, now);
}
