import { useEffect, useEffectEvent, useState } from 'react';

/**
 * Reads a value for `key`, for example the id of a plan. Null until the value for the current key
 * has been read.
 */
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
