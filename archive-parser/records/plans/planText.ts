import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { parseJson } from '../recordKinds.ts';
import { MAX_PLAN_DOC_CHARS, MAX_RECORD_BYTES } from '../recordLimits.ts';
import { readPlanMeta } from './planRules.ts';

/**
 * Parses a plan's text and reads its name and schema version. Null if the text is invalid or too
 * long for a library.
 */
export function readPlanText(json: string) {
  // Measured as a JSON string, because that is how a backup writes the text.
  const isTooLong =
    json.length > MAX_PLAN_DOC_CHARS || Buffer.byteLength(JSON.stringify(json)) > MAX_RECORD_BYTES;
  const document = isTooLong ? null : parseJson(json);
  const meta = readPlanMeta(document);
  return meta && isPlainRecord(document) ? { document, meta } : null;
}
