import { useEffect, useEffectEvent, useState } from 'react';

/** What is read for a plan, or for whatever else the key names; null until then, and again for the next one. */
export function useReadFor<Value>(
  key: string,
  readFor: (key: string) => Promise<Value>,
): Value | null {
  const [last, setLast] = useState<{ readonly key: string; readonly value: Value } | null>(null);
  const read = useEffectEvent(readFor);
  useEffect(() => {
    let isWanted = true;
    read(key).then((value) => {
      if (isWanted) setLast({ key, value });
    });
    return () => {
      isWanted = false;
    };
  }, [key]);
  return last?.key === key ? last.value : null;
}
