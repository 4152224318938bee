import { startTransition, useEffect, useState } from 'react';

/** Longer than the time between two keystrokes of a fast typist. */
const PAUSE_MS = 150;

/**
 * Returns a value only once the page has shown its change and typing has paused. Slow computations
 * use this value, so that no keystroke has to wait for figures that the next one makes worthless.
 */
export function useAfterPaint<Value>(value: Value): Value {
  const [painted, setPainted] = useState(value);
  useEffect(() => {
    const pause = setTimeout(() => startTransition(() => setPainted(value)), PAUSE_MS);
    return () => clearTimeout(pause);
  }, [value]);
  return painted;
}
