import { parseJson } from '#archive-parser/records/recordKinds.ts';
import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';

/** Returns the first year of a plan's projection. The plan's text can be of any schema version. */
export function storedPlanProjectionStartYear(planJson: string, now: Date): number {
  const plan = parseJson(planJson);
  const isExample = isPlainRecord(plan) && plan['origin'] === 'example';
  return projectionStartYear({ origin: isExample ? 'example' : 'user' }, now);
}
