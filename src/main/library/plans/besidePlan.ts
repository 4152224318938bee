import { type Answer, answer, refuse } from '#archive-parser/records/answers.ts';
import { orNull } from '../../sealedDatabase/corruptRecord.ts';
import type { StorePort } from '../database/libraryCore.ts';
import { hasRow } from '../database/recordTable.ts';
import { type SealedValue, sealedSetting } from '../database/sealedColumn.ts';

/**
 * Keeps a value beside each plan that is no part of it: the plan does not count as changed, and no
 * backup follows. Archives leave it out, and `deletePlanBelongings` lets it go with its plan.
 */
export function valueBesidePlan<Value>(
  port: StorePort,
  metaPrefix: string,
  value: SealedValue<Value>,
) {
  const settingOf = (planId: string) => sealedSetting(port, metaPrefix + planId, value);

  return {
    /** Null also for a damaged one: nobody has entered it, so the next one takes its place. */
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
