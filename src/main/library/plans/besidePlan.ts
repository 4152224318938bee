import { type Answer, answer, refuse } from '#archive-parser/records/answers.ts';
import { orNull } from '../../sealedDatabase/corruptRecord.ts';
import type { StorePort } from '../database/libraryCore.ts';
import { hasRow } from '../database/recordTable.ts';
import { type SealedValue, sealedSetting } from '../database/sealedColumn.ts';

/**
 * Stores a value for each plan without changing the plan itself. Storing it makes no backup due,
 * and archives do not contain it. `deletePlanBelongings` has to delete it with its plan.
 */
export function valueBesidePlan<Value>(
  port: StorePort,
  metaPrefix: string,
  value: SealedValue<Value>,
) {
  const settingOf = (planId: string) => sealedSetting(port, metaPrefix + planId, value);

  return {
    /** Null also for a damaged value. The next call of `keep` replaces it. */
    load: (planId: string): Value | null => orNull(() => settingOf(planId).get()),

    keep(planId: string, input: unknown): Answer<null, 'invalid_input' | 'not_found'> {
      const content = value.read(input);
      if (content === null) return refuse('invalid_input');
      return port.transactUncounted(() => {
        if (!hasRow(port, 'plans', planId)) return refuse('not_found');
        settingOf(planId).set(content);
        return answer(null);
      });
    },
  };
}
