import type { BalanceHistory } from '#engine/imports/balanceHistory.ts';
import {
  type BalanceHistoryStore,
  NO_BALANCE_HISTORY,
} from '#planner-ui/import/balances/refreshHistory.ts';
import { clientLibrary } from './clientLibrary.ts';

/** The library seals its plans: what names their accounts and balances must not lie beside it in the clear. */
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

/** Each reads the whole history and writes it back, so no two may be under way. */
let lastChange: Promise<void> = Promise.resolve();

async function load(planId: string): Promise<BalanceHistory> {
  return (await clientLibrary().loadBalanceHistory(planId)) ?? NO_BALANCE_HISTORY;
}
