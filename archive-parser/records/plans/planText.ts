import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { parseJson } from '../recordKinds.ts';
import { MAX_PLAN_DOC_CHARS, MAX_RECORD_BYTES } from '../recordLimits.ts';
import { readPlanMeta } from './planRules.ts';

/** A plan's text with what it says of itself; null where a library cannot keep it. */
export function readPlanText(json: string) {
  // A backup writes the text as one JSON line.
  const isTooLong =
    json.length > MAX_PLAN_DOC_CHARS || Buffer.byteLength(JSON.stringify(json)) > MAX_RECORD_BYTES;
  const document = isTooLong ? null : parseJson(json);
  const meta = readPlanMeta(document);
  return meta && isPlainRecord(document) ? { document, meta } : null;
}
