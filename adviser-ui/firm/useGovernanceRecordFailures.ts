import { useEffect, useState } from 'react';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';

/** How many changes of AI access are missing from the firm's audit ledger since the program's start. */
export function useGovernanceRecordFailures(mcp: DesktopApi['mcp']): number {
  const [count, setCount] = useState(0);
  useEffect(() => {
    // What was asked for first may be answered last.
    const raise = (reported: number) => setCount((known) => Math.max(known, reported));
    mcp.getUnlockState().then(
      ({ unrecordedGovernanceEvents }) => raise(unrecordedGovernanceEvents),
      () => {
        // What is missing from now on is told all the same.
      },
    );
    return mcp.onGovernanceRecordFailed(({ unrecordedEvents }) => raise(unrecordedEvents));
  }, [mcp]);
  return count;
}
