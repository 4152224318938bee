import { startTransition, useEffect, useState } from 'react';

/** Longer than a key takes to follow the last one when somebody types fast. */
const PAUSE_MS = 150;

/**
 * A value once the page shows its change and nobody types on. What takes longer to work out goes by
 * it, so that no letter has to wait for figures that the next one makes worthless.
 */
export function useAfterPaint<Value>(value: Value): Value {
  const [painted, setPainted] = useState(value);
  useEffect(() => {
    const pause = setTimeout(() => startTransition(() => setPainted(value)), PAUSE_MS);
    return () => clearTimeout(pause);
  }, [value]);
  return painted;
}
