import type { BalanceHistory } from '#engine/imports/balanceHistory.ts';
import {
  type BalanceHistoryStore,
  NO_BALANCE_HISTORY,
} from '#planner-ui/import/balances/refreshHistory.ts';
import { clientLibrary } from './clientLibrary.ts';

/**
 * Stores balance histories in the encrypted library. They name accounts and balances of its plans,
 * which must not be stored unencrypted.
 */
export const sealedRefreshHistory: BalanceHistoryStore = {
  load,
  change(planId, edit) {
    const change = lastChange.then(async () => {
      const kept = await clientLibrary().keepBalanceHistory(planId, edit(await load(planId)));
      if (!kept.ok) throw new Error(`The client library refused: ${kept.reason}`);
    });
    lastChange = change.catch(() => {});
    return change;
  },
};

/**
 * The last change, whose end the next one waits for. Each change reads the whole history and writes
 * it back, so two at the same time would lose one.
 */
let lastChange: Promise<void> = Promise.resolve();

async function load(planId: string): Promise<BalanceHistory> {
  return (await clientLibrary().loadBalanceHistory(planId)) ?? NO_BALANCE_HISTORY;
}
