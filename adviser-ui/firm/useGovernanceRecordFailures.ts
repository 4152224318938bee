import { useEffect, useState } from 'react';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';

/**
 * How many changes of AI access could not be recorded in the firm's audit ledger since the
 * program's start. Changes are not counted while the ledger cannot be opened at all.
 */
export function useGovernanceRecordFailures(mcp: DesktopApi['mcp']): number {
  const [count, setCount] = useState(0);
  useEffect(() => {
    // The answer of `getUnlockState` may arrive after a newer event, so the higher count is right.
    const raise = (reported: number) => setCount((known) => Math.max(known, reported));
    mcp.getUnlockState().then(
      ({ unrecordedGovernanceEvents }) => raise(unrecordedGovernanceEvents),
      () => {
        // If the count cannot be read now, `onGovernanceRecordFailed` reports it after the next
        // failure.
      },
    );
    return mcp.onGovernanceRecordFailed(({ unrecordedEvents }) => raise(unrecordedEvents));
  }, [mcp]);
  return count;
}
