import { startTransition, useEffect, useState } from 'react';

/** Longer than the time between two keystrokes of a fast typist. */
const PAUSE_MS = 150;

/**
 * Returns the value with a delay: a change counts only once the page has shown it and typing has
 * paused. Slow computations use the result, so that they do not hold up typing.
 */
export function useAfterPaint<Value>(value: Value): Value {
  const [painted, setPainted] = useState(value);
  useEffect(() => {
    const pause = setTimeout(() => startTransition(() => setPainted(value)), PAUSE_MS);
    return () => clearTimeout(pause);
  }, [value]);
  return painted;
}
