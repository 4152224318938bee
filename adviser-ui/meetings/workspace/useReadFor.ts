import { useEffect, useEffectEvent, useState } from 'react';

/** What is read for a plan; null until then, and again for the next one. */
export function useReadFor<Value>(
  planId: string,
  readFor: (planId: string) => Promise<Value>,
): Value | null {
  const [last, setLast] = useState<{ readonly planId: string; readonly value: Value } | null>(null);
  const read = useEffectEvent(readFor);
  useEffect(() => {
    let isWanted = true;
    read(planId).then((value) => {
      if (isWanted) setLast({ planId, value });
    });
    return () => {
      isWanted = false;
    };
  }, [planId]);
  return last?.planId === planId ? last.value : null;
}
