import { type Answer, answer, refuse } from '#archive-parser/records/answers.ts';
import { type KeptRate, readKeptRate } from '#archive-parser/records/plans/keptRate.ts';
import { orNull } from '../../sealedDatabase/corruptRecord.ts';
import { PLAN_RATE_META_PREFIX } from '../../sealedDatabase/libraryMeta.ts';
import type { StorePort } from '../database/libraryCore.ts';
import { hasRow } from '../database/recordTable.ts';
import { sealedSetting } from '../database/sealedColumn.ts';

/** Success rates that nobody has to wait for again. Archives leave them out. */
export function planRateStore(port: StorePort) {
  const rateOf = (planId: string) =>
    sealedSetting<KeptRate>(port, PLAN_RATE_META_PREFIX + planId, {
      read: readKeptRate,
      unreadable: 'invalid success rate',
    });

  return {
    /** Null also for a damaged one: it is worked out again. */
    loadPlanRate: (planId: string): KeptRate | null => orNull(() => rateOf(planId).get()),

    keepPlanRate(planId: string, input: unknown): Answer<null, 'invalid_input' | 'not_found'> {
      const rate = readKeptRate(input);
      if (!rate) return refuse('invalid_input');
      return port.transactUncounted(() => {
        if (!hasRow(port, 'plans', planId)) return refuse('not_found');
        rateOf(planId).set(rate);
        return answer(null);
      });
    },
  };
}
