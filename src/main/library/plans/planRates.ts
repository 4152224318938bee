import { readKeptRate } from '#archive-parser/records/plans/keptRate.ts';
import { PLAN_RATE_META_PREFIX } from '../../sealedDatabase/libraryMeta.ts';
import type { StorePort } from '../database/libraryCore.ts';
import { valueBesidePlan } from './besidePlan.ts';

/**
 * Stores the last success rate of each plan, so that an unchanged plan need not be calculated
 * again.
 */
export function planRateStore(port: StorePort) {
  const rates = valueBesidePlan(port, PLAN_RATE_META_PREFIX, {
    read: readKeptRate,
    unreadable: 'invalid success rate',
  });
  return { loadPlanRate: rates.load, keepPlanRate: rates.keep };
}
