import type { StateOwnRules } from '../../params/state/stateOwnRules.ts';
import { LATEST_STATE_PACK_YEAR, stateParamsFor } from '../../params/state/stateParams.ts';

/** A state's own block in the latest published records, for a record that carries none. */
export function latestPublishedRule<Name extends keyof StateOwnRules>(
  code: string,
  name: Name,
): StateOwnRules[Name] | undefined {
  return stateParamsFor(code, LATEST_STATE_PACK_YEAR)?.[name];
}
