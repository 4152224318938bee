import { mapRestorer, setRestorer } from '../annualPass/containerRestorers.ts';
import type { RunState } from '../annualPass/runState.ts';
import type { RunFacts } from '../annualPass/yearFacts.ts';

/**
 * Copies everything that one year hands to the next. Returns a function that restores it, as often
 * as needed.
 */
export function captureRunState(state: RunState, run: RunFacts): () => void {
  const members = { ...state };
  const tracks = state.allocationTrack.filter((track) => track !== null);
  const records: object[] = [...state.balances, ...tracks, state.scalars];
  const copies = records.map((record) => ({ ...record }));
  const accounts = run.annualIdKeyedBalances.map((row) => ({ row, account: row.account }));
  const restorers = Object.values(state).flatMap((member: unknown) => {
    if (member instanceof Set) return setRestorer(member);
    if (!(member instanceof Map)) return [];
    // The values of all other maps are replaced, never written into.
    const isWrittenInto = member === state.rothBasis || member === state.hecmStates;
    return mapRestorer(member, (value: unknown) =>
      isWrittenInto ? { ...(value as object) } : value,
    );
  });
  if (run.goalScheduler) restorers.push(run.goalScheduler.capture());
  return () => {
    Object.assign(state, members);
    for (const [index, record] of records.entries()) Object.assign(record, copies[index]);
    for (const { row, account } of accounts) row.account = account;
    for (const restore of restorers) restore();
  };
}
